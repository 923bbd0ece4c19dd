/*
 * Turns a battle report into a row for the list. Picture names come from the game's data,
 * durations are worked out in milliseconds, and the stars are recounted if the report's owner was
 * the defender. The row also says whether the battle can be replayed here, which depends on the
 * program version and the data files.
 */
#include "state/BattleRecords.h"

#include "data/DomainInfo.h"
#include "data/TypeIds.h"

namespace {

std::string portraitOf(const DomainInfo& domain, int heroId) {
    const HeroTypeDIO* hero = domain.getHero(heroId);
    return hero ? hero->portraitVisual : "";
}

// Slots whose id is unknown or does not fit their type add nothing, so the result can be shorter
// than the list of slots.
std::vector<std::string> visualsOf(const std::vector<wire::HeroSlot>& slots, const DomainInfo& domain) {
    std::vector<std::string> visuals;
    for (const wire::HeroSlot& slot : slots) {
        const int type = static_cast<int>(*slot.slotType);
        if (const SpellTypeDIO* spell = domain.getSpell(*slot.id); spell && type == AbilityType::SPELL)
            visuals.push_back(spell->avatarVisual);
        if (const TroopTypeDIO* troop = domain.getTroop(*slot.id); troop && type == AbilityType::TROOP)
            visuals.push_back(troop->portraitVisual);
    }
    return visuals;
}

// The same program with the same data files fights the same battle again. Files that we don't have don't
// count.
bool canReplay(const wire::BattleReport& report, const wire::BattleConfigVersion& own) {
    if (!report.battleConfigVersion || *report.battleConfigVersion->appVersion != *own.appVersion)
        return false;
    // Each of our files must be in the report with the same version. If we have A and B, a report
    // with A alone fails, while one with A, B and C passes.
    for (const wire::ClientConfigFile& mine : own.clientConfigFiles) {
        bool isSame = false;
        for (const wire::ClientConfigFile& theirs : report.battleConfigVersion->clientConfigFiles)
            if (*theirs.name == *mine.name) isSame = *theirs.version == *mine.version;
        if (!isSame) return false;
    }
    return true;
}

}  // namespace

bool isOwnAttack(const wire::BattleReport& report) {
    return *report.attackerId == *report.ownerId;
}

BattleReportViewDTO battleReportRow(const wire::BattleReport& report, const DomainInfo& domain,
                                    const wire::BattleConfigVersion& own) {
    const wire::BattleSetup& setup = *report.battleSetup;
    BattleReportViewDTO row;
    // The row holds its own report, whose star count can be replaced below while the caller's is
    // only read.
    row.battleReport = report;
    row.attackerHeroVisual = portraitOf(domain, *setup.attackerHeroId);
    row.defenderHeroVisual = portraitOf(domain, *setup.defenderHeroId);
    row.attackerAbilityVisuals = visualsOf(setup.attackerHeroSlots->slots, domain);
    row.isAttackerMe = isOwnAttack(report);
    // The server counts stars for the attacker alone.
    if (!row.isAttackerMe)
        row.battleReport.battleScoreInfo.edit().starGain = domain.getStarReward(*report.damagePercent);
    row.maxBattleDurationInMillis = domain.getBattleDuration();
    // The full time for the attacker's rest, less what was left: 180000 ms with 60 seconds
    // remaining gives 120000 ms.
    row.battleDurationInMillis =
        domain.getBattleDuration(*setup.attackerRestPercentage) - *report.remainingDurationInSeconds * 1000.0;
    row.configVersionsMet = canReplay(report, own);
    return row;
}
