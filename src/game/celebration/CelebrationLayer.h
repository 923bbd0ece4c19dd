#pragma once

#include <vector>

#include "context/Mediator.h"
#include "data/DomainInfo.h"
#include "state/BattleRecords.h"
#include "state/CityInfo.h"
#include "state/UserInfo.h"
#include "ui/MPSprite.h"
#include "ui/TextFields.h"
#include "velum/Tween.h"
#include "wire/ProgressMessages.h"

class BattleReportManager;
class NewFeatureUnlockedManager;

// How things come in, each so many seconds from now.
//
// Onto its place, from nearer to the viewer. It grows around its own point.
void appear(const std::shared_ptr<MPSprite>& part, double at, double from, const char* sound = nullptr,
            double volume = 1);
// From beyond the edge of the screen to its middle, where it gives a little jump to one side.
void slideToMiddle(velum::DisplayObject& part, double at, double seconds = 0.3,
                   velum::Curve curve = velum::easeIn, double jump = -8);
// A number that counts up, or down. It shows where it begins; to count on, it waits with what it shows.
void countUp(const std::shared_ptr<MPTextField>& text, int from, int to, const std::string& unit, double at,
             double seconds);
void countOn(const std::shared_ptr<MPTextField>& text, int from, int to, const std::string& unit, double at,
             double seconds);

// Something great, over the whole darkened screen, which takes every tap from the start. The first one
// hurries it to its end, the next one takes it away, as soon as there was time for a look.
class CelebrationLayer : public MPSprite {
public:
    CelebrationLayer();
    Signal<> dismissed;
    // There is nothing to celebrate after all.
    void giveUp();

protected:
    // When it goes, all that it has covered comes back.
    virtual void uncover() { fadeWhatLiesBelow(1, 0.2, 0); }
    void onStageResized(Size before) override;
    // Whatever else there is keeps its distance from the upper edge of a window that changes.
    void staysAtFoot(velum::DisplayObject& part) { atFoot_.push_back(&part); }
    void appearAfter(double delay, double seconds = 0.3);
    // Whatever is tapped, it can be seen so long.
    void staysFor(double seconds);
    // When, on the display list's clock, all has been shown that there is to show.
    void endsAfter(double seconds);

    // A picture around its middle. Without a height it has its own.
    std::shared_ptr<MPSprite> addPicture(const char* assetId, Point middle, double height = 0);
    // Words around their middle.
    std::shared_ptr<MPSprite> addWords(const MPTextFormat& format, const std::string& text, Point middle);
    // The strip for what was won, which slides in.
    MPSprite& addRewards(double width, double y, double at, velum::Curve curve = velum::easeIn,
                         double jump = -8);
    void sparkle(double at, Point where);
    // Golden rays that turn for as long as the layer is there. What is added later lies before them.
    void shine(double at, Point where);
    void launchFirework(double at, std::uint32_t color, double x, int y);

    double requestAboveFoot_ = 28;  // where it asks for a tap

private:
    void fadeWhatLiesBelow(double alpha, double seconds, double delay);
    void tap();
    void leave();
    void askForATap();
    void placeRequest();
    std::shared_ptr<MPSprite> request_;
    std::vector<velum::DisplayObject*> atFoot_;
    double length_ = 0;
    std::int64_t mayGoAt_ = 0;  // ms of the clock
    bool animationFinished_ = false;
    bool isLeaving_ = false;  // until it has gone, it still keeps taps from what lies below
};

// A spell, a troop or a tower class that is to be had from now on.
class NewFeatureUnlockedLayer : public CelebrationLayer {
public:
    explicit NewFeatureUnlockedLayer(double delay) : delay_(delay) {}
    // Its texts are found below the key. The sign shows what it is about, where the big picture does not.
    void showLayer(const std::string& bigVisualAssetId, const std::string& key,
                   const std::optional<UnlockedItem>& sign = {});

private:
    double delay_;
};
class NewFeatureUnlockedLayerMediator : public Mediator<NewFeatureUnlockedLayer> {
public:
    using Mediator::Mediator;
    void start() override;

private:
    void show(const wire::NewFeatureEventSnapshot& feature);
    Needs<DomainInfo> domain{this};
    Needs<NewFeatureUnlockedManager> news{this};
};

// A hero has come: invited, or hired.
class HeroUnlockedLayer : public CelebrationLayer {
public:
    explicit HeroUnlockedLayer(int id) : heroId(id) {}
    void showLayer(const HeroTypeDIO& hero, bool isHired);
    const int heroId;
};
class HeroUnlockedLayerMediator : public Mediator<HeroUnlockedLayer> {
public:
    using Mediator::Mediator;
    void start() override;

private:
    Needs<DomainInfo> domain{this};
    Needs<CityInfo> city{this};
};

// The player's fame has earned a new title.
class TitleUnlockedLayer : public CelebrationLayer {
public:
    struct Rise {
        int fameBefore, fameNow;
        const TitleTypeDIO* title;
        const TitleTypeDIO* next;  // none above the highest
    };
    void showLayer(const Rise& rise);
    // The name goes to where the city's display shows it.
    void flyHome(const Owner& owner, const std::function<void()>& whenThere);

private:
    void showStar(Point place);
    void showFame(double y, const Rise& rise);
    void showGems(double y, int reward);
    std::shared_ptr<MPTextField> addCaption(double y, double size, const std::string& text,
                                            std::uint32_t color = 0xFFFFFF);
    std::shared_ptr<MPTextField> name_;
};
class TitleUnlockedLayerMediator : public Mediator<TitleUnlockedLayer> {
public:
    using Mediator::Mediator;
    void start() override;

private:
    Needs<DomainInfo> domain{this};
    Needs<UserInfo> user{this};
    Needs<BattleReportManager> reports{this};
};
