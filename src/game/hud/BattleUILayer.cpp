#include "game/hud/BattleUILayer.h"

#include <algorithm>
#include <cmath>

#include "base/DateTimeUtil.h"
#include "base/NumberUtil.h"
#include "base/Numbers.h"
#include "base/i18n.h"
#include "data/BattleRules.h"
#include "data/TypeIds.h"
#include "services/AssetRepository.h"
#include "services/UiSounds.h"
#include "ui/StageCover.h"

using namespace UIComponentFactory;
using velum::theJuggler;

namespace {

constexpr double margin = 14, trayHeight = 130, heroTrayWidth = 407, armyTrayWidth = 399, skillStep = 130;
constexpr double starScale = 0.7;
constexpr Point starPlaces[] = {{16, 0}, {0, 24}, {31, 24}};  // a triangle
constexpr double starsBeforeBar = 27, markHeight = 16;

std::string wholeText(double number) {
    return std::to_string(toInt32(number));
}

bool isSkill(const BaseAbilitySlotView& slot) {
    return slot.abilityData().kind == AbilitySlot::Kind::heroAbility;
}

}  // namespace

// --- BattleUIAbilitySlotView

void BattleUIAbilitySlotView::updateWithAbility(const AbilitySlot& slot) {
    BaseAbilitySlotView::updateWithAbility(slot);
    if (chargesByItself()) {
        auto darkGrey = getGrayscaleFilter();
        darkGrey->adjustBrightness(-0.2);
        (*button().icons().find(velum::ButtonState::disabled, false))->setFilter(darkGrey);
    }
    toggleView(false);
}
bool BattleUIAbilitySlotView::chargesByItself() const {
    return abilityData().id == SpellTypeInfo::BLITZ;
}
bool BattleUIAbilitySlotView::waitsForATap() const {
    const auto& usage = abilityData().usageType;
    return abilityData().isFilled() && usage != AbilityUsageType::PASSIVE &&
           usage != AbilityUsageType::ACTIVATED;
}
void BattleUIAbilitySlotView::toggleView(bool enabled) {
    button().setToggle(waitsForATap());
    if (lockToggle) return;
    enabled = enabled && abilityData().isFilled();
    if (enabled && !button().isEnabled() && !chargesByItself()) animateButton();
    setButtonEnabled(enabled);
}

// --- BattleUILayer

void BattleUILayer::initLayout() {
    heroTray_ = addChild(getScale3DisplayObject("BattleBarBg"));
    armyTray_ = addChild(getScale3DisplayObject("BattleBarBg"));
    armyTray_->setWidth(armyTrayWidth);
    initProfile();
    initMeters();

    gold_ = createAndAddProgressBarWithLabel<ResourceProgressBar>(
        *this, {.width = 182, .height = 34, .format = &getTextFormat(20)});
    gold_->updateWithoutAnimation(0);
    gold_->validateLayout();
    goldIcon_ = addChild(pictureOfHeight("Ore", 46));
    gems_ = add<ResourceBackground>(178, "MFDiamond", 43);
    end_ = createAndAddButton<MediumButton>(
        *this, {.width = 135, .color = Colors::red, .label = i18n("ui.common.battle.returnhome")});
    end_->setName("endBattle");
    next_ = createAndAddButton<MediumButton>(*this, {.width = 135, .color = Colors::green});
    next_->icons().byDefault(pictureOfHeight("Ore", 28));
    next_->setName("nextTarget");
}

