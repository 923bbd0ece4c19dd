/*
 * Shows a spell, a hero ability or a troop with its portrait, stats and description, either as
 * plain information or in school, where it follows upgrades. The parameters choose a Look, which
 * sets the window's size and later the layout. initLayout builds the frames and empty containers,
 * and the mediator's fill() then puts in the portrait and the rows. Rows are stacked with nextRow_
 * and isBesideLast_, which removeRows() resets before each refill.
 */
#include "game/army/AbilityWindow.h"

#include "base/i18n.h"
#include "data/SpecificInfo.h"
#include "data/TypeIds.h"
#include "game/army/UnitManager.h"
#include "game/army/UpgradableStatView.h"
#include "game/windows/Explain.h"
#include "game/windows/Pictures.h"
#include "services/AssetRepository.h"
#include "state/StateEvents.h"
#include "velum/Velum.h"

using namespace UIComponentFactory;

namespace {

constexpr double top = 78, margin = 24, barWidth = 247;

// The fixed measures of one variant of the window. valueWidth is handed to the value rows, and
// valuesPerLine above 1 puts them in pairs.
struct Look {
    Size window, portrait, stats;
    double valueWidth, portraitScale = 1;
    int valuesPerLine = 1;
};
// In school everything but a troop gets the spell's look; elsewhere spells and hero abilities
// share `other`. The looks are static, so the returned reference stays valid.
const Look& lookOf(const StatIdentity& owner, bool isInSchool) {
    static const Look taughtSpell{{656, 392}, {233, 172}, {361, 178}, 280},
        taughtTroop{{656, 459}, {233, 242}, {361, 245}, 110, 1, 2},
        troop{{715, 500}, {250, 291}, {400, 291}, 295, 1.1},  // below their names; nothing opens it
        other{{715, 430}, {250, 210}, {400, 210}, 295, 1.3};
    const bool isTroop = owner.ownerType == StatOwnerType::TROOP;
    return isInSchool ? isTroop ? taughtTroop : taughtSpell : isTroop ? troop : other;
}
const Look& lookOf(const AbilityWindowParams& params) {
    return lookOf(params.owner, params.isInSchool);
}

}  // namespace

// The base is initialized before owner and isInSchool, so the look is found from the arguments and
// not from the members.
AbilityWindowParams::AbilityWindowParams(const StatIdentity& ofWhom, int level, bool inSchool)
    : WindowParamsOf<AbilityWindow, AbilityWindowParams>(lookOf(ofWhom, inSchool).window.width,
                                                         lookOf(ofWhom, inSchool).window.height),
      owner(ofWhom),
      abilityLevel(level),
      isInSchool(inSchool) {}

void showInSchool(EventBus& bus, const StatIdentity& owner, int level) {
    bus.dispatch(WindowEvent::SHOW, {std::make_shared<AbilityWindowParams>(owner, level, true), true});
}

std::string textKeyOf(const StatIdentity& owner) {
    // The order must match the numbers of StatOwnerType, which serve as the index. A troop with
    // the id 7 gives "domain.troop.7" if TROOP is 1.
    constexpr const char* kinds[] = {"spell", "troop", "abilities", "hero"};
    return std::string("domain.") + kinds[owner.ownerType] + "." + std::to_string(owner.ownerId);
}

