/*
 * Checks the parts of the game one by one: reading levels, the grid, the palette, the cannon,
 * cages, physics and the event bus. The cases about the running game build a small Field from a
 * text picture, reach into its engine or components, and step it with field.run, because much of
 * the state is brought up to date only by a frame. The level cases work on parsed JSON alone, and
 * the bus cases on an EventBus of their own. Error texts are compared through errorOf, so their
 * wording, misspellings included, is part of what is checked.
 */
#include <doctest/doctest.h>

#include "support/field.h"
#include "support/folder.h"

using namespace tarvex;

namespace {

// Returns the text of a ThrowError, or an empty string when the operation goes through. An
// exception of another type is not caught and fails the case.
std::string errorOf(const std::function<void()>& operation) {
    try {
        operation();
    } catch (const platform::ThrowError& error) {
        return error.what();
    }
    return {};
}

}  // namespace

TEST_CASE("a level object that breaks the format is refused with its reason") {
    const std::string start = "Ошибка в структуре файла конфигурации дизайна уровня игры \"Tesk\". ";
    // Builds the message for a wrong type: the field's name, the type found, then the type wanted.
    const auto type = [&](const std::string& name, const std::string& wrong, const std::string& right) {
        return start + "Тип переменной \"" + name + "\" - " + wrong + ", должен быть  - " + right + ".";
    };
    const std::string ball = R"({"x":0,"y":0,"type":1,"color":0})";
    // The fields that follow graph in a valid level. Cases that spoil the graph add them, so that
    // nothing else can be the reason for the refusal.
    const std::string good = R"("gaps":"12","mode":"classic","queue":30,"starlevel":[0,100,200])";
    struct Case {
        std::string json;
        std::string error;
    };
    // The checks go field by field: once gaps passes, the missing mode is reported, and so on to
    // starlevel. An integer 1 passes for gaps while 1.5 does not. Empty or too short values are
    // reported as type errors too, even where both names agree, as with the empty level or a
    // starlevel of two numbers. The last case has no error.
    const Case cases[] = {
        {"{}", start + "Отсудствует переменная \"level\"."},
        {R"({"level":{}})", type("level", "Object", "Object")},
        {R"({"level":{"graph":[],)" + good + "}}", type("graph", "Array", "Object")},
        {R"({"level":{"graph":[)" + ball + R"(],"gaps":1.5}})", type("gaps", "Number", "String")},
        {R"({"level":{"graph":[)" + ball + R"(],"gaps":1}})", start + "Отсудствует переменная \"mode\"."},
        {R"({"level":{"graph":[)" + ball + R"(],"gaps":1,"mode":3}})", type("mode", "int", "String")},
        {R"({"level":{"graph":[)" + ball + R"(],"gaps":1,"mode":"hit","queue":1,"starlevel":[null,1,2]}})",
         type("starlevel", "Array", "Object")},
        {R"({"level":{"graph":[)" + ball + R"(],"gaps":1,"mode":"hit","queue":1,"starlevel":[1,2]}})",
         type("starlevel", "Array", "Array")},
        {R"({"level":{"graph":[)" + ball + R"(,null],)" + good + "}}", type("graph", "null", "Object")},
        {R"({"level":{"graph":{"a":)" + ball + "}," + good + "}}", type("graph", "Object", "Array")},
        {R"({"level":{"graph":[{"modifiers":"5"}],)" + good + "}}", type("modifiers", "String", "Array")},
        {R"({"level":{"graph":[)" + ball + "]," + good + "}}", ""},
    };
    for (const Case& one : cases) {
        CAPTURE(one.json);
        CHECK(errorOf([&] { make<HexLevelDefinition>("test", platform::parseJson(one.json)); }) == one.error);
    }
}

TEST_CASE("a level is read with its defaults") {
    // The values come in loose types on purpose: the text "12" becomes the number 12, the number
    // 30 the text "30", 1.9 is cut to 1, and an empty graphPivot gives the cell 0, 0. The second
    // ball has nothing but its x and is still accepted.
    const auto level = make<HexLevelDefinition>(
        "test", platform::parseJson(
                    R"({"version":3,"level":{"gaps":"12","mode":"wheel","queue":30,"starlevel":[0,100,200],
            "graphPivot":{},"graph":[{"x":1.9,"y":-1,"type":"6","modifiers":["4",5]},{"x":1}]}})"));
    CHECK(level->level().gaps == 12);
    CHECK(level->level().queue == "30");
    CHECK(level->level().graphPivot == GridCell{0, 0});
    CHECK(level->level().graph[0].x == 1);
    CHECK(level->getConfig().checkTypeExistence({6}));
    // One match is enough: 7 is nowhere in the level, but 5 is, written there as a number. An
    // empty list, as in the next line, matches nothing.
    CHECK(level->getConfig().checkModifierExistence({"7", "5"}));
    CHECK_FALSE(level->getConfig().checkColorExistence({}));
    level->setBubbleRadius(20);
    level->setBubblesGap(2);
    // Radius and gap are added first: (20 + 2) * √3 ≈ 38.1.
    CHECK(level->lineDistance() == doctest::Approx(22 * std::sqrt(3)));
}

