#include "game/progress/AchievementWindow.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/i18n.h"
#include "data/DomainInfo.h"
#include "game/progress/AchievementManager.h"
#include "net/ServerMessages.h"
#include "services/AssetRepository.h"
#include "services/UiSounds.h"
#include "state/StateEvents.h"
#include "ui/UIParticleAnimationFactory.h"
#include "velum/Velum.h"

namespace {

using namespace UIComponentFactory;
using enum AchievementStateType;

// From the card's upper edge.
namespace Place {
constexpr double starsBottom = 74, banner = 44, title = 78, progress = 138, task = 174, reward = 244,
                 claim = 324;
constexpr double innerWidth = 204;  // between the hems of the banner
}  // namespace Place

}  // namespace

// --- AchievementRenderer

AchievementRenderer::AchievementRenderer() {
    setWidth(cardWidth);
    setHeight(cardHeight);
    const auto centred = velum::TextAlign::center;
    banner_ = addChild(getScale3DisplayObject("AchievementBg"));
    banner_->setHeight(cardHeight - Place::banner);
    for (std::size_t i = 0; i < stars_.size(); ++i)
        stars_[i] = add<VictoryMeterStarView>(false, true, STAR_SCALES[i]);
    title_ = createAndAddTextField(*this, Place::innerWidth, getPaperTextFormat(22, centred));
    progress_ =
        createAndAddProgressBarWithLabel(*this, {.width = Place::innerWidth,
                                                 .height = 30,
                                                 .format = &getTextFormat(18, velum::TextAlign::right),
                                                 .labelWidth = Place::innerWidth - 12});
    progress_->setTouchable(false);
    progressCaption_ =
        createAndAddTextField(*this, 130, getTextFormat(16), i18n("domain.achievement.misc.progress"));
    task_ = createAndAddTextField(*this, Place::innerWidth, getPaperTextFormat(17, centred));
    rewardFrame_ = addChild(getScale9DisplayObject("FSLineFrame"));
    rewardFrame_->setWidth(Place::innerWidth);
    rewardFrame_->setHeight(66);
    rewardCaption_ = createAndAddTextField(*this, Place::innerWidth, getPaperTextFormat(16, centred),
                                           i18n("domain.achievement.misc.reward"));
    reward_ = createAndAddTextField(*this, 110, getPaperTextFormat(24, velum::TextAlign::right));
    gem_ = addChild(getDisplayObject("MFDiamond"));
    gem_->setScale(0.8);
    claim_ = createAndAddButton(
        *this, {.width = 150, .color = Colors::green, .label = i18n("domain.achievement.misc.claim")});
    claim_->setName("claim");
    claim_->setVisible(false);
    flyingStars_ = add<velum::Container>();
    flyingStars_->setTouchable(false);
    for (const auto& text : {title_, task_}) text->setWordWrap(true);
}

void AchievementRenderer::drawLayout() {
    const auto centre = [](velum::DisplayObject& part, double y) {
        part.setPosition((cardWidth - part.width()) / 2, y);
    };
    banner_->setPosition(0, Place::banner);

    double starsWidth = 0;
    for (const auto& star : stars_) starsWidth += star->width();
    double x = (cardWidth - starsWidth) / 2;
    for (const auto& star : stars_) {
        star->setPosition(x, Place::starsBottom - star->height());
        x += star->width();
    }

    centre(*title_, Place::title + (Place::progress - Place::title - title_->height()) / 2);
    centre(*progress_, Place::progress);
    progressCaption_->setPosition(progress_->x() + 10, Place::progress + 6);
    // Millions need the whole bar.
    const auto widthOf = [](const MPTextField& text) { return text.textRenderer().textWidth(); };
    progressCaption_->setVisible(widthOf(*progressCaption_) + widthOf(progress_->label()) <
                                 Place::innerWidth - 30);
    centre(*task_, Place::task + (Place::reward - Place::task - task_->height()) / 2);
    centre(*rewardFrame_, Place::reward);
    centre(*rewardCaption_, Place::reward + 6);
    reward_->setPosition(cardWidth / 2 - reward_->width() + 14, Place::reward + 30);
    gem_->setPosition(cardWidth / 2 + 20, Place::reward + 30);
    centre(*claim_, Place::claim);
}

