#pragma once

#include <array>

#include "game/windows/VictoryMeterStarView.h"
#include "state/BattleRecords.h"
#include "ui/Lists.h"
#include "ui/MPButton.h"
#include "ui/Slots.h"
#include "ui/TextFields.h"

class BattleRequests;
class DomainInfo;
struct UserInfo;

struct BattleReportEntry : velum::ListItem {
    BattleReportViewDTO battleReportViewDTO;
    bool isAskedFor = false;  // its replay is on the way
};

// Who fought whom with what, and what came of it.
class BattleReportRenderer : public MPItemRenderer {
public:
    static constexpr double rowHeight = 235;
    explicit BattleReportRenderer(double width);

    void setData(Item item) override;
    MPButton& replayButton() const { return *replay_; }

protected:
    void drawLayout() override;

private:
    struct Side {
        std::shared_ptr<velum::DisplayObject> circle;
        std::shared_ptr<MPTextField> level;
        std::shared_ptr<AutoSizingTextField> name, title;
        std::shared_ptr<velum::Container> hero;
    };
    struct Figure {
        std::shared_ptr<velum::DisplayObject> icon;
        std::shared_ptr<AutoSizingTextField> text;
    };
    Side addSide(double nameWidth);
    Figure addFigure(const char* iconAssetId, double iconHeight);
    void show(const Side& side, int level, const std::string& name, int titleId,
              const std::string& heroVisual);
    void place(const Side& side, double x) const;

    Side attacker_, defender_;
    std::array<std::shared_ptr<GenericSlotView>, 3> slots_;
    std::array<std::shared_ptr<VictoryMeterStarView>, 3> stars_;
    std::shared_ptr<velum::DisplayObject> strip_, stripLine_, war_;
    std::shared_ptr<MPTextField> damage_, timeCaption_, age_;
    Figure time_, loot_, fame_, timeExcess_;
    std::shared_ptr<MPButton> replay_;
};

// The player's battles, attacks and defences alike, the newest on top.
class BattleReportsPanel : public MPSprite {
public:
    BattleReportsPanel(double panelWidth, double panelHeight);

    void update(const std::vector<BattleReportViewDTO>& reports);
    MPList& battleReportList() const { return *list_; }
    // While its replay is on the way the button of a row waits, too.
    void setAskedFor(BattleReportEntry& entry, bool isAskedFor);

private:
    std::shared_ptr<MPList> list_;
};

class BattleReportsPanelMediator : public Mediator<BattleReportsPanel> {
public:
    using Mediator::Mediator;
    void start() override;

private:
    void fill();
    void askForReplay(const std::shared_ptr<BattleReportEntry>& entry);
    void replayAnswered();

    std::shared_ptr<BattleReportEntry> askedFor_;  // one at a time
    Needs<class BattleReportManager> reports{this};
    Needs<BattleRequests> requests{this};
    Needs<DomainInfo> domain{this};
    Needs<UserInfo> user{this};
};