TEST_CASE("cells and neighbours") {
    Field field({"0 1 2 3 4 0 1 2 3 4 0\n 0 1 2 3 4 0 1 2 3 4\n0 1 2 3 4 0 1 2 3 4 0"});
    const GridComponent* grid = field.grid;
    CHECK(grid->neighborPositionOf(0, 0, Neighbors::TOP_LEFT) == GridCell{-1, -1});
    CHECK(grid->neighborPositionOf(-1, 3, Neighbors::BOTTOM_RIGHT) == GridCell{0, 4});
    CHECK(grid->isValidPosition(0, Field::cells - 1));
    CHECK_FALSE(grid->isValidPosition(1, Field::cells - 1));
    CHECK_FALSE(grid->isValidPosition(-1, 0));
    // The six directions are numbered 0 to 5, which makes 6 the first bad index.
    CHECK(errorOf([&] { grid->neighborPositionOf(0, 0, 6); }) == doctest::Contains("индекс 6."));
    grid->forEachItem([grid](GridItemComponent* item) {
        for (int i = 0; i < 6; ++i) {
            GridItemComponent* neighbor = item->getNeighbor(i);
            // The links kept by the items must agree with a lookup in the grid, and each link must
            // lead back through the opposite direction.
            CHECK(neighbor == grid->neighborOf(item->line(), item->order(), i));
            if (!neighbor) continue;
            CHECK(neighbor->getNeighbor(Neighbors::opposite(i)) == item);
            CHECK(item->isNeighbor(neighbor->line(), neighbor->order()));
        }
        if (item->line() < 0) return;
        const Point at = item->owner()->get<TransformComponent>()->getPoint();
        CHECK(grid->cellUnder(at.x, at.y) == GridCell{item->line(), item->order()});
    });
    CHECK(grid->getRandomItem(Rect{0, 5, 11, 5}) == nullptr);
    CHECK(grid->getRandomFreeCeil(Rect{0, 0, 11, 2}) == std::nullopt);
    const auto free = grid->getRandomFreeCeil(Rect{0, 0, 10, 4});
    REQUIRE(free);
    CHECK(free->line == 3);
}

TEST_CASE("a kicked bubble swings back into its cell") {
    Field field({"0 1 2"});
    GridItemComponent* item = field.grid->getItem(0, 1);
    const auto* transform = item->owner()->get<TransformComponent>();
    item->impulse(10, 0);
    // In each frame the speed loses a tenth of the displacement and then a tenth of itself: 10 *
    // 0.9 = 9, then (9 - 0.9) * 0.9 = 7.29, which brings the displacement to 9 + 7.29 = 16.29.
    const double displacements[] = {9, 16.29, 21.3849, 24.04577};
    // The scale is one frame behind: it is 1 - 9 / 100 = 0.91 in the second frame, when the
    // displacement is already 16.29.
    const double scales[] = {1, 0.91, 0.8371, 0.786151};
    for (int i = 0; i < 4; ++i) {
        field.run(1);
        CHECK(item->springX() == doctest::Approx(displacements[i]).epsilon(0.0001));
        CHECK(transform->scaleX() == doctest::Approx(scales[i]).epsilon(0.0001));
    }
    field.run(200);
    CHECK(transform->x() == doctest::Approx(item->coordinateX).epsilon(0.001));
}

TEST_CASE("a palette keeps its indices when a colour leaves it") {
    Field field({"0 1 2", "classic", 5, 3});
    BubblesColorsProcess* colors = field.engine->colors();
    const std::string gone = colors->getColorName(1), kept = colors->getColorName(2);
    colors->removeColorFromMixed(gone);
    // The colour leaves a hole instead of moving the later ones down, so indices held elsewhere
    // keep their meaning.
    CHECK(colors->getColorName(1).empty());
    CHECK(colors->getColorName(2) == kept);
    CHECK(colors->count() == 2);
    for (int i = 0; i < 50; ++i) CHECK(colors->getRandomColor() != gone);
    colors->addColorToMixed(gone);
    // A colour that comes back is appended at 3 and does not fill its old place 1.
    CHECK(colors->getColorIndex(gone) == 3);
    // An unknown name gives -1, and -1 gives the name "undefined" back, whereas the hole above
    // gives an empty name.
    CHECK(colors->getColorIndex("undefined") == -1);
    CHECK(colors->getColorName(-1) == "undefined");
}

