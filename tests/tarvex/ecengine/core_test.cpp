/*
 * Checks the life of entities, components and processes in the core by comparing short transcripts
 * of what a process was told. A scribe process appends one character per notification, so a whole
 * order of calls can be checked as one string such as "S+?-x". Most tests start from a small world
 * with a core and one scribe, give an entity a component and let the scribe handle it. From there
 * they end the handling, run frames or misuse the interface, and look at the transcript, the
 * counts or the error text.
 */
#include "tarvex/ecengine/core.h"

#include <doctest/doctest.h>

#include <functional>
#include <string>

#include "platform/core/errors.h"
#include "support/folder.h"

using namespace tarvex;

namespace {

class Weight : public Object {
public:
    int updates = 0;
};
class Lead final : public Weight {};
class Name final : public Object {};

// Writes down what it is told.
class Scribe : public ComponentProcess<Weight> {
public:
    std::string told;
    std::function<void(Entity*)> onPreRemove;

protected:
    void start() override { told += "S"; }
    void reset() override { told += "R"; }
    void end() override { told += "E"; }
    void onHandlingStarted(Weight*, Entity*) override { told += "+"; }
    void onHandlingOver(Entity* entity, Weight* weight) override {
        // The component must still be in its entity when the process hears that handling is over,
        // so that the process can clean up with both at hand.
        CHECK(entity->has(weight));
        told += "-";
    }
    void updateComponent(Entity*, Weight* weight) override { ++weight->updates; }
    void preRemoveEntityNotification(Entity* entity, Weight*) override {
        told += "?";
        // Lets a test step in while the entity is asking whether it may be destroyed.
        if (onPreRemove) onPreRemove(entity);
    }
    void removeEntityNotification(Entity*, Weight*) override { told += "x"; }
};
// A core takes one process per class, so a second scribe beside the first needs a class of its
// own.
class SecondScribe final : public Scribe {};

struct World {
    Ref<EntityComponentCore> core = make<EntityComponentCore>();
    // Declared after core because members are initialised in order of declaration and this one is
    // created by the core.
    Scribe* scribe = core->addProcess<Scribe>();

    Entity* weighed() {
        Entity* entity = core->spawn();
        entity->handle(scribe, entity->add<Weight>());
        return entity;
    }
};

// Returns the text of a ThrowError, or an empty string if nothing was thrown. Exceptions of other
// types pass through and fail the test.
std::string errorOf(const std::function<void()>& operation) {
    try {
        operation();
    } catch (const platform::ThrowError& error) {
        return error.what();
    }
    return {};
}

}  // namespace

TEST_CASE("however the handling of a component ends, its process is told once") {
    struct Case {
        const char* how;
        std::function<void(World&, Entity*)> end;
        const char* told;
    };
    // The transcripts show who is asked: destroy() first asks the processes ("?") and ends with
    // "x", while removal by the core or a reset skips the question. Once the component is out of
    // the entity, or no longer handled, the process hears neither.
    const Case cases[] = {
        {"removed", [](World&, Entity* entity) { entity->remove<Weight>(); }, "S+-"},
        {"no longer handled",
         [](World& world, Entity* entity) { world.scribe->stopHandling(entity->get<Weight>()); }, "S+-"},
        {"destroyed", [](World&, Entity* entity) { entity->destroy(); }, "S+?-x"},
        {"removed, then destroyed",
         [](World&, Entity* entity) { entity->remove<Weight>(), entity->destroy(); }, "S+-"},
        {"ordered by the core", [](World& world, Entity* entity) { world.core->removeEntity(entity); },
         "S+-x"},
        {"reset", [](World& world, Entity*) { world.core->reset(); }, "S+-xR"},
        {"moved to another entity",
         [](World& world, Entity* entity) { world.core->spawn()->add(Ref<Weight>(entity->get<Weight>())); },
         "S+-"},
    };
    for (const Case& one : cases) {
        CAPTURE(std::string(one.how));
        World world;
        Entity* entity = world.weighed();
        one.end(world, entity);
        CHECK(world.scribe->told == one.told);
        CHECK(world.scribe->numComponents() == 0);
    }
}

TEST_CASE("a process may refuse a destruction; the others are still asked") {
    World world;
    auto* second = world.core->addProcess<SecondScribe>();
    Entity* entity = world.weighed();
    second->handle(entity->get<Weight>());
    world.scribe->onPreRemove = [](Entity* asked) { asked->breakDestroy(); };
    // The refusal holds after both processes were asked: neither transcript goes on to "-", so the
    // component is still being handled.
    entity->destroy();
    CHECK(entity->living());
    CHECK(second->told == "S+?");
    CHECK(world.scribe->told == "S+?");
    // Without the refusal the same call goes through, so an earlier refusal leaves no lasting mark
    // on the entity.
    world.scribe->onPreRemove = nullptr;
    entity->destroy();
    CHECK_FALSE(entity->living());
}

TEST_CASE("the error of a process keeps no entity alive, and no other process from hearing of its end") {
    // Throws from each notification that the end of an entity can bring, to show that the clean-up
    // goes on past it.
    class Clumsy final : public ComponentProcess<Weight> {
        void onHandlingOver(Entity*, Weight*) override { throw platform::ThrowError("oh"); }
        void preRemoveEntityNotification(Entity*, Weight*) override { throw platform::ThrowError("oh"); }
        void removeEntityNotification(Entity*, Weight*) override { throw platform::ThrowError("oh"); }
    };
    test::QuietLog log;
    World world;
    Entity* entity = world.core->spawn();
    world.core->addProcess<Clumsy>()->handle(entity->add<Weight>());
    world.scribe->handle(entity->get<Weight>());
    SUBCASE("destroyed") { entity->destroy(); }
    SUBCASE("reset") { world.core->reset(); }
    CHECK(world.core->entitiesCount() == 0);
    CHECK(world.scribe->numComponents() == 0);
    // Only the common part is compared, since destroy() adds "?" before it and reset() adds "R"
    // after it.
    CHECK(world.scribe->told == doctest::Contains("-x"));
}

