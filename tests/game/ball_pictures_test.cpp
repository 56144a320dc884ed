/*
 * Plays a table of balls in one hidden GameRoom and copies six pictures of each into a single
 * sheet, the first at rest and the others after its act has been called. For every row a level is
 * begun, waited for and left to settle before the first picture. The test itself asks only that
 * enough pictures differ; how they look is left to whoever opens the sheet. A second test follows
 * the flame of a fireball through aiming and flight, with the emitter found by a walk through the
 * display tree.
 */
#include <doctest/doctest.h>

#include <functional>

#include "game/mechanics/balls/feathers_bubble.h"
#include "game/mechanics/balls/poison.h"
#include "platform/app/codec.h"
#include "support/game_field.h"
#include "support/game_room.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/render/views/particle.h"

// Every ball at its real size, at rest and in what it does, on one picture: build/balls.png.

using namespace game;
using tarvex::Entity;

namespace {

struct Strip {
    const char* ball;  // as in a GameField
    // Called once, between the first picture and the second, with the ball as it stands on the
    // grid.
    std::function<void(GameRoom&, Entity*)> act;
    int step = 8;  // frames from one picture to the next
    const char* mode = "classic";
};

constexpr int side = 116, moments = 6, columns = 2;
constexpr int place = 5;  // of the ball in the second line

// The shot lands in the line below and touches the ball from there. Its colour 99 is not in the
// rows, so it makes no match with them.
void shootBeside(GameRoom& room, Entity*) { land(*room.game(), room.grid(), {2, place + 1}, 99); }
void destroy(GameRoom&, Entity* ball) { ball->destroy(); }
void shoot(GameRoom& room, int type) {
    Entity* shot = room.game()->addBubble(type);
    REQUIRE(shot);
}

const tarvex::Particle2D* emitterIn(const platform::DisplayObject& view) {
    // An effect that is not emitting counts as not found, and the search goes on with what stands
    // beside it.
    if (const auto* effect = dynamic_cast<const tarvex::Particle2D*>(&view))
        return effect->isEmitting() ? effect : nullptr;
    const auto* container = dynamic_cast<const platform::Container*>(&view);
    if (!container) return nullptr;
    for (const auto& child : container->children()) {
        if (const auto* found = emitterIn(*child)) return found;
    }
    return nullptr;
}

const Strip strips[]{
    {"0", destroy, 5},
    {"t6", destroy},
    {"t9", [](GameRoom& room,
              Entity* ball) { room.game()->getProcess<FeathersBubbleProcess>()->openFeathers(ball); }},
    {"1+2", shootBeside, 14},
    {"2+2", destroy},
    {"3+3",
     [](GameRoom& room, Entity* ball) {
         ball->get<tarvex::BubbleVarsComponent>()->modifiers.clear();
         room.game()->bubbleSettings(ball);
     }},
    {"4+1",
     [](GameRoom& room, Entity* ball) {
         room.game()->gridProcess()->removeBubbleFromGrid(room.grid(), ball);
     },
     12},
    {"2+4", destroy},
    {"t30+4", shootBeside, 20},
    {"t10", shootBeside, 20},
    {"t14",
     [](GameRoom& room, Entity*) {
         for (const int order : {5, 4, 3}) land(*room.game(), room.grid(), {2, order}, 99);
     },
     14},
    {"t15", shootBeside},
    {"t17", shootBeside},
    {"t18", shootBeside, 14},
    {"t19", [](GameRoom& room,
               Entity* ball) { room.game()->getProcess<PoisonBallProcess>()->matchPoisons(ball, 1); }},
    {"t21", shootBeside, 10},
    {"t21", destroy, 10},
    {"t23", shootBeside, 16},
    {"t26", shootBeside, 10},
    {"t0", destroy, 8, "save"},
    {"1",
     [](GameRoom& room, Entity*) { land(*room.game(), room.grid(), {2, place}, -1, BubbleType::SNOWBALL); },
     14},
    {"*",
     [](GameRoom& room, Entity*) {
         room.grid()->forEachItem([](const tarvex::GridItemComponent* item) { item->owner()->destroy(); });
     },
     12, "wheel"},
    {"0", [](GameRoom& room, Entity*) { shoot(room, BubbleType::TURTLE); }, 1},
    {"0", [](GameRoom& room, Entity*) { shoot(room, BubbleType::FROG); }, 1},
};

}  // namespace