void BattleUILayer::initProfile() {
    const auto text = [&](double size) {
        return createAndAddTextField(*this, velum::unset, getTextFormat(size));
    };
    badge_ = addChild(pictureOfHeight("PlayerLevel", 45));
    level_ = text(22);
    id_ = text(14);
    name_ = createAndAddAutoSizingTextField(*this, velum::unset, getTextFormat(22));
    fameIcon_ = addChild(pictureOfHeight("MFFame", 30));
    fame_ = text(20);
    lootCaption_ = text(18);
    lootCaption_->setText(i18n("ui.mainframe.battle.availableloot"));
    lootIcon_ = addChild(pictureOfHeight("Ore", 30));
    loot_ = add<ResourceTextField>();
    loot_->setFormat(getTextFormat(22));
    loot_->setText("0");
    lootFameIcon_ = addChild(pictureOfHeight("MFFame", 30));
    lootFame_ = text(20);
    for (const auto& passive : {lootCaption_, lootFame_}) passive->setTouchable(false);
    for (const auto& passive : {lootIcon_, lootFameIcon_}) passive->setTouchable(false);
    loot_->setTouchable(false);
}

void BattleUILayer::initMeters() {
    const MPTextFormat& centred = getTextFormat(22, velum::TextAlign::center);
    victory_ = createAndAddProgressBarWithLabel<MainframeProgressBar>(
        *this,
        {.width = 237, .height = 35, .format = &centred, .fillColor = 0xFFC001, .backFillColor = 0xE28000});
    victory_->setTouchable(false);
    stars_ = add<MPSprite>();
    stars_->setTouchable(false);
    for (std::size_t i = 0; i < star_.size(); ++i) {
        star_[i] = stars_->add<VictoryMeterStarView>(false, true, starScale);
        star_[i]->setPosition(starPlaces[i].x, starPlaces[i].y);
        mark_[i] = addChild(pictureOfHeight("StarYellow", markHeight));
        mark_[i]->setTouchable(false);
    }
    stars_->setPivotX(stars_->width() / 2);  // from where it pulses
    stars_->setPivotY(stars_->height() / 2);
    startsIn_ = createAndAddTextField(*this, velum::unset, getTextFormat(18),
                                      i18n("ui.mainframe.battle.battlestartsin"));
    countdown_ = createAndAddTextField(*this, velum::unset, getTextFormat(26));
    for (const auto& passive : {startsIn_, countdown_}) passive->setTouchable(false);

    energyFrame_ = addChild(getScale3DisplayObject("EnergyProgressFrame"));
    energyFrame_->setWidth(267);
    energy_ = createAndAddProgressBarWithLabel<BattleEnergyProgressBarWithLabel>(
        *this, {.width = 251, .height = 42, .format = &getTextFormat(32)});
    energy_->animationThresholdRatio = 0.05;
    bolt_ = addChild(pictureOfHeight("Energy", 43));
    bolt_->setTouchable(false);
    lifeFrame_ = addChild(getScale3DisplayObject("HeroPortraitFrame"));
    lifeFrame_->setWidth(131);
    life_ = createAndAddProgressBarWithLabel<BattleHealthProgressBarWithLabel>(
        *this,
        {.width = 127, .height = 125, .format = &getTextFormat(26), .labelOffsetX = 56, .labelOffsetY = 92});
    life_->animationThresholdRatio = 0.01;
    heart_ = addChild(pictureOfHeight("Health", 28));
    heart_->setTouchable(false);
}

void BattleUILayer::drawLayout() {
    placeMeters();
    placeProfile();
    placeWallet();
    placeTrays();
}

// The stars lie over the beginning of the bar. Small ones on its edge show where they are earned.
void BattleUILayer::placeMeters() {
    constexpr double meterY = 18;
    const double middle = stageSize().width / 2, meterX = middle - victory_->width() / 2;
    victory_->setPosition(meterX, meterY);
    stars_->setPosition(meterX - starsBeforeBar + stars_->pivotX(), 4 + stars_->pivotY());
    for (std::size_t i = 0; i < mark_.size(); ++i)
        mark_[i]->setPosition(
            meterX + victory_->width() * BattleRules::STAR_THRESHOLDS[i] / 100 - mark_[i]->width() / 2,
            meterY - markHeight / 2);
    startsIn_->setVisible(preBattle_);
    startsIn_->setPosition(middle - startsIn_->width() / 2, 54);
    countdown_->setPosition(middle - countdown_->width() / 2, preBattle_ ? 74 : 52);
}