TEST_CASE("an entity is used again under its id, as another life") {
    World world;
    Entity* entity = world.weighed();
    const Weak<Entity> known(entity);
    const int id = entity->id();
    entity->destroy();
    CHECK_FALSE(known);
    Entity* next = world.core->spawn();
    // The memory and the id are the same, yet the weak reference taken in the first life stays
    // empty: it is bound to a life, not to an address.
    CHECK(next == entity);
    CHECK(next->id() == id);
    CHECK_FALSE(next->has<Weight>());
    CHECK_FALSE(known);
}

TEST_CASE("cores may share a pool of entities, and of nothing else") {
    ManagerSettings settings;
    // The class a pool was made for is checked when the pool is set, so a wrong one fails here and
    // not at the first spawn.
    CHECK(errorOf([&] { settings.setEntitiesPool(std::make_shared<Pool>(&classOf<Name>())); }) ==
          "Пул должен быть определен для объектов типа Entity.");
    settings.setEntitiesPool(std::make_shared<Pool>(&classOf<Entity>()));
    const auto first = make<EntityComponentCore>(&settings), second = make<EntityComponentCore>(&settings);
    Entity* entity = first->spawn();
    entity->destroy();
    // The entity given back by the first core is handed out by the second, which shows that both
    // draw from one pool.
    CHECK(second->spawn() == entity);
}

TEST_CASE("an entity is updated from the frame after its birth on") {
    World world;
    class Midwife final : public Process {
    public:
        World* world = nullptr;
        Entity* child = nullptr;
        void updateBefore() override {
            // The guard limits the birth to the first frame; a child per frame would make the
            // counts below meaningless.
            if (!child) child = world->weighed();
        }
    };
    // Lower priorities run earlier, so at -1 the child is born and handled before the scribe's
    // turn in the same frame. Its count must still be 0 after that frame.
    auto* midwife = world.core->addProcess<Midwife>(-1);
    midwife->world = &world;
    world.core->update();
    CHECK(midwife->child->get<Weight>()->updates == 0);
    world.core->update();
    CHECK(midwife->child->get<Weight>()->updates == 1);
    world.scribe->pause();
    world.core->update();
    // A paused process gets no component updates, so the count stays at 1 through the third frame.
    CHECK(midwife->child->get<Weight>()->updates == 1);
}

TEST_CASE("components are kept by their exact class") {
    World world;
    Entity* entity = world.weighed();
    entity->add<Lead>();
    CHECK(entity->get<Weight>() != entity->get<Lead>());
    // A lookup by exact class tells the two apart, while this one also accepts a derived class and
    // here finds the Lead.
    CHECK(entity->getWithImplements<Weight>() == entity->get<Lead>());
    world.scribe->handle(entity->get<Lead>());
    world.scribe->handle(entity->get<Lead>());
    // One "+" is from weighed() and one from the Lead; handling the same component a second time
    // adds nothing.
    CHECK(world.scribe->told == "S++");
}

TEST_CASE("errors of use are named and change nothing") {
    World world;
    Entity* entity = world.weighed();
    CHECK(errorOf([&] { entity->add<Weight>(); }) == "Компонент \"Weight\" в сущности уже есть.");
    CHECK(errorOf([&] { world.core->addProcess<Scribe>(); }) ==
          "Процесс с назавнием \"Scribe\" уже запущен в этмо ядре.");
    CHECK(errorOf([&] { world.scribe->handle(make<Name>().get()); }) ==
          "Компонент \"[class Name]\" должен быть добавлен в сущность.");
    entity->destroy();
    CHECK(errorOf([&] { entity->add<Name>(); }) == "Сущность была удалена из системы");
    // Keeps the process object alive beyond destroy(), so that its transcript can be read and
    // pause() can be called on it.
    const Ref<Scribe> scribe(world.scribe);
    scribe->destroy();
    // The "S+?-x" stems from the entity destroyed above; ending the process itself adds only "E".
    CHECK(scribe->told == "S+?-xE");
    CHECK(errorOf([&] { scribe->pause(); }) ==
          "Процесс [object Scribe] уничтожен. Запрещена работа с уничтожеными процессами!");
}

TEST_CASE("processes come and go during a frame") {
    class Log : public Process {
    public:
        // A local class may not have static data members, so the shared text lives in a static
        // function instead.
        static std::string& text() {
            static std::string all;
            return all;
        }
    };
    class Last final : public Log {
        void updateBefore() override { text() += "last "; }
    };
    class New final : public Log {
        void updateBefore() override { text() += "new "; }
    };
    class Doomed final : public Log {
        void updateBefore() override { text() += "doomed "; }
    };
    class First final : public Log {
        void updateBefore() override {
            text() += "first ";
            core()->removeProcess<Doomed>();
            // Added at -5 while the frame is running, New must wait for the next frame, where it
            // then runs ahead of First.
            if (!core()->hasProcess<New>()) core()->addProcess<New>(-5);
        }
    };
    World world;
    world.core->addProcess<Last>(1);
    world.core->addProcess<First>();
    world.core->addProcess<Doomed>();
    // The text is static and keeps its content between runs of this test, so it is emptied first.
    Log::text().clear();
    world.core->update();
    // Doomed stood behind First in the order but was removed before its turn, so it does not run
    // even in this frame.
    CHECK(Log::text() == "first last ");
    world.core->update();
    CHECK(Log::text() == "first last new first last ");
}