TEST_CASE("every ball is seen at rest and in what it does") {
    GameRoom room(GameRoom::Window::hidden);
    for (const std::string kit : {"snowball", "fireball", "poison", "mouse", "bee", "flask", "boa", "web",
                                  "crystal", "chicks", "henchman", "shells"}) {
        tarvex::Render::loadContentToGPU("kits/mechanics/" + kit + ".kit");
    }
    // Rounded up, so that an odd strip still gets a row: 5 strips in 2 columns make (5 + 1) / 2 =
    // 3 rows.
    constexpr int rows = (static_cast<int>(std::size(strips)) + columns - 1) / columns;
    platform::Bitmap sheet(columns * (moments * side + 16), rows * side);
    for (std::size_t i = 0; i < std::size(strips); ++i) {
        const Strip& strip = strips[i];
        // Four dots and a 0 come before the ball in its line, so it stands at order 5. This has to
        // agree with the constant place, by which it is fetched below.
        GameField::Picture picture{
            .rows = "0 . . 1 2 3 4 . . 0 1\n . . . . 0 " + std::string(strip.ball) + " 2",
            .mode = strip.mode};
        picture.attributes = platform::Value::object({{"direction", "1.0"}, {"bombTimer", 1}});
        INFO(strip.ball);
        room.begin(platform::make<tarvex::HexLevelDefinition>("balls", picture.level()));
        // Waits no longer than 1200 frames for the room, and then lets 70 more pass, so that the
        // first picture shows the ball at rest.
        for (int wait = 0; wait < 1200 && !room.ready(); ++wait) room.run(1);
        room.run(70);
        const auto* item = room.grid()->getItem(1, place);
        REQUIRE(item);
        const auto* sling = room.game()->graphics()->getExemplarByName("slingshot");
        // A step of 1 also marks the strips that show a shot: their pictures are taken above the
        // slingshot and not around the ball, 1 + 3 = 4 frames apart.
        const bool shot = strip.step == 1;
        // Measured once, before the act, so the frame stays where it is when the ball moves away
        // or is destroyed.
        const platform::Point centre =
            shot ? sling->localToGlobal({0, -70})
                 : room.game()->graphics()->localToGlobal(
                       item->owner()->get<tarvex::TransformComponent>()->getPoint());
        const int column = static_cast<int>(i) % columns, row = static_cast<int>(i) / columns;
        std::size_t changes = 0;
        platform::Bitmap former(side, side);
        for (int moment = 0; moment < moments; ++moment) {
            if (moment == 1) strip.act(room, item->owner());
            if (moment > 0) room.run(strip.step + (shot ? 3 : 0));
            room.application.draw();
            platform::Bitmap now(side, side);
            now.copyPixels(room.application.picture(), static_cast<int>(centre.x) - side / 2,
                           static_cast<int>(centre.y) - side / 2, side, side, 0, 0);
            // The first picture is compared with an empty bitmap and so counts as a change when
            // the ball is drawn. More than 2 changes therefore ask that the act alters the picture
            // at least twice.
            changes += now.pixels != former.pixels;
            former = now;
            sheet.copyPixels(now, 0, 0, side, side, column * (moments * side + 16) + moment * side,
                             row * side);
        }
        CHECK(changes > 2);
    }
    platform::Files::replace(platform::Files::contentFolder().parent_path() / "balls.png",
                             platform::encodePng(sheet));
}

TEST_CASE("a fireball's flame turns with the slingshot, and stays behind the shot") {
    GameRoom room(GameRoom::Window::hidden);
    tarvex::Render::loadContentToGPU("kits/mechanics/fireball.kit");
    room.play({.rows = "0 1 2 3 0 1 2 3 0 1 2"});
    room.facade.send(InGameNotifications::ADD_BUBBLE,
                     platform::make<AddBubbleVO>(BubbleType::TURTLE, "undefined"));
    room.run(70);
    room.touch(platform::TouchPhase::began, room.towards(-1));
    room.run(1);
    const auto* aimed = emitterIn(*room.game()->graphics()->stage());
    REQUIRE(aimed);
    // The finger is still down, so this is the flame on the waiting shot, and it has to point as
    // the slingshot does.
    CHECK(aimed->settings().emitAngle == room.sling()->rotation());
    room.touch(platform::TouchPhase::ended, room.towards(-1));
    room.run(10);
    const auto* flames = emitterIn(*room.game()->graphics()->stage());
    REQUIRE(flames);
    const double lit = flames->y(), source = flames->emitterY();
    room.run(5);
    // The effect itself stays where it was lit, and only the source inside it rises with the shot.
    // Were the whole effect moved, the flames already given off would travel along.
    CHECK(flames->y() == lit);
    CHECK(flames->emitterY() < source);
}
