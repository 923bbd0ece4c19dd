#include "game/army/HeroWindows.h"

#include <algorithm>

#include "base/i18n.h"
#include "data/SpecificInfo.h"
#include "data/TypeIds.h"
#include "game/army/AbilityWindow.h"
#include "game/army/ArmyCommands.h"
#include "game/army/UpgradableStatView.h"
#include "game/windows/CardRenderer.h"
#include "game/windows/Explain.h"
#include "game/windows/Pictures.h"
#include "services/AssetRepository.h"
#include "state/InterfaceEvents.h"
#include "state/StateEvents.h"
#include "state/UserInfo.h"
#include "ui/Tint.h"
#include "ui/windows/PromptWindow.h"

namespace {

using namespace UIComponentFactory;

std::string heroKey(int heroId) {
    return "domain.hero." + std::to_string(heroId);
}

}  // namespace

// --- HallOfHeroesHeroRenderer

HallOfHeroesHeroRenderer::HallOfHeroesHeroRenderer() {
    setWidth(cardWidth);
    setHeight(cardHeight);
    const auto plate = [&](const char* assetId) {
        auto picture = addChild(getScale9DisplayObject(assetId));
        picture->setWidth(cardWidth);
        picture->setHeight(cardHeight);
        return picture;
    };
    plate("SkewedPortraitBg");
    avatar_ = add<velum::Container>();
    frame_ = plate("SkewedPortraitFg");
    name_ =
        createAndAddAutoSizingTextField(*this, cardWidth - 30, getTextFormat(24, velum::TextAlign::center));
    alias_ = createAndAddAutoSizingTextField(*this, cardWidth - 30,
                                             getTextFormat(17, velum::TextAlign::center, 0xFFE08A));
    marker_ = add<MarkerView>();
    corners_ = add<velum::Container>();
    corners_->setTouchable(false);
    for (const bool isRight : {false, true})
        for (const bool isLower : {false, true}) {
            auto corner = corners_->addChild(getDisplayObject("HeroSelectMarker"));
            const double width = corner->width(), height = corner->height();
            corner->setPivotX(width / 2);
            corner->setPivotY(height / 2);
            corner->setScaleX(isRight ? -1 : 1);
            corner->setScaleY(isLower ? -1 : 1);
            corner->setPosition(isRight ? cardWidth - width / 2 : width / 2,
                                isLower ? cardHeight - height / 2 : height / 2);
        }
}

void HallOfHeroesHeroRenderer::setData(Item item) {
    MPItemRenderer::setData(std::move(item));
    const auto entry = dataAs<HeroEntry>();
    if (!entry) return;
    avatar_->removeChildren();
    tint(*frame_, entry->isChosen ? Colors::selected : 0xFFFFFF);
    corners_->setVisible(entry->isChosen);
    marker_->updateCount(entry->levelsStillOpen);
    if (!entry->heroDIO) {
        frame_->setFilter(nullptr);
        name_->setText("");
        alias_->setText(i18n("ui.window.headquarters.getmoreheroes"));
        return validateLayout();
    }
    avatar_->addChild(getDisplayObject(entry->heroDIO->avatarVisual));
    const auto filter = entry->heroInfo->unlocked ? nullptr : getGrayscaleFilter();
    frame_->setFilter(filter);
    avatar_->setFilter(filter);
    name_->setText(i18n(heroKey(entry->heroDIO->id) + ".name"));
    alias_->setText(i18n(heroKey(entry->heroDIO->id) + ".alias"));
    validateLayout();
}

void HallOfHeroesHeroRenderer::drawLayout() {
    fitInto(*avatar_, {14, 14}, {cardWidth - 28, cardHeight - 84});
    name_->setPosition(15, cardHeight - 66);
    const bool isEmpty = avatar_->numChildren() == 0;
    alias_->setPosition(15, isEmpty ? (cardHeight - alias_->height()) / 2 : cardHeight - 36);
    marker_->setPosition(cardWidth - 36, 4);
}

