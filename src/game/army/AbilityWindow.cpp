#include "game/army/AbilityWindow.h"

#include "base/i18n.h"
#include "game/army/UnitManager.h"
#include "game/army/UpgradableStatView.h"
#include "game/windows/Explain.h"
#include "game/windows/Pictures.h"
#include "services/AssetRepository.h"

using namespace UIComponentFactory;

namespace {
constexpr double top = 78, frameHeight = 250, portraitWidth = 240, statsWidth = 410, left = 24;
}

std::string textKeyOf(const StatIdentity& owner) {
    constexpr const char* kinds[] = {"spell", "troop", "abilities", "hero"};
    return std::string("domain.") + kinds[owner.ownerType] + "." + std::to_string(owner.ownerId);
}

void AbilityWindow::initLayout() {
    GenericWindow::initLayout();
    const std::string key = textKeyOf(params().owner);
    setHeader(i18n(key + ".name"));
    frame_ = add<FrameView>(portraitWidth, frameHeight, "");
    portrait_ = add<velum::Container>();
    stats_ = add<FrameView>(statsWidth, frameHeight, i18n("ui.common.stats"));
    rows_ = stats_->add<velum::Container>();
    description_ = createAndAddTextField(
        *this, windowWidthDp() - 90,
        getTextFormat(20, velum::TextAlign::center, 0x404040, TextFormats::NO_FILTER), i18n(key + ".desc"));
    description_->setWordWrap(true);
    validateLayout();
}

void AbilityWindow::showPortrait(const std::string& assetId) {
    portrait_->removeChildren();
    portrait_->addChild(getDisplayObject(assetId));
    validateLayout();
}

velum::DisplayObject& AbilityWindow::addRow(std::shared_ptr<velum::DisplayObject> row, double height) {
    rows_->addChild(row)->setPosition(0, nextRow_);
    nextRow_ += height;
    return *row;
}
velum::DisplayObject& AbilityWindow::addStat(int statId, const std::string& icon,
                                             const std::string& nameKey) {
    StatIdentity stat = params().owner;
    stat.statId = statId;
    return addRow(std::make_shared<UpgradableStatView>(stat, icon, i18n(nameKey), 270), 46);
}
velum::DisplayObject& AbilityWindow::addValue(const std::string& icon, const std::string& nameKey,
                                              double value) {
    return addRow(std::make_shared<ShortLabelSpecificInfoView>(i18n(nameKey), icon, value, 295, 7), 40);
}

void AbilityWindow::drawLayout() {
    GenericWindow::drawLayout();
    frame_->setPosition(left, top);
    fitInto(*portrait_, {left + 12, top + 12}, {portraitWidth - 24, frameHeight - 24});
    stats_->setPosition(left + portraitWidth + 14, top);
    rows_->setPosition(10, 26);
    description_->setPosition(45, top + frameHeight + 18);
}

// --- AbilityWindowMediator

void AbilityWindowMediator::start() {
    GenericWindowMediator::start();
    listen(UpgradeUnitEvent::CONFIRM_UPGRADE, [this] { closeWindow(); });
    const StatIdentity& owner = view.params().owner;
    if (const SpellTypeDIO* spell = domain->getSpell(owner.ownerId)) {
        view.showPortrait(spell->avatarVisual);
        showInfos(spell->specificInfo);
    } else if (const HeroAbilityTypeDIO* ability = domain->getHeroAbility(owner.ownerId)) {
        view.showPortrait(ability->avatarVisual);
        showInfos(ability->specificInfo);
    } else if (const TroopTypeDIO* troop = domain->getTroop(owner.ownerId)) {
        view.showPortrait(troop->avatarVisual);
        showTroop(*troop);
    }
}

// What can be trained comes first. Some values grow with the hero alone.
void AbilityWindowMediator::showInfos(const AbilitySpecificInfoMap& infos) {
    const StatManager& stats = context().get<StatManager>();
    for (const bool isTrained : {true, false})
        for (const auto& [kind, info] : infos) {
            const SpecificInfoName& name = nameOf(kind);
            StatIdentity stat = view.params().owner;
            stat.statId = name.id;
            const bool grows = info.viewType == SpecificInfoViewType::PROGRESS;
            if (info.viewType == SpecificInfoViewType::NONE ||
                isTrained != (grows && stats.getStatDIOByIdentity(stat)))
                continue;
            const std::string icon(name.assetId), key = "ui.common.attributes." + std::string(name.name);
            if (isTrained)
                view.addStat(name.id, icon, key);
            else
                view.addValue(icon, key, info.value[view.params().abilityLevel]);
        }
}

void AbilityWindowMediator::showTroop(const TroopTypeDIO& troop) {
    const auto explained = [this](velum::DisplayObject& row, const char* tooltip) {
        connections_ += explainOnTap(*bus, row, std::string("ui.tooltip.infowindow.") + tooltip);
    };
    view.addStat(static_cast<int>(AbilitySpecificInfoType::LIFE_PER_LEVEL), "Health",
                 "ui.common.attributes.life");
    explained(view.addStat(static_cast<int>(AbilitySpecificInfoType::DAMAGE_PER_LEVEL), "Damage",
                           "ui.common.attributes.damage"),
              "damage");
    explained(view.addValue("Energy", "ui.common.attributes.energyCost", troop.energyCost), "energycost");
    view.addValue("Range", "ui.common.attributes.range", troop.range);
    explained(view.addValue("Taunt", "ui.common.attributes.towerpriority", troop.towerPriority),
              "towerpriority");
}