TEST_CASE("the colours of the field are counted every frame") {
    Field field({R"(
        0 0 0
         0 1 .
        0 0 .
    )"});
    const auto name = [&](int index) { return field.engine->colors()->getColorName(index); };
    // 3 + 1 + 2 over the three lines. These totals hold before any frame is run here.
    CHECK(field.grid->getColorCount(name(0)) == 6);
    CHECK(field.grid->getColorCount(name(2)) == 0);
    field.grid->getItem(2, 0)->blockMatch("web");
    // The visible count is read after a frame, which takes the blocked ball into account.
    field.run(1);
    CHECK(field.grid->getVisibleColorCount(name(0)) == 4);
}

TEST_CASE("the queue of a cannon") {
    Field field({"0 1 2", "classic", 3});
    auto* cannon = field.cannon->get<CannonComponent>();
    REQUIRE(cannon->queueLength() == 3);
    Entity *first = cannon->target(), *second = cannon->next(), *third = cannon->nextNext();
    // Swaps the first two: first, second, third becomes second, first, third.
    cannon->switchBubbles();
    CHECK(cannon->target() == second);
    // Moves the front ball to the end: second, first, third becomes first, third, second.
    cannon->switchThirdBubbles();
    CHECK(cannon->target() == first);
    CHECK(cannon->nextNext() == second);
    // Reading at -1 gives null, but removing at -1 below takes the last ball.
    CHECK(cannon->getBubbleAt(-1) == nullptr);
    CHECK(errorOf([&] { cannon->removeBubbleAt(3); }) ==
          "Выход за пределы стека при попытке удалить бабл из пушки. Индекс 3 длинна стека 3");
    CHECK(cannon->removeBubbleAt(-1) == second);
    CHECK(cannon->ammo == 2);
    // The ball goes to the front, not to the end, and counts as ammo again.
    cannon->addBullet(second);
    CHECK(cannon->target() == second);
    CHECK(cannon->ammo == 3);
    cannon->ammo = 6;
    // The frame fills the queue up to the ammo by adding at the end, so the third ball stays where
    // it was.
    field.run(1);
    CHECK(cannon->queueLength() == 6);
    CHECK(cannon->nextNext() == third);
    // What is asked of an empty cannon waits for the next ball, unless the game is paused.
    for (const bool pause : {false, true}) {
        while (cannon->queueLength() > 0) cannon->removeBubbleAt(0)->destroy();
        // Fire is asked for while nothing is loaded. When two balls arrive, the waiting shot takes
        // one at once and leaves 1; after a pause the wish is forgotten and both remain.
        cannon->fire = true;
        field.run(1);
        if (pause) field.engine->getProcess<CannonsProcess>()->pause();
        if (pause) field.engine->getProcess<CannonsProcess>()->resume();
        cannon->ammo = 2;
        field.run(1);
        CHECK(cannon->queueLength() == (pause ? 2 : 1));
    }
}

TEST_CASE("touching cells of a cage live and die together") {
    Field field({R"(
        0 t3 t3 0 t3
         0 t3 0 0
    )"});
    // The caged cells (0, 1), (0, 2) and (1, 1) touch, so they share one group of three. The cell
    // at (0, 4) touches none of them and has a group of its own.
    Entity* cage = field.grid->getItem(0, 1)->owner()->get<GroupItemComponent>()->group.get();
    REQUIRE(cage);
    CHECK(cage->get<GroupComponent>()->items.size() == 3);
    CHECK(field.grid->getItem(0, 4)->owner()->get<GroupItemComponent>()->group != cage);
    // Tells whether the cage is gone without keeping it alive; the plain pointer must not be used
    // once the cage has ended.
    const Weak<Entity> group(cage);
    // Doctest runs the whole case anew for each subcase, so each way of ending starts from a full
    // field and must come to the same picture.
    SUBCASE("one cell ends") { field.grid->getItem(1, 1)->owner()->destroy(); }
    SUBCASE("the cage ends") { cage->destroy(); }
    SUBCASE("all are ended") { field.engine->getProcess<GroupsProcess>()->destroyGroupFull(cage); }
    CHECK_FALSE(group);
    CHECK(field.picture() == "0 . . 0 o . . . . . .\n 0 . 0 0 . . . . . .\n");
}

TEST_CASE("a trial run moves its own bodies while the room stands still") {
    Field field({"0 1 2"});
    PhysicsProcess* world = field.engine->physicWorld();
    const auto falling = [](PhysicsSpace* space) {
        auto body = make<PhysicsBody>(PhysicsBody::Type::dynamic, Point{300, 0});
        body->addShape(PhysicsShape::circle(20, {0, 0}));
        body->setSpace(space);
        return body;
    };
    // The same ball is dropped twice, once in the space of the room and once in the space for
    // trial runs.
    const auto inRoom = falling(world->space()), onTrial = falling(world->virtualSpace());
    int steps = 0;
    // The trial goes on for as long as the callback answers true. Its ball is on the floor before
    // a frame is run, so many steps are taken within this call, while the rest waits for later
    // frames.
    world->simulateInFrame([&steps] { return ++steps <= 1100; });
    CHECK(onTrial->position().y ==
          doctest::Approx(Field::height - 20).epsilon(0.01));  // the walls stand there too
    CHECK(world->simulation());
    // A second simulation is refused while one is still going.
    CHECK_THROWS(world->simulate([] { return false; }));
    field.run(10);
    // Ten frames are not enough to end the trial, and until it ends the ball in the room does not
    // fall.
    CHECK(inRoom->position().y == 0);
    field.run(100);
    CHECK_FALSE(world->simulation());
    CHECK(inRoom->position().y > 0);
}

TEST_CASE("the bus calls its groups in order and ends with its entity") {
    EventBus bus;
    std::string called;
    const auto note = [&called](const char* mark) {
        return Callback<Entity*>::unowned([&called, mark](Entity*) { called += mark; });
    };
    const auto last = note("l"), normal = note("n");
    bus.addListener("event", last, ListenerPriority::LAST);
    bus.addListener("event", normal);
    // A repeat within the same group is ignored, but the same callback in another group counts
    // separately. That gives n from FIRST, n from the normal group and then l, although l was
    // added before them.
    bus.addListener("event", normal);
    bus.addListener("event", normal, ListenerPriority::FIRST);
    // An unknown group name does not throw; the listener is just not called.
    bus.addListener("event", note("never"), "whenever");
    bus.dispatch("event");
    CHECK(called == "nnl");

    called.clear();
    // What is removed during a dispatch is still called in it.
    const auto remover = Callback<Entity*>::unowned([&](Entity*) { bus.removeListener("event", last); });
    bus.addListener("event", remover, ListenerPriority::FIRST);
    bus.dispatch("event");
    CHECK(called == "nnl");
    called.clear();
    bus.dispatch("event");
    CHECK(called == "nn");

    called.clear();
    const auto core = make<EntityComponentCore>();
    Entity* entity = core->spawn();
    // Ends the payload between the FIRST group and the normal one. The normal n is then not
    // reached, which leaves "no" instead of "non".
    bus.addListener("event", Callback<Entity*>::unowned([](Entity* payload) { payload->destroy(); }),
                    ListenerPriority::ONE_OF_THE_FIRST);
    const auto once = Callback<Entity*>::unowned([&](Entity*) { called += "o"; });
    bus.addListener("event", once, ListenerPriority::FIRST);
    // Takes once away in the first dispatch, so the second one gives only the n of the FIRST
    // group.
    bus.addListener("event", Callback<Entity*>::unowned([&](Entity*) { bus.removeListener("event", once); }),
                    ListenerPriority::FIRST);
    bus.dispatch("event", entity);
    CHECK(called == "no");
    called.clear();
    bus.dispatch("event", core->spawn());
    CHECK(called == "n");
    core->dispose();

    CHECK(bus.hasListener("event"));
    bus.dropListeners();
    CHECK_FALSE(bus.hasListener("event"));
}

TEST_CASE("a level ends during a dispatch, and the next one hears who was there before") {
    EventBus bus;
    int heard = 0;
    const auto kept = Callback<Entity*>::unowned([&](Entity*) { ++heard; });
    bus.addListener("event", kept);
    bus.addListener("end", Callback<Entity*>::unowned([&](Entity*) {
                        // The listener is removed, dropped with all others and removed again while
                        // the bus is still dispatching. None of this may take away the one added
                        // afterwards, and it must be called once, not twice.
                        bus.removeListener("event", kept);
                        bus.dropListeners();
                        bus.removeListener("event", kept);
                        bus.addListener("event", kept);
                    }));
    bus.dispatch("end");
    bus.dispatch("event");
    CHECK(heard == 1);
}
