#include "game/session/Homecoming.h"

#include <algorithm>
#include <span>
#include <utility>

#include "base/NumberUtil.h"
#include "base/i18n.h"
#include "city/CanvasGameRoot.h"
#include "city/TutorialLimits.h"
#include "data/CityRules.h"
#include "data/DomainInfo.h"
#include "game/news/BattleReportManager.h"
#include "game/tutorial/TutorialScreen.h"
#include "moraki/TimeOut.h"
#include "state/BattleRecords.h"
#include "state/CityInfo.h"
#include "state/GlobalInfo.h"
#include "state/InterfaceEvents.h"
#include "state/StateEvents.h"

void Homecoming::start() {
    // An attack may go on when its victim is at home again.
    connections_ += bus->listen(ModelUpdateEvent::BATTLE_REPORTS_UPDATED, [this] { look(); });
}

void Homecoming::begin() {
    untold_ = {&Homecoming::ofMines, &Homecoming::ofWorks, &Homecoming::ofAttacks};
    look();
}

void Homecoming::endedUnseen(std::string sentence) {
    works_.push_back(std::move(sentence));
    look();
}

// Once for each thing that there may be to tell.
void Homecoming::look() {
    const int looks = static_cast<int>(untold_.size() + works_.size());
    if (std::exchange(looksLeft_, looks) == 0 && looks > 0) lookAfter(1500);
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
    for (const News news : untold_) {
        const std::string text = (this->*news)();
        if (text.empty()) continue;
        if (news != &Homecoming::ofWorks) std::erase(untold_, news);
        bus->dispatch(UINotificationEvent::SHOW_INFO, {text});
        break;
    }
    std::erase(untold_, &Homecoming::ofMines);  // later on they are no news
}

// If it is worth a walk.
std::string Homecoming::ofMines() {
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

std::string Homecoming::ofWorks() {
    if (works_.empty()) return {};
    std::string first = std::move(works_.front());
    works_.erase(works_.begin());
    return first;
}

// The latest of those that the player has not read of.
std::string Homecoming::ofAttacks() {
    const auto unread =
        std::span(reports->battleReports()).first(static_cast<std::size_t>(reports->unreadCount()));
    const auto latest = std::ranges::find_if_not(unread, isOwnAttack);
    if (latest == unread.end()) return {};
    const bool isLost = domain->getStarReward(*latest->damagePercent) > 0;
    return i18n1(isLost ? "ui.welcomeback.stormed" : "ui.welcomeback.held", *latest->opponentName);
}