void BattleUILayer::placeProfile() {
    badge_->setPosition(margin, 10);
    level_->setPosition(margin + (badge_->width() - level_->width()) / 2, 10 + (45 - level_->height()) / 2);
    id_->setPosition(margin + 53, 8);
    name_->setPosition(margin + 53, 25);
    name_->setMaxWidth(victory_->x() - starsBeforeBar - name_->x() - 8);

    double y = 66;
    const auto line = [&](velum::DisplayObject& icon, velum::DisplayObject& text, bool isShown) {
        icon.setVisible(isShown);
        text.setVisible(isShown);
        if (!isShown) return;
        icon.setPosition(margin + (45 - icon.width()) / 2, y);
        text.setPosition(margin + 53, y + (30 - text.height()) / 2);
        y += 36;
    };
    // In the fight the gold comes first.
    const auto showFame = [&] { line(*fameIcon_, *fame_, !fame_->text().empty()); };
    if (preBattle_) showFame();
    lootCaption_->setVisible(preBattle_);
    if (preBattle_) {
        lootCaption_->setPosition(margin + 6, y + 4);
        y += 30;
    }
    line(*lootIcon_, *loot_, true);
    line(*lootFameIcon_, *lootFame_, preBattle_);
    if (!preBattle_) showFame();
}

void BattleUILayer::placeWallet() {
    const double right = stageSize().width - margin;
    gold_->setPosition(right - 182, 16);
    goldIcon_->setPosition(gold_->x() - 20, 8);
    gems_->setVisible(preBattle_);
    gems_->setPosition(right - 178, 62);
    end_->setPosition(right - end_->width(), preBattle_ ? 108 : 62);
}

void BattleUILayer::placeTrays() {
    const auto [right, bottom] = stageSize();
    const double top = bottom - trayHeight, armyX = right - armyTrayWidth;
    // In the lessons the hero knows more than is shown.
    const auto isShown = [&](std::size_t i) { return slots_[i]->isVisible() && slots_[i]->alpha() > 0; };
    const bool hasSecondSkill = slots_.size() < 2 || isShown(1);
    const bool hasThirdSkill =
        slots_.size() > usualSkills && isSkill(*slots_[usualSkills]) && isShown(usualSkills);
    heroTray_->setWidth(hasThirdSkill    ? std::min(heroTrayWidth + skillStep, armyX)
                        : hasSecondSkill ? heroTrayWidth
                                         : heroTrayWidth - skillStep);
    heroTray_->setPosition(0, top);
    lifeFrame_->setPosition(6, top + 1);
    life_->setPosition(8, top + 3);
    heart_->setPosition(12, bottom - 34);
    energyFrame_->setPosition(6, top - 60);
    energy_->setPosition(14, top - 52);
    bolt_->setPosition(12, top - 53);
    armyTray_->setPosition(armyX, top);
    next_->setVisible(preBattle_);
    next_->setPosition(right - margin - next_->width(), top - next_->height() - 8);

    // Three skills are smaller where the screen is narrow.
    double skillX = 150, troopX = armyX + 16;
    const double share = hasThirdSkill ? std::min(1.0, (armyX - skillX) / (3 * skillStep)) : 1;
    for (const auto& slot : slots_) {
        if (isSkill(*slot)) {
            slot->setScale(share);
            slot->setPosition(skillX, top + 16 + (1 - share) * slotWidth / 2);
            skillX += skillStep * share;
        } else {
            slot->setPosition(troopX, top + 16);
            troopX += 128;
        }
    }
}

// The energy above the hero, too: a sentence is as wide as the screen.
double BattleUILayer::takenBelow() const {
    return energyFrame_->isVisible() ? stageSize().height - energyFrame_->y() : 0;
}