std::shared_ptr<MPList> createHeroList(double windowWidth) {
    auto list =
        createList(Direction::horizontal, windowWidth - 40, HallOfHeroesHeroRenderer::cardHeight + 10, false);
    list->setLayout({.kind = velum::ListLayout::Kind::row, .gap = 14, .padding = 5});
    list->setSelectable(false);
    list->setRenderer<HallOfHeroesHeroRenderer>();
    return list;
}

// --- HallOfHeroesWindow

namespace {
constexpr double infoHeight = 87, infoMargin = 16;
}

void HallOfHeroesWindow::initLayout() {
    FullScreenWithResourcesWindow::initLayout();
    setHeader(i18n("ui.window.hallofheroes.header"));
    list_ = addChild(createHeroList(windowWidthDp()));
    infoFrame_ = addChild(getScale9DisplayObject("FSLineFrame"));
    infoFrame_->setWidth(std::min(814.0, windowWidthDp() - 2 * infoMargin));
    infoFrame_->setHeight(infoHeight);
    info_ =
        createAndAddTextField(*this, windowWidthDp() - 90,
                              getPaperTextFormat(20, velum::TextAlign::center, TextFormats::COLOR_DARK_GREY),
                              i18n("ui.window.hallofheroes.info"));
    info_->setWordWrap(true);
    validateLayout();
}
void HallOfHeroesWindow::drawLayout() {
    FullScreenWithResourcesWindow::drawLayout();
    const double infoTop = contentBottom() - infoHeight - 11;
    list_->setPosition((windowWidthDp() - list_->width()) / 2, 60 + (infoTop - 60 - list_->height()) / 2);
    infoFrame_->setPosition((windowWidthDp() - infoFrame_->width()) / 2, infoTop);
    info_->setPosition(45, infoTop + (infoHeight - info_->height()) / 2);
}
void HallOfHeroesWindow::initializeHeroViews(std::vector<velum::ListCollection::Item> heroes) {
    showInList(*list_, std::move(heroes));
    validateLayout();
}

void HallOfHeroesWindowMediator::start() {
    GenericWindowMediator::start();
    hallLevel_ = city->basic.getBuildingLevelByTypeId(BuildingTypeInfo::HALL_OF_HEROES);
    listen(view.heroList().rendererAdded, [this](velum::ItemRenderer& row) {
        connections_ += row.triggered.add([this, &row] {
            const auto entry = row.dataAs<HeroEntry>();
            if (entry->heroDIO->available)
                return showWindow<HeroDetailsWindowParams>(*bus, entry->heroDIO->id);
            dispatch(UINotificationEvent::SHOW_WARNING, {i18n("ui.common.comingsoon")});
        });
    });
    for (const auto& type :
         {ModelUpdateEvent::HERO_INFO_UPDATED, ModelUpdateEvent::STAT_UPGRADE_JOBS_UPDATED})
        listen(type, [this] { fill(); });
    listen(UnlockHeroEvent::CONFIRM_HERO_UNLOCK, [this] { closeWindow(); });
    fill();
}

void HallOfHeroesWindowMediator::fill() {
    std::vector<velum::ListCollection::Item> entries;
    for (const HeroTypeDIO* type : domain->getHeroVector()) {
        auto entry = std::make_shared<HeroEntry>();
        entry->heroDIO = type;
        entry->heroInfo = city->home.getHeroInfoByTypeId(type->id);
        if (!entry->heroInfo) continue;
        entry->levelsStillOpen = levelsStillOpen(*type, *entry->heroInfo);
        entries.push_back(std::move(entry));
    }
    view.initializeHeroViews(std::move(entries));
}

// Whoever is only hired does not learn here.
int HallOfHeroesWindowMediator::levelsStillOpen(const HeroTypeDIO& type, const HeroInfo& hero) const {
    if (!hero.unlocked || hero.hired || stats->jobIn(BuildingTypeInfo::HALL_OF_HEROES)) return 0;
    int open = stats->levelsStillOpen(StatOwnerType::HERO, type.id, hallLevel_);
    for (const HeroAbilityTypeDIO* ability : type.abilities)
        if (ability->requiredHeroLevel <= hallLevel_)
            open += stats->levelsStillOpen(StatOwnerType::HERO_ABILITY, ability->id, hallLevel_);
    return open;
}

