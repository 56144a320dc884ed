/*
 * Flies a reward's icon from its panel to a show place and on to the spot for its type, then calls
 * back. Stage points are first turned into the coordinates of the sky, and four delayed tweens
 * then share one flyer clip. The callback hangs on the last of them.
 */
#include "game/views/windows/quests/reward_flight.h"

#include "game/dataBase/quests/daily_quests.h"
#include "game/httpProtocol/local_state.h"
#include "game/sounds/sounds.h"
#include "game/views/widgets/reward_row.h"
#include "tarvex/framework/render/compositions/composition.h"

namespace game {

using platform::Point;
using platform::Tween;
namespace ease = platform::ease;

namespace {

constexpr Point showPlace{500, 525};

Point homeOf(std::string_view rewardType) {
    // On the stage, where the lobby shows them.
    constexpr Point coins{324, 40}, lives{44, 40}, feathers{586, 144}, wheel{208, 1100}, away{650, -50};
    constexpr std::pair<std::string_view, Point> homes[]{
        {LocalState::RWRD_COINS, coins},           {LocalState::RWRD_LIFE, lives},
        {LocalState::RWRD_UNLIMIT_LIFE, lives},    {LocalState::RWRD_BALLOON, lives},
        {LocalState::RWRD_UNLIMIT_BALLOON, lives}, {LocalState::RWRD_FEATHER, feathers},
        {LocalState::RWRD_FEATHERS, feathers},     {LocalState::RWRD_FORTUNA_SPINS, wheel},
    };
    for (const auto& [type, home] : homes) {
        if (type == rewardType) return home;
    }
    // Types that are not in the table leave past the edge, at a negative y.
    return away;
}

}  // namespace

void flyReward(tarvex::Composition2D& sky, const DQTaskVO& task, Point from,
               const platform::Callback<>& then) {
    auto& flyer = sky.child<tarvex::Composition2D>("flyer");
    if (const auto prize = task.prize()) showIcon(flyer.child<tarvex::Composition2D>("icon"), prize);
    const Point origin = sky.localToGlobal({});
    // Plain subtraction, so the sky must be neither scaled nor turned. With its origin at (20,
    // 30), the show place (500, 525) becomes (480, 495).
    const Point shown = showPlace - origin;
    const Point home = homeOf(task.rewards.at(0).text("type")) - origin;
    // The last flight left the clip tiny, turned and transparent, so each start resets it.
    flyer.setPosition(from - origin);
    flyer.setRotation(0);
    flyer.setScale(1);
    flyer.setAlpha(1);
    playSound(Sounds::SOUND_MAP_PUZZLE_COLLECTION);

    constexpr double whirl = 180;  // radians: nearly thirty turns
    const auto arrive = [&flyer, then] {
        flyer.setAlpha(0);
        then();
    };
    // The delays keep the scale tweens apart: growing runs from 0.95 to 1.95, shrinking from 2 to
    // 2.45, and the flight home from 2.5 to 3.
    Tween::to(&flyer, 1, {{"x", shown.x}, {"y", shown.y}});
    Tween::to(&flyer, 1, {{"scale", 1.5}}, ease::cubicOut)->delay(0.95);
    Tween::to(&flyer, 0.45, {{"scale", 1}}, ease::elasticOut)->delay(2);
    Tween::to(&flyer, 0.5, {{"x", home.x}, {"y", home.y}, {"rotation", whirl}, {"scale", 0.1}})
        ->delay(2.5)
        ->onComplete({&flyer, arrive});
}

}  // namespace game
