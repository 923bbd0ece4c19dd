/*
 * Checks how entities look up, replace and destroy their components, and how the updater runs
 * behaviours while they change the list under it. Components are found by key, so a subclass that
 * inherits a key competes for the same slot. Worker writes its name to a shared string at each
 * update, and the tests compare that string with the expected order. Entities are filled first,
 * then init() is called, and after that passes run.
 */
#include "moraki/Entity.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <string>

#include "Scene.h"

namespace {

struct Data : Attribute {
    static constexpr ComponentKey<Data> key{"Data"};
    explicit Data(int n = 0) : number(n) {}
    int number;
};
struct OtherData : Data {  // keeps the key
    using Data::Data;
};

struct Curious : Attribute {
    static constexpr ComponentKey<Curious> key{"Curious"};
    // The lookup waits for init(), when the neighbours are all there; done in a constructor, it
    // would depend on the order of adding.
    void bind() override { data = owner()->get<Data>(); }
    Data* data = nullptr;
};

// Writes its name down at each update, and then does what it was told to.
struct Worker : Behavior {
    Worker(const char* n, std::string& where, std::function<void()> also = {},
           Priority p = PRIORITY_GAME_BEHAVIOR)
        : Behavior(p, n), log(where), work(std::move(also)) {}
    void update() override {
        // The name is logged before the work, so a worker that throws or disables itself still
        // shows up in that pass.
        log += typeId();
        if (work) work();
    }
    std::string& log;
    std::function<void()> work;
};

}  // namespace

TEST(Entity, aComponentFindsNeighboursThatWereAddedLater) {
    Scene scene;
    auto entity = scene.root->create<Entity>();
    auto& curious = entity->add<Curious>();
    auto& data = entity->add<Data>();
    entity->init();
    EXPECT_EQ(curious.data, &data);
}

TEST(Entity, aComponentOfTheSameKeyTakesThePlaceOfTheOlderOne) {
    Scene scene;
    auto entity = scene.root->create<Entity>();
    // The hold keeps the replaced component alive. Without it, the checks on first below could
    // read an object that is gone.
    const auto first = hold(&entity->add<Data>(1));
    auto& second = entity->add<OtherData>(2);
    EXPECT_TRUE(first->isDestroyed());
    EXPECT_EQ(first->owner(), nullptr);
    EXPECT_EQ(first->number, 1) << "it can still be read";
    EXPECT_EQ(entity->get<Data>(), &second);

    entity->remove(*first);
    EXPECT_EQ(entity->get<Data>(), &second) << "the one that was replaced takes nothing with it";
    entity->add<Data>(3);
    EXPECT_EQ(entity->get<OtherData>(), nullptr) << "there is one of that key, but of another kind";
}

TEST(Entity, takesItsWholeTreeWithIt) {
    Scene scene;
    std::string log;
    auto top = scene.root->create<Entity>();
    auto child = top->create<Entity>();
    auto grandchild = child->create<Entity>();
    grandchild->add<Worker>("g", log);
    top->add<Worker>("t", log);
    // The top worker was added last but runs first: at equal priority the order follows init(),
    // which goes from the parent down.
    top->init();
    scene.run();
    EXPECT_EQ(log, "tg");
    top->destroy();
    scene.run();
    EXPECT_EQ(log, "tg");
    EXPECT_TRUE(grandchild->isDestroyed());
    EXPECT_EQ(grandchild->root(), nullptr);
}

TEST(BehaviorUpdater, goesOnWhoeverComesGoesOrFails) {
    struct Case {
        const char* what;
        std::function<void(Entity&, std::string&)> whatBDoes;
        const char* firstPass;
        const char* secondPass;
    };
    const auto find = [](Entity& e, const char* name) { return e.find(name); };
    // The b worker acts in both passes, which is why the adding cases ask has() first. A newcomer
    // behind the current place still runs in this pass (abcdn); one that belongs before it waits
    // for the next (nabcd). Moving a to the end does not run it twice, since it has had its turn.
    const Case cases[] = {
        {"nothing", [](Entity&, std::string&) {}, "abcd", "abcd"},
        {"switches itself off", [=](Entity& e, std::string&) { find(e, "b")->disable(); }, "abcd", "acd"},
        {"switches the next one off", [=](Entity& e, std::string&) { find(e, "c")->disable(); }, "abd",
         "abd"},
        {"moves the first one to the end",
         [=](Entity& e, std::string&) {
             find(e, "a")->disable();
             find(e, "a")->enable();
         },
         "abcd", "bcda"},
        {"adds one",
         [](Entity& e, std::string& log) {
             if (!e.has("n")) e.install<Worker>("n", log);
         },
         "abcdn", "abcdn"},
        {"adds one that comes before the clock",
         [](Entity& e, std::string& log) {
             if (!e.has("n")) e.install<Worker>("n", log, nullptr, PRIORITY_SYSTEM_INTERRUPT);
         },
         "abcd", "nabcd"},
        {"fails", [](Entity&, std::string&) { throw std::runtime_error("ouch"); }, "abcd", "abcd"},
        {"destroys everything", [](Entity& e, std::string&) { e.destroy(); }, "ab", ""},
    };
    for (const Case& c : cases) {
        Scene scene;
        std::string log;
        auto entity = scene.root->create<Entity>();
        Entity& e = *entity;
        for (const char* name : {"a", "b", "c", "d"})
            e.add<Worker>(name, log,
                          *name == 'b' ? std::function<void()>([&] { c.whatBDoes(e, log); }) : nullptr);
        e.init();
        scene.run();
        EXPECT_EQ(log, c.firstPass) << c.what;
        log.clear();
        scene.run();
        EXPECT_EQ(log, c.secondPass) << c.what;
    }
}

TEST(BehaviorUpdater, reportsEachErrorWithTheBehavioursName) {
    struct Watched : GameRoot {
        void onError(std::exception_ptr, const std::string& text) override { errors.push_back(text); }
        std::vector<std::string> errors;
    };
    DrivenClock clock;
    useClock(&clock);
    auto root = std::make_shared<Watched>();
    std::string log;
    // An int carries no message, so the report holds the behaviour's name alone. Two updates give
    // two reports: a failure does not remove the behaviour.
    root->add<Worker>("Bad", log, [] { throw 7; });
    root->init();
    root->update();
    root->update();
    EXPECT_EQ(root->errors, (std::vector<std::string>{"Current behaviorBad", "Current behaviorBad"}));
    root->destroy();
    useClock(nullptr);
}

TEST(BehaviorUpdater, aClockThatLagsGetsMorePassesOfWhichTheLastDraws) {
    struct Lagging : FpsSync {
        using FpsSync::FpsSync;
        // False asks for another pass without drawing. With every fourth step true, one root
        // update makes four passes.
        bool update() override { return FpsSync::update() && ++steps % 4 == 0; }
        int steps = 0;
    };
    Scene scene;
    std::string log;
    auto entity = scene.root->create<Entity>();
    // Added in reverse, so that the order in the log can come from the priorities alone. 0 and 1
    // run in all four passes, 2 and 3 in the last.
    entity->add<Worker>("3", log, nullptr, PRIORITY_RENDER);
    entity->add<Worker>("2", log, nullptr, PRIORITY_FRAME_SETUP);
    entity->add<Worker>("1", log);
    entity->add<Worker>("0", log, nullptr, PRIORITY_SYSTEM_INTERRUPT);
    entity->init();
    scene.root->useSync(std::make_shared<Lagging>(60, *scene.root));
    scene.root->update();
    EXPECT_EQ(log, "0101010123");
}