// --- HeroDetailsWindow

namespace {
constexpr double top = 76, frameHeight = 369, avatarWidth = 235, powersWidth = 161, statsWidth = 363,
                 contentWidth = 802, descriptionHeight = 87, offerGap = 12, offerWidth = 290,
                 offersTop = top + frameHeight + 40;
}

void HeroDetailsWindow::initLayout() {
    FullScreenWithResourcesWindow::initLayout();
    const std::string key = heroKey(selectedHeroId());
    setHeader(i18n(key + ".name"));
    shadow_ = addChild(getScale3DisplayObject("SkewedPortraitShadow"));
    shadow_->setWidth(avatarWidth);
    avatar_ = add<velum::Container>();
    powers_ = add<FrameView>(powersWidth, frameHeight, i18n("ui.window.warroom.herodetails.powers"));
    stats_ = add<FrameView>(statsWidth, frameHeight, i18n("ui.common.stats"));
    rows_ = stats_->add<velum::Container>();
    descriptionFrame_ = add<FrameView>(contentWidth, descriptionHeight, "");
    description_ = createAndAddTextField(
        *this, contentWidth - 40,
        getPaperTextFormat(20, velum::TextAlign::center, TextFormats::COLOR_DARK_GREY), i18n(key + ".desc"));
    description_->setWordWrap(true);
}

void HeroDetailsWindow::updateWithHeroDIO(const HeroTypeDIO& type, const HeroInfo& hero, bool mayJoin) {
    avatar_->addChild(getDisplayObject(type.avatarVisual));
    for (const HeroAbilityTypeDIO* ability : type.abilities) addAbility(*ability, type.abilities.size());
    addStats(type);
    hire_ = addOffer("ui.window.warroom.herodetails.hirehero", type.requiredHardCurrencyToHire);
    get_ = addOffer("ui.window.warroom.herodetails.gethero", type.requiredHardCurrencyToUnlock);
    if (!mayJoin)
        for (const Offer& offer : {hire_, get_})
            offer.promise->setText(
                i18n2("ui.window.troopacademy.lockedlevelnotenough",
                      i18n("domain.building." + std::to_string(BuildingTypeInfo::HALL_OF_HEROES) + ".name"),
                      std::to_string(CityRules::hallLevelForNewHeroes)));
    for (const Offer& offer : {hire_, get_}) offer.setVisible(!hero.unlocked);
    descriptionFrame_->setVisible(hero.unlocked);
    description_->setVisible(hero.unlocked);
    if (!hero.unlocked) {
        const double height = offersTop - Layout::Window::footer;
        static_cast<WindowBackground&>(*background())
            .updateBg(windowWidthDp(), height, height - Layout::Window::fieldY - Layout::Window::footer,
                      Layout::Window::fieldY);
    }
    validateLayout();
}

HeroDetailsWindow::Offer HeroDetailsWindow::addOffer(const std::string& textKey, int price) {
    Offer offer{createAndAddButton<LargeButton>(*this, {.width = 250,
                                                        .color = Colors::green,
                                                        .label = i18n1(textKey, std::to_string(price)),
                                                        .iconAssetId = "MFDiamond"}),
                createAndAddTextField(
                    *this, offerWidth,
                    getTextFormat(16, velum::TextAlign::center, 0xFFFFFF, TextFormats::CAPTION_FILTERS),
                    i18n(textKey + "promise"))};
    return offer;
}
void HeroDetailsWindow::Offer::setVisible(bool visible) const {
    button->setVisible(visible);
    promise->setVisible(visible);
}
void HeroDetailsWindow::Offer::setPosition(double x, double y) const {
    button->setPosition(x + (promise->width() - button->width()) / 2, y);
    promise->setPosition(x, y + button->height() + 6);
}