void AbilityWindow::initLayout() {
    GenericWindow::initLayout();
    const StatIdentity& owner = params().owner;
    const Look& look = lookOf(params());
    const std::string key = textKeyOf(owner), name = i18n(key + ".name");
    if (!params().isInSchool) {
        setHeader(name);
        frame_ = add<FrameView>(look.portrait.width, look.portrait.height, localeUpperCase(name));
    } else {
        constexpr double fromTop = 64;
        // Centred across the stage: a window 656 wide on a stage of 1024 starts at 184.
        setPosition((velum::theVelum().stage().stageWidth() - windowWidthDp()) / 2, fromTop);
        const char* kind = owner.ownerType == StatOwnerType::SPELL ? "spell" : "troop";
        setHeader(i18n1(std::string("ui.window.upgrade") + kind + "stats.header", name));
        frame_ = addChild(getScale9DisplayObject("TroopPortraitBg"));
        frame_->setWidth(look.portrait.width);
        frame_->setHeight(look.portrait.height);
        // Only the school variant has a shadow, so drawLayout has to test for it.
        shadow_ = addChild(getScale3DisplayObject("SkewedPortraitShadow"));
        shadow_->setWidth(look.portrait.width);
    }
    portrait_ = add<velum::Container>();
    stats_ = add<FrameView>(look.stats.width, look.stats.height, i18n("ui.common.stats"));
    rows_ = stats_->add<velum::Container>();
    // The 90 taken off are the 45 on each side that drawLayout leaves when it places the text at x
    // 45.
    description_ = createAndAddTextField(
        *this, windowWidthDp() - 90,
        getPaperTextFormat(20, velum::TextAlign::center, TextFormats::COLOR_DARK_GREY), i18n(key + ".desc"));
    description_->setWordWrap(true);
    validateLayout();
}

void AbilityWindow::showPortrait(const std::string& assetId) {
    // fill() runs again after each job update, so the former picture has to go first.
    portrait_->removeChildren();
    portrait_->addChild(getDisplayObject(assetId));
    validateLayout();
}

// The two counters belong to the rows: kept as they were, the next row would start below the
// removed ones or slip beside one that is gone.
void AbilityWindow::removeRows() {
    rows_->removeChildren(true);
    nextRow_ = 0;
    isBesideLast_ = false;
}
// The container keeps the row, so the returned reference holds until removeRows().
velum::DisplayObject& AbilityWindow::addRow(std::shared_ptr<velum::DisplayObject> row, double height) {
    rows_->addChild(row)->setPosition(0, nextRow_);
    nextRow_ += height;
    return *row;
}
velum::DisplayObject& AbilityWindow::addStat(int statId, const std::string& icon,
                                             const std::string& nameKey) {
    // A copy of the owner's identity, narrowed to one stat; the parameters stay untouched.
    StatIdentity stat = params().owner;
    stat.statId = statId;
    return addRow(std::make_shared<UpgradableStatView>(stat, icon, i18n(nameKey), barWidth), 46);
}
velum::DisplayObject& AbilityWindow::addValue(const std::string& icon, const std::string& nameKey,
                                              double value) {
    const Look& look = lookOf(params());
    constexpr double height = 40;
    auto row = std::make_shared<ShortLabelSpecificInfoView>(i18n(nameKey), icon, value, look.valueWidth, 7.0);
    // Steps back up to the line of the previous value. For a troop in school, two stats of 46 end
    // at 92. Energy is placed at 92 and moves nextRow_ to 132; range goes back to 92 and to x
    // 180.5, half of 361; priority starts the next line at 132.
    if (isBesideLast_) nextRow_ -= height;
    addRow(row, height);
    if (isBesideLast_) row->setX(look.stats.width / 2);
    isBesideLast_ = look.valuesPerLine > 1 && !isBesideLast_;
    return *row;
}

void AbilityWindow::drawLayout() {
    GenericWindow::drawLayout();
    const Look& look = lookOf(params());
    frame_->setPosition(margin, top);
    if (shadow_) shadow_->setPosition(margin, top + look.portrait.height);
    placeIn(*portrait_, {margin, top}, look.portrait, look.portraitScale);
    // Aligned to the right edge: for a spell in school x is 656 - 24 - 361 = 271, and the portrait
    // ends at 257.
    stats_->setPosition(look.window.width - margin - look.stats.width, top);
    rows_->setPosition(0, 26);
    const double below = top + look.stats.height;
    // Centres the text between the stats and the lower margin. For a spell in school the stats end
    // at 256 and 112 remain; a text 52 high gets 30 above it and sits at 286.
    description_->setPosition(45, below + (look.window.height - 24 - below - description_->height()) / 2);
}

// --- AbilityWindowMediator