unsigned BattleUILayer::partOf(const velum::DisplayObject& child) const {
    const auto isOneOf = [&](const auto&... parts) { return ((&child == parts.get()) || ...); };
    if (isOneOf(badge_, level_, id_, name_)) return opponent;
    if (isOneOf(lootIcon_, loot_, lootFameIcon_, lootFame_, lootCaption_)) return spoils;
    if (isOneOf(heroTray_, energyFrame_, energy_, bolt_, lifeFrame_, life_, heart_)) return heroBar;
    if (isOneOf(armyTray_)) return armyBar;
    if (isOneOf(victory_, stars_, mark_[0], mark_[1], mark_[2])) return victory;
    if (isOneOf(gold_, goldIcon_, gems_)) return wallet;
    const auto slot = std::ranges::find(slots_, &child, [](const auto& one) { return one.get(); });
    if (slot == slots_.end()) return 0;
    if (!isSkill(**slot)) return armyBar;
    if (slot == slots_.begin()) return heroBar;
    return 0;  // a newcomer learns one skill at a time
}

void BattleUILayer::updateWithDefenderInfo(const AttackInfo& attack) {
    id_->setText("ID: " +
                 (attack.isNPC ? "1" + NumberUtil::zeroPad(attack.defenderId, 5) : attack.defenderId));
    name_->setText(attack.defenderName);
    level_->setText(std::to_string(attack.defenderLevel));
    fame_->setText(attack.isNPC ? "" : wholeText(attack.defenderFame));
    lootFame_->setText(wholeText(attack.availableFameGain));
    validateLayout();
}

void BattleUILayer::updateWithHero(const std::string& portrait, int fullLife,
                                   const std::vector<AbilitySlot>& slots) {
    taps_.disconnectAll();
    abilityToggleGroup.removeAll();
    for (const auto& slot : slots_) removeChild(*slot, true);
    slots_.clear();
    for (const AbilitySlot& data : slots) {
        auto slot = add<BattleUIAbilitySlotView>(slotWidth);
        // Each button of a group can be chosen, until the slot knows better.
        abilityToggleGroup.add(std::static_pointer_cast<velum::Button>(slot->button().shared_from_this()));
        slot->updateWithAbility(data);
        slot->setVisible(data.id != AbilitySlot::locked);
        slot->setName("slot" + std::to_string(slots_.size()));
        taps_ += slot->button().triggered.add([this, tapped = slot.get()] { slotTapped.dispatch(*tapped); });
        slots_.push_back(std::move(slot));
    }
    life_->setHeroAssetId(portrait);
    life_->updateValue(0, 0, 0.6);
    life_->label().setText(std::to_string(fullLife));
    validateLayout();
}

BattleUIAbilitySlotView* BattleUILayer::slotOf(int id) const {
    const auto found = std::ranges::find(slots_, id, [](const auto& slot) { return slot->abilityData().id; });
    return found == slots_.end() ? nullptr : found->get();
}

void BattleUILayer::updateWithNextTargetInfo(int cost) {
    next_->setLabel(i18n1("ui.mainframe.battle.next", std::to_string(cost)));
    validateLayout();
}

void BattleUILayer::onBattleStart() {
    preBattle_ = false;
    end_->setEnabled(true);
    end_->setLabel(i18n("ui.mainframe.battle.end"));
    countdown_->setFormat(getTextFormat(36));
    for (const auto& slot : slots_) slot->toggleView(true);
    validateLayout();
}

void BattleUILayer::updateWithResourceInfo(int gold, int gems, int capacity, const AttackInfo& attack,
                                           bool isWon) {
    const double won = attack.startingLootableResource - attack.lootableResource;
    const int shown = std::min(capacity, toInt32(std::floor(gold + won)));
    gold_->updateMinMax(0, capacity);
    gold_->animateText(shown, 2.4, isWon);
    loot_->animateText(toInt32(std::floor(attack.lootableResource)), 1);
    gems_->setText(NumberUtil::format(gems));
}

