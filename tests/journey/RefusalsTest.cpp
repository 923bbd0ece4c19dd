/*
 * Lets the game ask for things that its server turns down and checks that the player can go on.
 * Several tests falsify the game's own state, which the server does not share, so that a button
 * can be tapped at all. The fixture counts what is sent by message class, and a double tap must
 * send one request. When the answer has come, the button must work again or the old state must be
 * back.
 */
#include "game/army/ArmyCommands.h"
#include "game/army/HeroManager.h"
#include "game/buildings/BuildingInfoWindow.h"
#include "game/buildings/StoreWindow.h"
#include "game/session/EnterNameWindow.h"
#include "journey/HomeCity.h"
#include "platform/NativeStage.h"
#include "state/StateEvents.h"
#include "state/UserInfo.h"
#include "wire/BuildingMessages.h"
#include "wire/LoginMessages.h"
#include "wire/ProgressMessages.h"
#include "wire/TrainingMessages.h"

namespace {

// The server says no, and the window that asked lets the player try again.
class Refusal : public HomeCity {
protected:
    Refusal() {
        pilot->waitFor([&] { return seesCity(); });
        pilot->play(3);
        // Joined after the city is reached, so the messages of the login are not counted.
        connections += get<ServerMessages>().sent.add([this](auto& message) { ++asked[&message]; });
    }
    // So fast that no answer can come in between.
    static void tapTwice(const velum::DisplayObject& button) {
        const Rect place = button.bounds(nullptr);
        const Point middle{place.x + place.width / 2, place.y + place.height / 2};
        using enum velum::TouchPhase;
        // The touches go straight to the stage with no play in between, so the loop has no turn in
        // which to handle an answer.
        for (const auto phase : {began, ended, began, ended}) velum::theVelum().touch(0, phase, middle);
    }
    std::map<const wire::MessageClass*, int> asked;
};

}  // namespace

TEST_F(Refusal, letsTheNameBeCorrected) {
    showWindow<EnterNameWindowParams>(get<EventBus>());
    pilot->play(1);
    pilot->type("Anna 😀");
    tapTwice(pilot->find("Okay"));
    EXPECT_EQ(asked[&wire::ChangeNameMessage::messageClass], 1) << "one wish at a time";
    pilot->waitFor([&] { return canBeTapped("Okay"); });
    // The wished name must not be taken over before the server agrees.
    EXPECT_NE(theConstants().playerName, "Anna 😀");

    // One key press has to remove the whole emoji, though it takes several bytes. The space before
    // it is still there, and the name becomes "Anna" without it.
    pilot->press(platform::Key::backspace);
    pilot->tap("Okay");
    pilot->waitFor([&] { return theConstants().playerName == "Anna"; });
    pilot->play(1);
    EXPECT_FALSE(pilot->sees("Okay"));
}

TEST_F(Refusal, letsARewardBeClaimedAgain) {
    // Changed in the game alone; the server still knows better and refuses the claim.
    get<UserInfo>().achievements.begin()->second.state = AchievementStateType::UNCLAIMED;  // which is not so
    pilot->tap("achievements");
    pilot->play(1);
    tapTwice(pilot->find("Claim"));
    EXPECT_EQ(asked[&wire::ClaimAchievementMessage::messageClass], 1);
    pilot->waitFor([&] { return canBeTapped("Claim"); });
}

TEST_F(Refusal, letsABuildingBeImprovedLater) {
    firstOf(BuildingTypeInfo::CITY_CENTER)->level = 2;  // which is not so
    const int mine = firstOf(BuildingTypeInfo::RESOURCE_PRODUCER)->instanceId;
    showWindow<BuildingInfoWindowParams>(get<EventBus>(), mine, true, false);
    pilot->play(1);
    const auto* window = dynamic_cast<const BuildingInfoWindow*>(velum::theVelum().stage().find(
        [](auto& part) { return dynamic_cast<BuildingInfoWindow*>(&part) != nullptr; }));
    // The reference is still used after the refusal, which works because the window stays open.
    const MPButton& button = *window->upgradeButton();
    tapTwice(button);
    EXPECT_EQ(asked[&wire::UpgradeBuildingMessage::messageClass], 1);
    pilot->waitFor([&] { return button.isEnabled(); });
}

// The server alone knows whether the gems suffice that somebody has agreed to.
TEST_F(Refusal, comesForATowerThatCannotBePaid) {
    get<UserInfo>().gemAmount = 0;
    get<EventBus>().dispatch(ChangeTowerClassEvent::CHANGE_TOWER_CLASS,
                             {.instanceId = firstOf(BuildingTypeInfo::TOWER)->instanceId,
                              .towerClassId = 2,
                              .payment = {.topOffResources = true}});
    // Sending the request is all that is checked here; the answer is not awaited.
    EXPECT_EQ(asked[&wire::ChangeTowerClassMessage::messageClass], 1);
}

TEST_F(Refusal, putsASlotBack) {
    HeroManager& heroes = get<HeroManager>();
    // A copy, since the change below alters the hero's own slots.
    const std::vector<wire::HeroSlot> before = heroes.slotsOfActiveHero();
    constexpr int unknownTroop = 106;
    heroes.changeSlot(1, wire::HeroSlotType::TROOP, unknownTroop);
    EXPECT_EQ(heroes.slotsOfActiveHero()[1].id, unknownTroop) << "the player need not wait to see it";
    bool isTold = false;
    // Listens only after the change was made, so that news of the change itself cannot pass for
    // the server's answer.
    const Connection news =
        get<EventBus>().listen(ModelUpdateEvent::ACTIVE_HERO_INFO_UPDATED, [&] { isTold = true; });
    pilot->waitFor([&] { return isTold; });
    EXPECT_EQ(heroes.slotsOfActiveHero(), before);
}

TEST_F(HomeCity, tellsWhatABuildingIsFor) {
    pilot->waitFor([&] { return seesCity(); });
    pilot->play(3);
    pilot->tap("store");
    pilot->play(1);
    pilot->tap("InfoButton");
    pilot->play(1);
    pilot->save("card-turned");
    // The search ends at the first card whose info side is showing and gives null if there is
    // none.
    EXPECT_TRUE(velum::theVelum().stage().find([](auto& part) {
        const auto* card = dynamic_cast<const BuildingMenuRenderer*>(&part);
        return card && card->dataAs<BuildMenuEntry>()->infoVisible;
    })) << "the card itself does not take the button's tap as well, and turn back";
}