void AchievementRenderer::setData(Item item) {
    MPItemRenderer::setData(std::move(item));
    const auto entry = dataAs<AchievementEntry>();
    if (!entry) return;
    const AchievementInfo& info = entry->info;
    showStars(*entry);
    title_->setText(i18n("domain.achievement.family." + std::to_string(info.groupId) + ".desc"));
    progress_->updateMinMax(0, entry->dio->maxProgress);
    progress_->progressBar().setValue(info.progress);
    progress_->backProgressBar().setValue(info.progress);
    progress_->label().setText(std::to_string(info.progress) + "/" + std::to_string(entry->dio->maxProgress));
    task_->setText(i18n(info.state == COMPLETED ? "domain.achievement.misc.completed"
                                                : "domain.achievement." + std::to_string(info.id) + ".desc"));
    const auto& rewards = entry->dio->rewardVector;
    reward_->setText(std::to_string(rewards.empty() ? 0 : toInt32(rewards.front().rewardAmount)));
    claim_->setEnabled(true);
    claim_->setVisible(info.state == UNCLAIMED);
    validateLayout();
}

// What a banner shows at first has been earned before. It may show another family while a star still flies.
void AchievementRenderer::showStars(const AchievementEntry& entry) {
    const int earned = entry.earnedStars();
    const bool isSameFamily = std::exchange(shownFamily_, entry.info.groupId) == entry.info.groupId;
    const int before = isSameFamily ? shownStars_ : earned;
    shownStars_ = earned;
    if (!isSameFamily) flyingStars_->removeChildren();
    for (std::size_t i = 0; i < stars_.size(); ++i) {
        const bool isEarned = static_cast<int>(i) < earned, isNew = static_cast<int>(i) >= before;
        if (isEarned && isNew)
            gainStar(i), starGained.dispatch(*gem_);
        else
            stars_[i]->updateView(isEarned);
    }
}

void AchievementRenderer::gainStar(std::size_t index) {
    VictoryMeterStarView& place = *stars_[index];
    const auto star = flyingStars_->add<VictoryMeterStarView>(true, true, STAR_SCALES[index]);
    const double away = 0.75 * place.width();  // from the corner that it starts at to the one where it ends
    star->setScale(2.5);
    star->setPosition(place.x() - away, place.y() - away);
    star->setAlpha(0);
    velum::Juggler& juggler = velum::theJuggler();
    juggler.tween(*star, 0.28).alpha(1).ease(velum::easeOut);
    juggler.tween(*star, 0.3)
        .scale(1)
        .x(place.x())
        .y(place.y())
        .ease(velum::easeIn)
        .onEnd(*this, [this, star = star.get(), &place] {
            if (!star->parent()) return;
            star->removeFromParent();
            place.updateView(true);
            const Rect stood = place.bounds();
            UIParticleAnimationFactory::createSparkles(*flyingStars_, flyingStars_->numChildren(),
                                                       toInt32(stood.x + stood.width / 2),
                                                       toInt32(stood.y + stood.height / 2), 610, 220);
            playSFX("s_star_gain_achievement", {.allowMultiple = true});
        });
}

// --- AchievementWindow

void AchievementWindow::initLayout() {
    GenericWindow::initLayout();
    list_ = addChild(createList(Direction::horizontal, velum::unset, 470, false));
    list_->setLayout({.kind = velum::ListLayout::Kind::row, .gap = 14});
    list_->setSelectable(false);
    list_->setRenderer<AchievementRenderer>();
    list_->rendererAdded.add([this](velum::ItemRenderer& row) {
        dynamic_cast<AchievementRenderer&>(row).starGained.add(
            [this](const velum::DisplayObject& gem) { payOut(gem); });
    });
    validateLayout();
}
void AchievementWindow::drawLayout() {
    GenericWindow::drawLayout();
    list_->setWidth(velum::theVelum().stage().stageWidth() - 16);
    list_->setPosition((windowWidthDp() - list_->width()) / 2, windowHeightDp() - list_->height());
}

