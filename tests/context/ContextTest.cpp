/*
 * Tries out the context, which makes services when they are needed, and the bus, the commands and
 * the mediators that work with it. The crates in a Warehouse tell whether commands ran, and the
 * counter in a Sign does the same for mediators. Both are driven by the event delivered, whose
 * payload a listener may take or ignore. Each test makes a Context or a bus of its own, so nothing
 * carries over.
 */
#include "context/Context.h"

#include <gtest/gtest.h>

#include "context/Command.h"
#include "context/Mediator.h"

namespace {

struct Delivery {
    int crates = 0;
};
inline constexpr EventType<Delivery> delivered{"delivered"};

class Harbour;

class Warehouse : public Service {
public:
    using Service::Service;
    void store(int crates) { stored += crates; }
    int stored = 0;

    // Warehouse and Harbour need each other. That works because a need is not resolved while its
    // owner is made: the harbour starts only when somebody reaches through this member.
    Needs<Harbour> harbour{this};
};

class Harbour : public Service {
public:
    using Service::Service;
    void start() override { warehouse->store(1); }

    Needs<Warehouse> warehouse{this};
};

class StoreCommand : public PCommand {
public:
    using PCommand::PCommand;
    void execute(const Delivery& delivery) { warehouse->store(delivery.crates); }

    Needs<Warehouse> warehouse{this};
};

struct Sign : View {
    int shown = 0;
    Signal<> tapped;
};
struct NeonSign : Sign {};

// The step tells in the view's counter which mediator was at work: 1 for the one mapped below, 100
// for the neon one.
template <int step>
struct SignMediator : Mediator<Sign> {
    using Mediator::Mediator;
    void start() override {
        listen(delivered, [this] { view.shown += step; });
        listen(view.tapped, [this] { mediators->viewLeaves(view); });
    }
    Needs<MediatorMap> mediators{this};
};
struct NeonSignMediator : Mediator<NeonSign> {
    using Mediator::Mediator;
    void start() override {
        listen(delivered, [this] { view.shown += 100; });
    }
};

}  // namespace

TEST(Context, letsServicesNeedOneAnother) {
    Context context;
    EXPECT_EQ(context.get<Warehouse>().stored, 0);
    // Reaching the harbour starts it, which stores 1. The way back leads to the same warehouse,
    // which stores 1 more and so holds 2.
    context.get<Warehouse>().harbour->warehouse->store(1);
    EXPECT_EQ(context.get<Warehouse>().stored, 2) << "the harbour stored one when it started";
}

TEST(CommandMap, runsOneCommandForEachEventUntilUnmapped) {
    Context context;
    EventBus& bus = context.get<EventBus>();
    CommandMap& commands = context.get<CommandMap>();
    commands.map<StoreCommand>(delivered);
    bus.dispatch(delivered, {.crates = 3});
    // A prepared event keeps its payload and can go out repeatedly: 3 + 4 + 4 = 11. The dispatch
    // after unmapAll adds nothing.
    const PreparedEvent again(delivered, {.crates = 4});
    bus.dispatch(again);
    bus.dispatch(again);
    commands.unmapAll();
    bus.dispatch(again);
    EXPECT_EQ(context.get<Warehouse>().stored, 11);
}

TEST(MediatorMap, givesEachViewTheMediatorOfItsOwnClass) {
    Context context;
    EventBus& bus = context.get<EventBus>();
    MediatorMap& mediators = context.get<MediatorMap>();
    mediators.map<SignMediator<1>>();
    mediators.map<NeonSignMediator>();
    Sign sign;
    NeonSign neon;
    mediators.viewCame(sign);
    mediators.viewCame(neon);
    bus.dispatch(delivered);
    EXPECT_EQ(sign.shown, 1);
    // A NeonSign is a Sign as well. With the mediator of its base it would show 1, with both 101.
    EXPECT_EQ(neon.shown, 100);

    sign.tapped();  // Its mediator ends inside its own handler.
    bus.dispatch(delivered);
    EXPECT_EQ(sign.shown, 1);
    EXPECT_EQ(mediators.mediatorCount(), 1u);
    mediators.sweep();
}

TEST(EventBus, showsADispatchTheListenersOfItsStart) {
    EventBus bus;
    // Each listener writes its letter. In the first round a cuts off b before its turn and adds d,
    // which has to wait: "ac". In the second c is gone after its one call, and the d of the first
    // round follows a: "acad".
    std::string calls;
    Connection b;
    bus.listen(delivered, [&] {
        calls += 'a';
        b.disconnect();
        bus.listen(delivered, [&] { calls += 'd'; });
    });
    b = bus.listen(delivered, [&] { calls += 'b'; });
    bus.listenOnce(delivered, [&] { calls += 'c'; });
    bus.dispatch(delivered);
    EXPECT_EQ(calls, "ac");
    bus.dispatch(delivered);
    EXPECT_EQ(calls, "acad");

    auto held = std::make_shared<int>();
    // The lambda holds a second reference. After the disconnect and one more dispatch only held
    // itself may be left.
    bus.listen(delivered, [held] {}).disconnect();
    bus.dispatch(delivered);
    EXPECT_EQ(held.use_count(), 1) << "who has left holds nothing";
}

TEST(EventBus, tellsEventsOfOneTextApartByTheirPayload) {
    Context context;
    EventBus& bus = context.get<EventBus>();
    // The same text as the event above with another payload type. Were the text alone the key, a
    // dispatch of one would also reach the listener of the other.
    constexpr EventType<std::string> letter{"delivered"};
    int crates = 0;
    std::string text;
    bus.listen(delivered, [&](const Delivery& delivery) { crates += delivery.crates; });
    bus.listen(letter, [&](const std::string& words) { text += words; });
    bus.dispatch(delivered, {3});
    bus.dispatch(letter, "Hello");
    EXPECT_EQ(crates, 3);
    EXPECT_EQ(text, "Hello");
}