void HeroDetailsWindow::addAbility(const HeroAbilityTypeDIO& ability, std::size_t count) {
    constexpr double firstRow = 24;
    const bool isCrowded = count > usualSkills;
    const double share = isCrowded ? 0.75 : 1, slotWidth = 111 * share, rowHeight = isCrowded ? 112 : 166;
    const double x = (powersWidth - slotWidth) / 2;
    auto row = powers_->add<ValidatingButton>();
    row->setWidth(powersWidth);
    row->setHeight(rowHeight);
    row->setPosition(0, firstRow + static_cast<double>(abilities_.size()) * rowHeight);
    row->triggered.add([this, &ability] { abilityTapped.dispatch(ability); });

    auto slot = row->add<BaseAbilitySlotView>(111, false);
    slot->updateWithAbility(AbilitySlot::of(ability));
    slot->setScale(share);
    slot->setX(x);
    slot->setTouchable(false);
    auto clock = row->addChild(getDisplayObject("Time"));
    clock->setPosition(x + slotWidth - clock->width() + 8, -6);
    auto marker = row->add<MarkerView>();
    marker->setPosition(x + slotWidth - 18, -6);
    auto name = createAndAddAutoSizingTextField(
        *row, powersWidth - 12, getPaperTextFormat(16, velum::TextAlign::center),
        i18n("domain.abilities." + std::to_string(ability.id) + ".name"));
    name->setPosition((powersWidth - name->width()) / 2, 114 * share);
    abilities_.push_back({ability.id, slot, marker, clock});
}

void HeroDetailsWindow::updateAbility(int abilityId, const AbilityState& state) {
    for (const Ability& ability : abilities_) {
        if (ability.id != abilityId) continue;
        ability.slot->setButtonEnabled(state.isOpen && !state.training);
        ability.marker->updateCount(state.levelsStillOpen);
        ability.clock->setVisible(state.training != nullptr);
        if (state.training)
            ability.slot->startCooldown(state.training->remaining() / 1000,
                                        state.training->originalDuration / 1000);
        else if (ability.slot->isCoolingDown()) {
            ability.slot->endCooldown();
            ability.slot->animateButton();
        }
    }
}

void HeroDetailsWindow::addStats(const HeroTypeDIO& type) {
    double y = 0;
    const auto addStat = [&](AbilitySpecificInfoType stat, const char* icon, const char* name) {
        rows_
            ->add<UpgradableStatView>(StatIdentity{static_cast<int>(stat), type.id, StatOwnerType::HERO},
                                      icon, i18n(std::string("ui.common.attributes.") + name), 250)
            ->setPosition(0, y);
        y += 48;
    };
    const auto addValue = [&](const char* icon, const char* name, double value, double x) {
        auto row = rows_->add<ShortLabelSpecificInfoView>(i18n(std::string("ui.common.attributes.") + name),
                                                          icon, value, x == 0 ? 150.0 : 120.0, 7.0);
        row->setPosition(x, y);
        return row;
    };
    using enum AbilitySpecificInfoType;
    addStat(LIFE_PER_LEVEL, "Health", "life");
    addStat(DAMAGE_PER_LEVEL, "Damage",
            type.id == UnitType::KETHERAN_DA_DORVALE ? "damageperburst" : "damage");
    addStat(STARTING_ENERGY_PER_LEVEL, "Energy", "startingenergy");
    addStat(ENERGY_REGEN_PER_LEVEL, "EnergyRegen", "energyregen");
    y += 6;
    towerPriority_ = addValue("Taunt", "towerpriority", type.towerPriority, 0);
    addValue("Range", "range", type.range, 206);
    y += 44;
    addValue("HealthRegen", "liferegen", type.lifeRegen, 0);
}

void HeroDetailsWindow::drawLayout() {
    FullScreenWithResourcesWindow::drawLayout();
    constexpr double between = (contentWidth - avatarWidth - powersWidth - statsWidth) / 2;
    const double middle = windowWidthDp() / 2, left = middle - contentWidth / 2;
    fitInto(*avatar_, {left, top}, {avatarWidth, frameHeight});
    shadow_->setPosition(left, avatar_->bounds().bottom() - shadow_->height() / 2);
    powers_->setPosition(left + avatarWidth + between, top);
    stats_->setPosition(left + contentWidth - statsWidth, top);
    rows_->setPosition(0, 32);
    const double below = top + frameHeight,
                 descriptionTop = (below + contentBottom() - descriptionHeight) / 2;
    descriptionFrame_->setPosition(left, descriptionTop);
    description_->setPosition(middle - description_->width() / 2,
                              descriptionTop + (descriptionHeight - description_->height()) / 2);
    if (!hire_.button) return;
    hire_.setPosition(middle - offerWidth - offerGap, offersTop);
    get_.setPosition(middle + offerGap, offersTop);
}