void BattleUILayer::updateWithDurationInfo(double milliseconds) {
    if (milliseconds <= 0) return;
    const std::string text = DateTimeUtil::getFormattedTimeWithCroppingHours(std::max(1000.0, milliseconds));
    if (text == countdown_->text()) return;
    // The last seconds blink and tick.
    const bool isLast = !preBattle_ && milliseconds <= 10'000;
    const bool isRed = isLast && toInt32(milliseconds / 1000) % 2 == 1;
    if (isLast) playSFX("s_tap");
    countdown_->setFormat(
        getTextFormat(preBattle_ ? 26 : 36, velum::TextAlign::left, isRed ? 0xFF0000 : 0xFFFFFF));
    countdown_->setText(text);
    validateLayout();
}

void BattleUILayer::updateVictoryMeter(double destroyedPercentage, int stars) {
    victory_->updateValue(destroyedPercentage);
    victory_->label().setText(std::to_string(toInt32(std::floor(destroyedPercentage))) + "%");
    victory_->validateLayout();
    for (int i = 0; i < 3; ++i) {
        const auto index = static_cast<std::size_t>(i);
        if (i >= stars)
            star_[index]->updateView(false);
        else if (i >= shownStars_)
            fillStar(index);
    }
    shownStars_ = stars;
}

// It flies in, large and pale, lands at full size and sits down in its socket.
void BattleUILayer::fillStar(std::size_t index) {
    const auto star = addChild(getDisplayObject("StarYellow"));
    star->setTouchable(false);
    star->setAlpha(0);
    const Rect place = star_[index]->bounds(this);
    constexpr double large = 5;
    star->setScale(large);
    star->setPosition(place.x + (place.width - star->width()) / 2,
                      place.y + (place.height - star->height()) / 2);
    playSFX("s_star_gain");
    theJuggler()
        .tween(star, 0.6)
        .alpha(1)
        .scale(1)
        .x(place.x)
        .y(place.y)
        .ease(velum::easeIn)
        .onEnd(*this, [this, star, index] {
            star->removeFromParent(true);
            star_[index]->updateView(true);
            playSFX("s_victory_splash");
            swellStars();
        });
}

// Twice, the second time a little.
void BattleUILayer::swellStars() {
    theJuggler().removeTweens(*stars_);
    stars_->setScale(1);
    theJuggler().tween(*stars_, 0.12).scale(1.24).ease(velum::easeOut).repeat(2, true).onEnd(*stars_, [this] {
        theJuggler().tween(*stars_, 0.07).scale(1.08).ease(velum::easeIn).repeat(2, true);
    });
}

void BattleUILayer::updateWithEnergy(double energy) {
    energy_->updateValue(energy);
    energy_->label().setText(wholeText(energy));
    energy_->validateLayout();
}
void BattleUILayer::updateWithHealth(double life, double fullLife) {
    life_->updateValue(fullLife > 0 ? 100 - life / fullLife * 100 : 100, 0.5, 0.6);
    life_->label().setText(wholeText(std::ceil(life)));
    life_->validateLayout();
}

bool BattleUILayer::goBack() {
    if (!isTouchable()) return true;  // the battle is decided, and its result about to come
    if (end_->alpha() == 0) return false;
    end_->press();
    return true;
}

void BattleUILayer::notEnoughEnergyAnimate() {
    velum::ProgressBar& bar = energy_->backProgressBar();
    if (bar.filter()) return;
    auto red = std::make_shared<ColorFilter>();
    bar.setFilter(red);
    theJuggler()
        .tween(red, 0.3)
        .to<&ColorFilter::brightness, &ColorFilter::setBrightness>(0.8)
        .repeat(2, true)
        .onStep([](ColorFilter& filter) { filter.setColor(0xFF0000); })
        .onEnd(bar, [&bar] { bar.setFilter(nullptr); });
}
void BattleUILayer::animateResourcePanel() {
    pulse(*goldIcon_, 46.0 / getDisplayObject("Ore")->height(), 1.1);
}