// A handful of gems fly to the counter in the corner of the city.
void AchievementWindow::payOut(const velum::DisplayObject& gem) {
    constexpr int gems = 6;
    const Point from = globalToLocal(gem.localToGlobal({}));
    const Point counter = globalToLocal({velum::theVelum().stage().stageWidth() - 50, 80});
    for (int i = 0; i < gems; ++i) {
        const auto flying = addChild(getDisplayObject("MFDiamond"));
        flying->setTouchable(false);
        flying->setScale(gem.scaleX());
        flying->setPosition(from.x, from.y);
        velum::theJuggler()
            .tween(*flying, 0.5)
            .x(counter.x)
            .y(counter.y)
            .ease(velum::easeIn)
            .after(0.07 * i)
            .onEnd([](velum::DisplayObject& gone) { gone.removeFromParent(true); });
    }
}

void AchievementWindow::initialize(std::vector<velum::ListCollection::Item> entries) {
    list_->setDataProvider(std::make_shared<velum::ListCollection>(std::move(entries)));
    list_->validate();
}
void AchievementWindow::update(const std::vector<std::shared_ptr<AchievementEntry>>& entries) {
    velum::ListCollection& shown = *list_->dataProvider();
    for (int i = 0; i < shown.count(); ++i) {
        AchievementEntry& entry = static_cast<AchievementEntry&>(*shown.at(i));
        const auto now = std::ranges::find(entries, entry.info.groupId,
                                           [](const auto& other) { return other->info.groupId; });
        if (now != entries.end()) entry = **now;
        shown.update(i);
    }
}

// --- AchievementWindowMediator

void AchievementWindowMediator::start() {
    GenericWindowMediator::start();
    listen(view.achievementList().rendererAdded, [this](velum::ItemRenderer& row) {
        auto& card = dynamic_cast<AchievementRenderer&>(row);
        connections_ += card.claimButton().triggered.add([this, &card] {
            card.claimButton().setEnabled(false);
            hasClaimed_ = true;
            achievements->claimAchievement(card.dataAs<AchievementEntry>()->info.id);
        });
    });
    listen(ModelUpdateEvent::ACHIEVEMENTS_UPDATED, [this] {
        view.update(entries());
        if (std::exchange(hasClaimed_, false)) showWaitingReward(0.8);
    });
    listen(RefusalEvent::REFUSED, [this](const RefusalEvent& refusal) {
        if (refusal.isOf<wire::ClaimAchievementResponseMessage>()) view.update(entries());
    });
    const auto all = entries();
    view.initialize({all.begin(), all.end()});
    showWaitingReward(0);
}

// Nobody shall search for it. But what can be seen stays where it is: a finger may be on its way there.
void AchievementWindowMediator::showWaitingReward(double seconds) {
    const auto all = entries();
    const auto waiting =
        std::ranges::find(all, UNCLAIMED, [](const auto& entry) { return entry->info.state; });
    if (waiting == all.end()) return;
    MPList& list = view.achievementList();
    const int index = static_cast<int>(waiting - all.begin());
    if (const velum::DisplayObject* card = list.rendererOf(index)) {
        const double x = list.globalToLocal(card->localToGlobal({})).x;
        if (x >= 0 && x + AchievementRenderer::cardWidth <= list.width()) return;
    }
    list.scrollToItem(index, seconds);
}

std::vector<std::shared_ptr<AchievementEntry>> AchievementWindowMediator::entries() const {
    std::vector<std::shared_ptr<AchievementEntry>> all;
    for (const AchievementInfo& info : achievements->getAchievementInfoVector()) {
        auto entry = std::make_shared<AchievementEntry>();
        entry->info = info;
        entry->dio = domain->getAchievement(info.id);
        all.push_back(std::move(entry));
    }
    return all;
}