void HeroDetailsWindowMediator::start() {
    GenericWindowMediator::start();
    type_ = domain->getHero(view.selectedHeroId());
    hero_ = city->home.getHeroInfoByTypeId(view.selectedHeroId());
    if (!type_ || !hero_) return closeWindow();
    view.updateWithHeroDIO(*type_, *hero_,
                           city->basic.getBuildingLevelByTypeId(BuildingTypeInfo::HALL_OF_HEROES) >=
                               CityRules::hallLevelForNewHeroes);
    updateAbilities();
    connections_ += explainOnTap(*bus, view.towerPriorityView(), "ui.tooltip.battlesetup.towerpriority");
    listen(view.getHeroButton().triggered, [this] { promptUnlock(*type_, false); });
    listen(view.hireHeroButton().triggered, [this] { promptUnlock(*type_, true); });
    listen(view.abilityTapped, [this](const HeroAbilityTypeDIO& ability) {
        if (ability.requiredHeroLevel > hero_->level)
            return dispatch(UINotificationEvent::SHOW_WARNING,
                            {i18n("ui.window.herodetails.error.abilityrequirement")});
        showWindow<AbilityWindowParams>(*bus, StatIdentity{0, ability.id, StatOwnerType::HERO_ABILITY},
                                        hero_->level);
    });
    for (const auto& news :
         {ModelUpdateEvent::BUILDING_UPGRADE_JOBS_UPDATED, ModelUpdateEvent::STAT_UPGRADE_JOBS_UPDATED})
        listen(news, [this] { updateAbilities(); });
    listen(UnlockHeroEvent::CONFIRM_HERO_UNLOCK, [this] { closeWindow(); });
}

void HeroDetailsWindowMediator::updateAbilities() {
    const StatUpgradeJob* job = stats->getStatUpgradeJobByOwnerType(StatOwnerType::HERO_ABILITY);
    const int hallLevel = city->basic.getBuildingLevelByTypeId(BuildingTypeInfo::HALL_OF_HEROES);
    for (const HeroAbilityTypeDIO* ability : type_->abilities) {
        const bool isOpen = ability->requiredHeroLevel <= hero_->level,
                   learns = isOpen && hero_->unlocked && !hero_->hired;
        view.updateAbility(
            ability->id,
            {.isOpen = isOpen,
             .levelsStillOpen =
                 learns ? stats->levelsStillOpen(StatOwnerType::HERO_ABILITY, ability->id, hallLevel) : 0,
             .training = job && job->statIdentity.ownerId == ability->id ? &job->time : nullptr});
    }
}

void HeroDetailsWindowMediator::promptUnlock(const HeroTypeDIO& hero, bool isHiring) {
    if (city->basic.getBuildingLevelByTypeId(BuildingTypeInfo::HALL_OF_HEROES) <
        CityRules::hallLevelForNewHeroes)
        return dispatch(UINotificationEvent::SHOW_WARNING, {i18n("ui.common.warning.upgradewarroom")});
    const int price = isHiring ? hero.requiredHardCurrencyToHire : hero.requiredHardCurrencyToUnlock;
    const PreparedEvent agreed(UnlockHeroEvent::UNLOCK_HERO, {.heroId = hero.id, .hiring = isHiring});
    std::string question = i18n(isHiring ? "ui.window.prompt.hirehero" : "ui.window.prompt.gethero");
    // All heroes share one rest. Nobody should find that out after paying.
    if (user->remainingDurationToRest > 0) question += " " + i18n("ui.window.prompt.herorests");
    showWindow<GenericPromptWindowParams>(*bus, 600, 210, question,
                                          std::vector<PromptAction>{gemAnswer(price, agreed)});
}