void AbilityWindowMediator::start() {
    GenericWindowMediator::start();
    // The containers that initLayout makes must exist by now, as fill() writes into them.
    fill();
    // Outside school the level is fixed by the parameters, so there is no change to follow.
    if (!view.params().isInSchool) return;
    listen(UpgradeUnitEvent::CONFIRM_UPGRADE, [this] { closeWindow(); });
    listen(ModelUpdateEvent::UNIT_UPGRADE_JOBS_UPDATED, [this] { fill(); });
}

void AbilityWindowMediator::fill() {
    view.removeRows();
    const StatIdentity& owner = view.params().owner;
    // The id alone decides, not the owner's type: spells are searched first, then hero abilities,
    // then troops, and the first hit wins. An id found nowhere leaves no rows.
    if (const SpellTypeDIO* spell = domain->getSpell(owner.ownerId)) {
        view.showPortrait(spell->avatarVisual);
        showInfos(spell->specificInfo);
    } else if (const HeroAbilityTypeDIO* ability = domain->getHeroAbility(owner.ownerId)) {
        view.showPortrait(ability->avatarVisual);
        showInfos(ability->specificInfo);
    } else if (const TroopTypeDIO* troop = domain->getTroop(owner.ownerId)) {
        view.showPortrait(troop->avatarVisual);
        if (view.params().isInSchool)
            showTroop(*troop);
        else
            showInfos(troop->specificInfo);
    }
}

// Of a spell in school as it is now: its works may have ended since the window opened.
int AbilityWindowMediator::level() const {
    const StatIdentity& owner = view.params().owner;
    if (!view.params().isInSchool) return view.params().abilityLevel;
    const auto spell = city->home.getSpellInfoByTypeId(owner.ownerId);
    // A spell that the city does not list counts as level 0.
    return spell ? spell->level : 0;
}

// What can be trained comes first. Some values grow with the hero alone.
void AbilityWindowMediator::showInfos(const AbilitySpecificInfoMap& infos) {
    const StatManager& stats = context().get<StatManager>();
    // Two passes over the same infos, so the trained rows come first and each pass keeps the map's
    // order.
    for (const bool isTrained : {true, false})
        for (const auto& [kind, info] : infos) {
            const SpecificInfoName& name = nameOf(kind);
            StatIdentity stat = view.params().owner;
            stat.statId = name.id;
            const bool grows = info.viewType == SpecificInfoViewType::PROGRESS;
            // A PROGRESS value with a stat of its own is shown in the first pass. One without such
            // a stat waits for the second, together with the other kinds, and appears as a plain
            // value at the current level. NONE is left out of both.
            if (info.viewType == SpecificInfoViewType::NONE ||
                isTrained != (grows && stats.getStatDIOByIdentity(stat)))
                continue;
            const std::string icon(name.assetId), key = "ui.common.attributes." + std::string(name.name);
            if (isTrained)
                view.addStat(name.id, icon, key);
            else
                view.addValue(icon, key, info.value[level()]);
        }
}

// A troop in school has a fixed set of rows. The stats must be added before the values: addStat
// does not touch isBesideLast_, so one added between two values would upset their pairing.
void AbilityWindowMediator::showTroop(const TroopTypeDIO& troop) {
    const auto explained = [this](velum::DisplayObject& row, const char* tooltip) {
        connections_ += explainOnTap(*bus, row, std::string("ui.tooltip.infowindow.") + tooltip);
    };
    view.addStat(static_cast<int>(AbilitySpecificInfoType::LIFE_PER_LEVEL), "Health",
                 "ui.common.attributes.life");
    explained(view.addStat(static_cast<int>(AbilitySpecificInfoType::DAMAGE_PER_LEVEL), "Damage",
                           "ui.common.attributes.damage"),
              "damage");
    // The costs, range and priority come straight from the troop's type and do not depend on a
    // level.
    explained(view.addValue("Energy", "ui.common.attributes.energyCost", troop.energyCost), "energycost");
    view.addValue("Range", "ui.common.attributes.range", troop.range);
    explained(view.addValue("Taunt", "ui.common.attributes.towerpriority", troop.towerPriority),
              "towerpriority");
}
