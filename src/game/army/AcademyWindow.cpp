#include "game/army/AcademyWindow.h"

#include "base/DateTimeUtil.h"
#include "base/Numbers.h"
#include "base/i18n.h"
#include "data/TypeIds.h"
#include "game/army/AbilityWindow.h"
#include "game/windows/AbilitySlotView.h"
#include "services/AssetRepository.h"
#include "services/UiSounds.h"
#include "state/StateEvents.h"

namespace {

std::string nameOfSchool(int ownerType) {
    return i18n("domain.building." + std::to_string(CityRules::schoolOf(ownerType)) + ".name");
}

}  // namespace

std::string AbilityViewData::name() const {
    return i18n(textKeyOf(owner) + ".name");
}

void AbilityView::setData(Item item) {
    CardRenderer::setData(std::move(item));
    const auto entry = dataAs<AbilityViewData>();
    if (!entry) return;
    picture().removeChildren();
    picture().addChild(getDisplayObject(entry->avatarVisual));
    if (entry->owner.ownerType == StatOwnerType::TROOP)
        showPictureAt(0.59, 124);
    else
        showPictureAt(0.85, 114);  // above what it costs
    const bool isLocked = entry->requiredLevel > entry->buildingLevel;
    setGrey(isLocked && !entry->isOwned());
    const std::string warning = entry->isOwned() ? "ui.window.troopacademy.unlockedlevelnotenough"
                                                 : "ui.window.troopacademy.lockedlevelnotenough";
    showWarning(
        isLocked ? i18n2(warning, nameOfSchool(entry->owner.ownerType), std::to_string(entry->requiredLevel))
                 : "");
    showName(entry->name());
    showMarker(entry->levelsStillOpen);
    if (isLocked || !entry->isOwned())
        showFigures({}, {});
    else
        showFigures(entry->energyCost > 0 ? Figure{"Energy", std::to_string(toInt32(entry->energyCost))}
                                          : Figure{"SpecialAbility", i18n("ui.ability.passive")},
                    entry->remainingTraining > 0
                        ? Figure{"Time", DateTimeUtil::getCompactUserFriendlyTime(entry->remainingTraining)}
                        : Figure{});
    validateLayout();
}

std::string AcademyWindow::headerText() const {
    return nameOfSchool(ownerType());
}

void AcademyWindowMediator::start() {
    GenericWindowMediator::start();
    listen(view.list().rendererAdded, [this](velum::ItemRenderer& row) {
        auto& card = dynamic_cast<AbilityView&>(row);
        connections_ += card.triggered.add([this, &card] {
            const auto entry = card.dataAs<AbilityViewData>();
            playSFX(entry->isOwned() ? "s_tap" : "s_error");
            if (entry->isOwned()) showInSchool(*bus, entry->owner, entry->level);
        });
    });
    listen(ModelUpdateEvent::STAT_UPGRADE_JOBS_UPDATED, [this] { fill(); });
    listen(GameTickEvent::TICK, [this] { countDown(); });
    fill();
}

template <class Type, class Owned>
std::shared_ptr<AbilityViewData> AcademyWindowMediator::entryOf(const Type& type,
                                                                const PerLevel& requiredLevels,
                                                                const Owned& owned) const {
    auto entry = std::make_shared<AbilityViewData>();
    entry->owner = {0, type.id, view.ownerType()};
    entry->avatarVisual = type.avatarVisual;
    entry->level = owned ? owned->level : 0;
    entry->requiredLevel = static_cast<int>(requiredLevels[1]);
    entry->buildingLevel = city->basic.getBuildingLevelByTypeId(CityRules::schoolOf(view.ownerType()));
    entry->energyCost = AbilitySlot::of(type).cost;
    entry->levelsStillOpen = stats->levelsStillOpen(view.ownerType(), type.id, entry->buildingLevel);
    return entry;
}

void AcademyWindowMediator::fill() {
    const HomeCityInfo& home = city->home;
    std::vector<velum::ListCollection::Item> entries;
    if (view.ownerType() == StatOwnerType::SPELL)
        for (const SpellTypeDIO* spell : domain->getSpells())
            entries.push_back(entryOf(*spell, spell->requiredSpellFactoryLevelsPerLevel,
                                      home.getSpellInfoByTypeId(spell->id)));
    else
        for (const TroopTypeDIO* troop : domain->getTroops())
            entries.push_back(entryOf(*troop, troop->requiredTroopAcademyLevelsPerLevel,
                                      home.getTroopInfoByTypeId(troop->id)));
    view.showCardsInLines(entries);
    countDown();
}

void AcademyWindowMediator::countDown() {
    const StatUpgradeJob* job = stats->getStatUpgradeJobByOwnerType(view.ownerType());
    if (!job) return;
    velum::ListCollection& entries = *view.list().dataProvider();
    for (int i = 0; i < entries.count(); ++i) {
        auto& entry = static_cast<AbilityViewData&>(*entries.at(i));
        if (entry.owner.ownerId != job->statIdentity.ownerId) continue;
        entry.remainingTraining = job->time.remaining();
        entries.update(i);
    }
}
