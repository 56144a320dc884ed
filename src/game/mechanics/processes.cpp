/*
 * Names the process classes of a level in tables, divided by when they are added and how long they
 * stay. The tables hold class descriptions, not processes. Each is a function-local static, filled
 * at the first call and handed out by const reference from then on. The sequence of rows matters:
 * it is the order in which balls are offered to the ball types, and it settles which of two
 * processes with equal order was added first.
 */
#include "game/mechanics/processes.h"

#include "game/mechanics/aim_line.h"
#include "game/mechanics/balls/bees.h"
#include "game/mechanics/balls/black_hole.h"
#include "game/mechanics/balls/boa.h"
#include "game/mechanics/balls/boss.h"
#include "game/mechanics/balls/chicks.h"
#include "game/mechanics/balls/crystal_modifier.h"
#include "game/mechanics/balls/dragon.h"
#include "game/mechanics/balls/feathers_bubble.h"
#include "game/mechanics/balls/fireball.h"
#include "game/mechanics/balls/fish_urchin.h"
#include "game/mechanics/balls/flask.h"
#include "game/mechanics/balls/frog_buster.h"
#include "game/mechanics/balls/key_bubble.h"
#include "game/mechanics/balls/line_blast.h"
#include "game/mechanics/balls/mill.h"
#include "game/mechanics/balls/mouse.h"
#include "game/mechanics/balls/pieces.h"
#include "game/mechanics/balls/poison.h"
#include "game/mechanics/balls/shaman.h"
#include "game/mechanics/balls/simple_bubble.h"
#include "game/mechanics/balls/snowball.h"
#include "game/mechanics/balls/web_modifier.h"
#include "game/mechanics/balls/wooden_bubble.h"
#include "game/mechanics/boosters.h"
#include "game/mechanics/brush.h"
#include "game/mechanics/colors_monitor.h"
#include "game/mechanics/debug_cursor.h"
#include "game/mechanics/effects.h"
#include "game/mechanics/fairy.h"
#include "game/mechanics/goals.h"
#include "game/mechanics/heroes.h"
#include "game/mechanics/names.h"
#include "game/mechanics/painter.h"
#include "game/mechanics/preview.h"
#include "game/mechanics/riot.h"
#include "game/mechanics/scoring.h"
#include "game/mechanics/slingshot.h"
#include "tarvex/bbshot/level_definition.h"

namespace game {

using platform::classOf;
using tarvex::LevelMode;

// These outlast a single level, so they cannot count on the level's own processes being there.
// ScoresObserverProcess, for one, checks whether there is a SlingshotProcess, which is a row of
// beforeGrid.
const GameProcesses::Classes& GameProcesses::always() {
    static const Classes rows{
        &classOf<OneTimeAnimationProcess>(),
        &classOf<RelocationProcess>(),
        &classOf<ColorsMonitorProcess>(),
        &classOf<LineLayerController>(),
        &classOf<RoofProcess>(),
        &classOf<ParticlesProcess>(),
        &classOf<PreviewProcess>(),
        &classOf<ScoresObserverProcess>(),
        &classOf<ViewScoreProcess>(),
        &classOf<PopWaveProcess>(),
        &classOf<PiecesProcess>(),
        &classOf<BeeProcess>(),
    };
    return rows;
}

// Moving a row changes which process is offered a ball first. ScoresObserverProcess::stillToCome
// looks up SimpleBubbleProcess to count the balls left, so that row is needed for more than the
// handling of balls.
const GameProcesses::Classes& GameProcesses::ballTypes() {
    static const Classes rows{
        &classOf<WoodenBubbleProcess>(),
        &classOf<SimpleBubbleProcess>(),
        &classOf<DragonBlockerProcess>(),
        &classOf<HostageBubbleProcess>(),
        &classOf<BossBubbleProcess>(),
        &classOf<BlastBubbleProcess>(),
        &classOf<BlackHoleBubbleProcess>(),
        &classOf<FeathersBubbleProcess>(),
        &classOf<ShamanBubbleProcess>(),
        &classOf<FishHedgehogProcess>(),
        &classOf<MillProcess>(),
        &classOf<FrogBusterProcess>(),
        &classOf<FireballProcess>(),
        &classOf<SnowballProcess>(),
        &classOf<KeyBubbleProcess>(),
        &classOf<WebModifierProcess>(),
        &classOf<CrystalModifierProcess>(),
        &classOf<PoisonBallProcess>(),
        &classOf<BoaProcess>(),
        &classOf<BeeQueenProcess>(),
        &classOf<MouseBallProcess>(),
        &classOf<FlaskBallProcess>(),
    };
    return rows;
}

// A row with a class alone has order 0 and an empty mode, and so plays in all levels.
// TopLineFiller spells out the 0 just to reach the third field.
const std::vector<GameProcesses::Row>& GameProcesses::beforeGrid() {
    static const std::vector<Row> rows{
        {classOf<TopLineFiller>(), 0, LevelMode::CLASSIC},
        {classOf<WaveProcess>()},
        {classOf<RiotOfColorsProcess>()},
        {classOf<ChicksProcess>()},
        {classOf<MouseFakesProcess>()},
        {classOf<SlingshotProcess>(), -1},  // its aim counts in the same frame
        {classOf<KessuGirlProcess>()},
        {classOf<KessuBoyProcess>()},
    };
    return rows;
}

// BossProcess is confined to HIT levels by its mode, while ExclamationProcess plays in all.
const std::vector<GameProcesses::Row>& GameProcesses::afterGrid() {
    static const std::vector<Row> rows{
        {classOf<BossProcess>(), 0, LevelMode::HIT},
        {classOf<ExclamationProcess>()},
    };
    return rows;
}

// The notification is the key, and the class need not share its name: USE_PANDA_BOOSTER leads to
// SwapBubblesBoosterProcess, while PandaBoosterProcess is a row of onDemand. A string_view does
// not own its text, so a new key must be a constant that lives as long as the table.
const std::vector<GameProcesses::Booster>& GameProcesses::boosters() {
    using Names = InGameNotifications;
    static const std::vector<Booster> rows{
        {Names::USE_PENGUIN_BOOSTER, classOf<PenguinBoosterProcess>()},
        {Names::USE_FAIRY_BOOSTER, classOf<SurpriseProcess>()},
        {Names::USE_HEDGEHOG_BOOSTER, classOf<HedgehogBoosterProcess>()},
        {Names::USE_PANDA_BOOSTER, classOf<SwapBubblesBoosterProcess>()},
    };
    return rows;
}

// A process added in mid-level that stands in none of the level's tables would outlast the reset.
// LevelWinEffectProcess relies on its removal, since its end() destroys the confetti and lets go
// of the lights.
const GameProcesses::Classes& GameProcesses::onDemand() {
    static const Classes rows{
        &classOf<TravelersProcess>(),    &classOf<LevelWinEffectProcess>(), &classOf<BoosterTraceProcess>(),
        &classOf<PandaBoosterProcess>(), &classOf<CursorKillerProcess>(),
    };
    return rows;
}

}  // namespace game
