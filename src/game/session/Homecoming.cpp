#include "game/session/Homecoming.h"

#include <algorithm>
#include <span>

#include "base/NumberUtil.h"
#include "base/i18n.h"
#include "city/CanvasGameRoot.h"
#include "city/TutorialLimits.h"
#include "data/CityRules.h"
#include "data/DomainInfo.h"
#include "game/buildings/BuildingTexts.h"
#include "game/news/BattleReportManager.h"
#include "game/tutorial/TutorialScreen.h"
#include "moraki/TimeOut.h"
#include "state/BattleRecords.h"
#include "state/CityInfo.h"
#include "state/GlobalInfo.h"
#include "state/InterfaceEvents.h"

void Homecoming::begin() {
    untold_ = {&Homecoming::ofMines, &Homecoming::ofBuildings, &Homecoming::ofAttacks};
    looksLeft_ = static_cast<int>(untold_.size());
    lookAfter(1500);
}

void Homecoming::lookAfter(double milliseconds) {
    root->gameRoot()->timeOut->addJobToTime(milliseconds, [this] { tellNext(); });
}

void Homecoming::tellNext() {
    constexpr double soon = 1000, toReadOne = 3800;
    if (TutorialScreen().isCovered()) return lookAfter(soon);  // a new troop has words of its own
    if (--looksLeft_ > 0) lookAfter(toReadOne);
    // The lessons have begun, or the player has already left for a battle: the city on the screen is
    // another's.
    if (!tutorial->mandatoryTutorialCompleted || global->gameMode != GameModeType::NORMAL) return;
    for (auto news = untold_.begin(); news != untold_.end(); ++news) {
        const std::string text = (this->**news)();
        if (text.empty()) continue;
        untold_.erase(news);
        return bus->dispatch(UINotificationEvent::SHOW_INFO, {text});
    }
}

// If it is worth a walk.
std::string Homecoming::ofMines() const {
    const BuildingTypeDIO* mine = domain->getBuilding(BuildingTypeInfo::RESOURCE_PRODUCER);
    if (!mine) return {};
    double gold = 0, room = 0;
    for (const auto& building : city->basic.buildings)
        if (building->unharvestedResource) {
            constexpr double forEver = 1e12;
            gold += *building->unharvestedResource;
            room += CityRules::dug(*mine, building->level, 0, forEver);
        }
    if (gold < room / 2 || gold < 1) return {};
    return i18n1(gold < room ? "ui.welcomeback.gold" : "ui.welcomeback.full",
                 NumberUtil::format(static_cast<int>(gold)));
}

std::string Homecoming::ofBuildings() const {
    if (!finished_) return {};
    const std::string name = buildingName(*finished_);
    return finished_->level == 1 ? i18n1("ui.welcomeback.built", name)
                                 : i18n2("ui.welcomeback.improved", name, std::to_string(finished_->level));
}

// The latest of those that the player has not read of.
std::string Homecoming::ofAttacks() const {
    const auto unread =
        std::span(reports->battleReports()).first(static_cast<std::size_t>(reports->unreadCount()));
    const auto latest = std::ranges::find_if_not(unread, isOwnAttack);
    if (latest == unread.end()) return {};
    const bool isLost = domain->getStarReward(*latest->damagePercent) > 0;
    return i18n1(isLost ? "ui.welcomeback.stormed" : "ui.welcomeback.held", *latest->opponentName);
}
