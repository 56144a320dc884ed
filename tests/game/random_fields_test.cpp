/*
 * Builds game fields from seeded random draws, plays each to its end and demands that nothing goes
 * wrong. The seed fixes the picture from randomField, a GameField is made of it, and play fires at
 * it, waits for the level to end and then for the win. Each stage hands back text, with an empty
 * string for success, and logged errors join the same text. Seeding comes before the picture is
 * drawn, and the field is reset before its entities are counted.
 */
#include <doctest/doctest.h>

#include <cstdlib>
#include <set>

#include "game/mechanics/processes.h"
#include "support/game_field.h"
#include "support/last_words.h"

using namespace game;
using platform::Random;
using tarvex::Entity;

namespace {

// Draws an index below the size of the list, so a value that stands twice is twice as likely. The
// list must not be empty. It serves plain arrays and std::array alike.
template <class List>
auto oneOf(const List& list) {
    return list[static_cast<std::size_t>(Random::below(static_cast<int>(std::size(list))))];
}

/// A field of anything, wherever it may stand.
GameField::Picture randomField() {
    constexpr int types[]{0, 2, 3, 4, 6, 8, 9, 10, 14, 15, 17, 18, 19, 21, 23, 26, 30};
    constexpr std::string_view modifiers[]{"+1", "+2", "+3", "+4", "+5", "+1+3", "+2+3", "+4+1", "+5+2"};
    // With classic listed twice among five, it is drawn two times in five.
    constexpr std::string_view modes[]{"classic", "classic", "save", "hit", "wheel"};
    GameField::Picture picture;
    picture.mode = oneOf(modes);
    picture.shots = 4 + Random::below(9);
    picture.colors = 1 + Random::below(5);
    picture.attributes = platform::Value::object(
        {{"direction", Random::below(2) == 0 ? "1.0" : "0.0"}, {"bombTimer", Random::below(4)}});
    const double special = Random::between(0, 0.6), empty = Random::between(0, 0.4);
    const int lines = 1 + Random::below(12), length = picture.mode == "wheel" ? 7 : 11;
    // The hub of a wheel goes in the middle row: 9 lines give row 4, and order 3 of its 7 cells.
    // The -1 matches no line, so other modes get none.
    const int hub = picture.mode == "wheel" ? lines / 2 : -1;
    for (int line = 0; line < lines; ++line) {
        for (int order = 0; order < length - line % 2; ++order) {
            std::string cell = std::to_string(Random::below(picture.colors));
            if (Random::unit() < special) {
                const int type = oneOf(types);
                // The right side is built while cell still holds the colour, so type 8 with colour
                // 2 becomes t8c2, or t8 alone.
                cell = "t" + std::to_string(type) + (Random::below(2) == 0 ? "" : "c" + cell);
                if (type == BubbleType::EMPTY_BOA) cell += Random::below(3) == 0 ? "+4" : "+5";
            }
            if (Random::unit() < special / 2) cell += oneOf(modifiers);
            // Later lines overrule earlier ones: a hole wipes out type and modifiers, and the hub
            // replaces even a hole, so a wheel always has one.
            if (Random::unit() < empty) cell = ".";
            if (line == hub && order == length / 2) cell = "*";
            picture.rows += cell + " ";
        }
        picture.rows += "\n";
    }
    return picture;
}

/// What hangs from nothing though all is at rest: balls of the grid without a way to an anchor, and balls
/// that nobody holds.
std::string adrift(const GameField& field) {
    std::set<const tarvex::GridItemComponent*> held;
    std::vector<const tarvex::GridItemComponent*> open;
    field.grid->forEachItem([&open](const tarvex::GridItemComponent* item) {
        if (item->isAnchor()) open.push_back(item);
    });
    // Walks the links from the anchors. The insert tells whether an item is new, which ends the
    // walk where links form a circle, and null links are skipped.
    while (!open.empty()) {
        const auto* item = open.back();
        open.pop_back();
        if (item && held.insert(item).second)
            open.insert(open.end(), item->links().begin(), item->links().end());
    }
    std::string text;
    field.grid->forEachItem([&](const tarvex::GridItemComponent* item) {
        if (!held.contains(item)) text += "hangs from nothing: " + GameField::cellText(item) + "\n";
    });
    field.game->getProcess<tarvex::BubblesProcess>()->forEach([&text](const Entity* ball, auto*) {
        if (!tarvex::holderOf(ball)) text += "a ball that nobody holds\n";
    });
    return text.empty() ? text : text + field.picture();
}

/// Plays a level from its first shot to the last ball of the closing fountain. Says what went wrong.
std::string play(GameField& field) {
    auto* gun = field.game->cannon()->get<tarvex::CannonComponent>();
    // Whether "BubbleOverGoal" has come so many times, after at most a minute of play.
    const auto settle = [&](int time) {
        for (int i = 0; i < 60 * 60 && field.events["BubbleOverGoal"] < time; ++i) {
            gun->ammo = 0;  // also what mills send
            field.run(1);
        }
        return field.events["BubbleOverGoal"] >= time;
    };
    // Ammo can grow while the level runs, so 40 caps the shots.
    for (int shot = 0; gun->ammo > 0 && shot < 40; ++shot) {
        if (Random::below(8) == 0) field.game->addBubble(101 + Random::below(3));
        if (Random::below(20) == 0) field.game->addBubble(oneOf(std::array{15, 17, 18}));
        // Between 0.2 and 2.9 the sine stays positive, so the minus sign makes y negative and each
        // shot heads for a smaller y than its start at 850. An angle of -1.57 gives about (0, -1).
        const double angle = -Random::between(0.2, 2.9);
        gun->direction = {std::cos(angle), std::sin(angle)};
        gun->power = 1000;
        gun->start = {319, 850};
        gun->fire = true;
        field.game->getProcess<tarvex::CannonsProcess>()->callFireImmediately();
        // Anything from 0 to 99 frames, so a shot may be fired while the last still flies.
        field.run(Random::below(100));
    }
    const auto unrest = [&field](const std::string& what) {
        std::string text = what + ": " + std::to_string(field.game->bulletsProcess()->bulletsCount()) +
                           " shots, " +
                           std::to_string(field.game->getProcess<tarvex::FallBubblesProcess>()->fallCount()) +
                           " fall; at work:";
        for (const platform::Class* type : GameProcesses::ballTypes()) {
            auto* process = static_cast<BaseBubbleProcess*>(field.game->getProcess(*type));
            if (process->atWork()) text += " " + std::string(type->name);
        }
        field.game->getProcess<tarvex::FallBubblesProcess>()->forEach([&text](const Entity* ball, auto*) {
            text += "\nfalls:";
            ball->forEach(
                [&text](const platform::Object* its) { text += " " + std::string(its->exactClass().name); });
            const auto* body = ball->get<tarvex::PhysicsComponent>()->body();
            text += " at " + std::to_string(body->position().x) + ", " + std::to_string(body->position().y) +
                    (body->space() ? "" : ", out of the room");
        });
        field.game->bulletsProcess()->forEach([&text](const Entity* shot, auto*) {
            const auto place = shot->get<tarvex::TransformComponent>()->getPoint();
            text += "\nflies at " + std::to_string(place.x) + ", " + std::to_string(place.y) + " with " +
                    std::to_string(shot->get<tarvex::PhysicsComponent>()->velocity().length()) + ":";
            shot->forEach(
                [&text](const platform::Object* its) { text += " " + std::string(its->exactClass().name); });
        });
        return text + "\n" + field.picture();
    };
    if (!settle(1)) return unrest("the level does not end");
    field.run(1);  // a wheel that still turns may have lost a ball at the wall in this very frame
    if (std::string loose = adrift(field); !loose.empty()) return loose;
    // The win raises the same event again, so the wait must count from here and not from one.
    const int before = field.events["BubbleOverGoal"];
    field.game->startRiotOfColors({});
    if (!settle(before + 1)) return unrest("the win does not end");
    int left = 0;
    field.grid->forEachItem([&left](const tarvex::GridItemComponent* item) {
        // Roof balls and keys may stay; whatever else remains counts as one that cannot be
        // removed.
        left += !item->owner()->has<tarvex::RoofBobbleComponent>() && item->type() != BubbleType::KEY;
    });
    return left > 0 ? std::to_string(left) + " balls cannot be removed:\n" + field.picture() : "";
}

/// Plays these fields. ZR_FIELDS="228 1" plays one of them again, or so many from there on.
void playFields(int first, int count) {
    // The variable overrides the arguments of both test cases. With a first number alone, the
    // count stays as passed.
    if (const char* wanted = std::getenv("ZR_FIELDS")) std::istringstream(wanted) >> first >> count;
    for (int seed = first; seed < first + count; ++seed) {
        std::string trouble;
        const auto log =
            platform::Log::redirect([&trouble](platform::Log::Level level, auto, std::string_view text) {
                if (level >= platform::Log::Level::error) trouble += std::string(text) + "\n";
            });
        Random::seed(static_cast<std::uint64_t>(seed));
        const GameField::Picture picture = randomField();
        LastWords::set("It was playing field " + std::to_string(seed) + ", " + picture.mode + ".");
        {
            // The inner block destroys the field before the log is given back, so errors logged
            // while it goes still count as trouble.
            GameField field(picture, {MechanicsEvents::BUBBLES_OVER_GOAL}, static_cast<std::uint64_t>(seed));
            trouble += field.grid ? play(field) : "no level";
            field.game->reset();
            if (field.game->entitiesCount() != 0) trouble += "entities are left\n";
        }
        platform::Log::redirect(log);
        INFO("field ", seed, ", ", picture.mode, "\n", picture.rows);
        CHECK(trouble == "");
    }
}

}  // namespace

// Seeds 0 to 24; the long suite takes 1000 to 10999, so the two share none.
TEST_CASE("fields of all balls are played to their end") { playFields(0, 25); }

TEST_SUITE("long") {
    TEST_CASE("10,000 fields of all balls are played to their end") { playFields(1000, 10'000); }
}
