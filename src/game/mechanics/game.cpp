/*
 * Holds the game room together: it sets up the processes of a level, feeds the cannon, offers
 * changes to the balls and clears everything away at the end. The ball types are created once and
 * kept; buildLevel() adds them and the processes for the mode, and reset() takes them out again. A
 * ball gets its behaviour in bubbleSettings(), reached through the event ON_BUBBLE_GENERATION or
 * called directly for balls added later. The colours still in play decide what the cannon draws
 * next. The grid, the cannon and both figures exist only after buildLevel(), so most operations on
 * the queue or the field need a built level.
 */
#include "game/mechanics/game.h"

#include <algorithm>

#include "game/mechanics/aim_line.h"
#include "game/mechanics/ball_type.h"
#include "game/mechanics/balls/ball_ids.h"
#include "game/mechanics/balls/level_rules.h"
#include "game/mechanics/balls/snowball.h"
#include "game/mechanics/boosters.h"
#include "game/mechanics/counters.h"
#include "game/mechanics/effects.h"
#include "game/mechanics/fairy.h"
#include "game/mechanics/goals.h"
#include "game/mechanics/heroes.h"
#include "game/mechanics/painter.h"
#include "game/mechanics/processes.h"
#include "game/mechanics/riot.h"
#include "game/mechanics/room_sounds.h"
#include "game/mechanics/slingshot.h"
#include "game/sounds/sounds.h"
#include "tarvex/framework/audio/audio.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Class;
using platform::Value;
using tarvex::BubbleVarsComponent;
using tarvex::CannonComponent;
using tarvex::Entity;
using tarvex::GridComponent;
using tarvex::GridItemComponent;
using tarvex::Process;
using tarvex::Ref;

namespace {

constexpr int smallestMatch = 3;
constexpr double roofOffset = 20;
constexpr int replacementDraws = 20;

Ref<Process> created(const Class& type) { return platform::refCast<Process>(type.create()); }

}  // namespace

Game::Game(const Ref<tarvex::BasePainter>& painter, Value config)
    : AimAndShoot(painter), config_(std::make_shared<Value>(std::move(config))) {
    for (const Class* type : GameProcesses::ballTypes()) {
        const auto process = platform::refCast<BallType>(type->create());
        if (!process) {
            throw platform::ThrowError(
                "Процесс контролирующий работу типа баблов долженразширять базовый класс "
                "BaseBubblesPorcess.");
        }
        // The settings are handed over before the type joins the list, so whatever walks
        // ballTypes_ meets configured types only.
        process->setConfigs(*config_);
        ballTypes_.push_back(process);
    }
    for (const Class* type : GameProcesses::always()) addProcess(created(*type));
    GraphicsLayer::ensure(*painter, GraphicsLayer::CHICKS);
    tarvex::log::addSlashCommand("aim", {this, [this](const std::string& text) {
                                             auto* line = getProcess<TravelersProcess>();
                                             if (!line) return;
                                             const double former = line->maxLength(),
                                                          length = std::atof(text.c_str());
                                             line->setMaxLength(length);
                                             tarvex::log::info("Максимальная длинна прицела измененна с ",
                                                               former, " на ", length, ".");
                                         }});
}

Game::~Game() = default;

// ---- A level is built ----

void Game::setGraphics(const Ref<tarvex::Composition2D>& composition) {
    graphics_ = composition;
    // The line is only a marker in the artwork: its height goes to the process of falling balls
    // and then it leaves the scene. The reference keeps it alive while it is being removed.
    const Ref<platform::DisplayObject> line = &composition->child("virtualLine");
    getProcess<tarvex::FallBubblesProcess>()->setVirtualLine(line->y());
    line->removeFromParent(true);
    // The lights of a great moment.
    composition->child("fonRiot").setAlpha(0);
    for (const char* light : {"floodlightLeft", "floodlightRight"})
        composition->child(light).setVisible(false);
}

void Game::applyConfigurations() {
    getProcess<tarvex::BubblesProcess>()->radius = config()["bubble"].number("radius");
    gridProcess()->setMaxLineLength(config()["grid"].integer("maxLineLength"));
    const Value& bullet = config()["bullet"];
    bulletsProcess()->bulletRadius = bullet.number("radius");
    bulletsProcess()->bulletElasticity = bullet.number("elasticity");
    bulletsProcess()->bulletFriction = bullet.number("friction");
    motion = tarvex::MotionSettings::read(config()["motion"]);
    getProcess<tarvex::SimilarColorsProcess>()->setMinimumSimilarBubbles(smallestMatch);
}

void Game::addLevelProcesses(bool beforeGrid, std::string_view mode) {
    for (const GameProcesses::Row& row :
         beforeGrid ? GameProcesses::beforeGrid() : GameProcesses::afterGrid()) {
        // A row without a mode belongs to every level. The others join only when their mode equals
        // that of the level.
        if (row.mode.empty() || row.mode == mode) addProcess(created(row.its), row.order);
    }
}

GridComponent* Game::buildLevel(tarvex::HexLevelDefinition& definition, bool) {
    requireAmmunition(definition.level());
    // Cleared before any process is added, since processes such as OneTimeAnimationProcess skip
    // their work while a reset is marked.
    resetProcessing_ = false;
    control_ = true;
    const std::string& mode = definition.level().mode;
    // The balls of the definition are mended before the grid is made from it, and each remark goes
    // to the log.
    for (const LevelRemark& remark : mendBalls(definition.level(), gridProcess()->maxLineLength())) {
        tarvex::log::warning("Level ", definition.alias(), ", line ", remark.cell.line, ", place ",
                             remark.cell.order, ": ", remark.text, ".");
    }
    if (auto* screen = dynamic_cast<tarvex::SceneGraphPainter*>(painter())) screen->active = true;
    // The ball types and the listener are in place before the grid is built, so that a ball
    // generated during the build is already equipped by bubbleSettings().
    for (const auto& process : ballTypes_) addProcess(process);
    addListener(tarvex::EngineEvents::ON_BUBBLE_GENERATION, {this, &Game::bubbleSettings});
    addLevelProcesses(true, mode);

    definition.roofYOffset = roofOffset;
    GridComponent* grid = AimAndShoot::buildLevel(definition, mode == tarvex::LevelMode::WHEEL);
    if (!grid) throw platform::ThrowError("The level has ended while it was built.");
    // Set before the second group of processes is added. A process that reads game()->grid() in
    // its start(), as SurpriseProcess does, has to belong to that group.
    grid_ = grid->owner();
    if (auto* topLine = getProcess<TopLineFiller>()) topLine->setGoal(definition.level().gaps);
    addLevelProcesses(false, mode);

    cannon_ = spawn();
    girl_ = spawn();
    boy_ = spawn();
    getProcess<SlingshotProcess>()->mutate(cannon_.get());
    getProcess<tarvex::AimProcess>()->mutate(cannon_.get());
    // The aim line starts paused; setControl(true) resumes it.
    addProcess<TravelersProcess>(1)->pause();
    getProcess<KessuGirlProcess>()->mutate(girl_.get());
    getProcess<KessuBoyProcess>()->mutate(boy_.get());
    // Writes into the cannon's CannonComponent, so it must come after the cannon has been set up
    // above.
    chooseSortMethod(definition.level().sort);
    return grid;
}

void Game::chooseSortMethod(std::string_view sort) {
    auto& method = cannon()->get<CannonComponent>()->sortMethod;
    if (sort == AmmoSortMode::UNREPEATABLE) {
        method = [this](const Entity* before, BubbleVarsComponent* vars) {
            const auto* last = before ? before->get<BubbleVarsComponent>() : nullptr;
            // Draws until the colour differs from that of the ball before. With a single colour
            // left this could not end, hence the test of the count; repeats are allowed then.
            do {
                vars->color = colors()->getColorIndex(colors()->getRandomColor());
            } while (last && vars->color == last->color && colors()->count() > 1);
            vars->type = BubbleType::SIMPLE;
        };
    } else if (sort == AmmoSortMode::ROYGBIV) {
        method = [this](const Entity* before, BubbleVarsComponent* vars) {
            const auto* last = before ? before->get<BubbleVarsComponent>() : nullptr;
            vars->type = BubbleType::SIMPLE;
            vars->color = colors()->getColorIndex(colors()->getRandomColor());
            // The first ball keeps its random colour. Without any colours the search below would
            // find no named slot and would not end, so it is left out.
            if (!last || colors()->count() == 0) return;
            int slot = last->color;
            do {
                // Walks the slots in a circle past those without a name. With 5 slots and slot 4
                // empty, 3 is followed by 0. If only one colour is left, the walk comes back to
                // it, and after a ball without a colour (-1) it begins at slot 0.
                slot = (slot + 1) % colors()->slots();
            } while (colors()->getColorName(slot).empty());
            vars->color = slot;
        };
    } else {
        method = nullptr;
    }
}

std::optional<platform::Point> Game::goalIconPosition() const {
    const Value& place = config()[GameRoomProxy::SPEC_VALUES][GameRoomProxy::GOAL_PANEL_ICON_POSITION];
    // Empty until a view has handed over the place through GameRoomProxy::writeToConfig(), so
    // callers must be ready for no position.
    if (!place.isSet()) return {};
    return platform::Point{place.number("x"), place.number("y")};
}

// ---- Play ----

void Game::update() {
    // Counted before the processes run, so playTime() already includes the present frame in their
    // updates.
    ++frames_;
    AimAndShoot::update();
}

int Game::ammo() const { return cannon_ ? cannon_->get<CannonComponent>()->ammo : 0; }

bool Game::ballsAtWork() const {
    if (hasProcess<PenguinBoosterProcess>()) return true;
    // Only the types that call themselves core are asked; work of the others does not count here.
    return std::ranges::any_of(ballTypes_, [](const auto& type) { return type->core() && type->atWork(); });
}

AudioProcess* Game::audio() const { return getProcess<AudioProcess>(); }

void Game::setControl(bool on) {
    // The wish is kept even when there is no slingshot to apply it to.
    control_ = on;
    auto* sling = cannon_ ? cannon_->get<SlingshotComponent>() : nullptr;
    if (!sling) return;
    auto* line = getProcess<TravelersProcess>();
    if (on) {
        // Releases only the block under the CONTROL key. One that SurpriseProcess has set under
        // its own key is that process's to lift.
        sling->activate(AimBreaker::CONTROL);
        line->resume();
    } else {
        sling->deactivate(AimBreaker::CONTROL);
        line->pause();
    }
}

void Game::bubbleSettings(Entity* entity) {
    if (SnowballProcess::isFrozen(entity)) return;
    // Either checkBubble() or mutate() of a type may destroy the ball, so it is tested before each
    // of them. The loop does not stop at the first match: several types may equip the same ball.
    const tarvex::Weak<Entity> bubble(entity);
    for (const auto& process : ballTypes_) {
        if (!bubble) return;
        if (process->checkBubble(entity) && bubble) process->mutate(entity);
    }
}

void Game::renewColor(Entity* bubble) {
    auto* vars = bubble->get<BubbleVarsComponent>();
    // A ball without a colour, or with one that still has a name, stays as it is. An empty name
    // marks a colour that is no longer in play.
    if (vars->color < 0 || !colors()->getColorName(vars->color).empty()) return;
    vars->color = colors()->getColorIndex(colors()->getRandomColor());
    // Sends the ball through bubbleSettings() again, so that its types see the new colour.
    dispatch(tarvex::EngineEvents::ON_BUBBLE_GENERATION, bubble);
}

// Boosters that are shot, and plain balls, go into the cannon's queue; the three that work from
// the field replace a ball of the grid instead. For any other type the ball is destroyed, even one
// the caller passed in, and the result is null.
Entity* Game::addBubble(int type, std::string_view color, Entity* bubble, int stackPosition) {
    if (!bubble) {
        bubble = spawn();
        getProcess<tarvex::BubblesProcess>()->mutate(bubble);
    }
    auto* vars = bubble->retrieve<BubbleVarsComponent>();
    vars->color = colors()->getColorIndex(color);
    // Nobody could shoot a plain ball without a colour.
    vars->type = type == BubbleType::SIMPLE && vars->color < 0 ? BubbleType::SIMPLE_RANDOM : type;
    switch (type) {
        case BubbleType::SIMPLE:
        case BubbleType::SIMPLE_RANDOM:
        case BubbleType::TURTLE:
        case BubbleType::FROG:
        case BubbleType::SNOWBALL:
            break;
        case BubbleType::LINE_BLAST:
        case BubbleType::FISH_HEDGEHOG:
        case BubbleType::MILL:
            return placeInGrid(bubble);
        default:
            bubble->destroy();
            return nullptr;
    }
    bubbleSettings(bubble);
    auto* queue = cannon_->get<CannonComponent>();
    // A position of -1 stands for the end of the queue.
    queue->addBullet(bubble, stackPosition == -1 ? queue->ammo : stackPosition);
    // The first two places are the ones on show, in the cannon and with the girl, so both are
    // charged anew. A ball further back is taken out of the scene until its turn.
    if (stackPosition == 0 || stackPosition == 1) {
        getProcess<SlingshotProcess>()->chargeTargetIn(cannon());
        getProcess<KessuGirlProcess>()->chargeTargetIn(kessuGirl());
    } else {
        painter()->removeChild(bubble);
    }
    return bubble;
}

Entity* Game::placeInGrid(Entity* bubble) {
    auto* grid = grid_->get<GridComponent>();
    const double visible = gridProcess()->visibleLines(), width = gridProcess()->maxLineLength();
    const platform::Rect band{0, grid->linesCount() - visible + 1, width, visible};
    // The draws are random and may hit the same ball twice, so their number is limited. When no
    // draw yields a ball that may go, the new one is destroyed and the caller gets null.
    for (int draw = 0; draw < replacementDraws; ++draw) {
        const GridItemComponent* drawn = grid->getRandomItem(band);
        if (!drawn) break;
        Entity* former = drawn->owner();
        // The cell is noted before the former ball leaves the grid, because its item may not be
        // asked for its place afterwards.
        const int line = drawn->line(), order = drawn->order();
        // Balls of a group, balls of the roof and keys keep their places; another draw follows.
        if (former->has<tarvex::GroupItemComponent>() || former->has<tarvex::RoofBobbleComponent>() ||
            drawn->type() == BubbleType::KEY) {
            continue;
        }
        gridProcess()->removeBubbleFromGrid(grid, former);
        gridProcess()->addBubbleToGrid(bubble, grid, line, order);
        bubbleSettings(bubble);
        return bubble;
    }
    bubble->destroy();
    return nullptr;
}

void Game::removeFirstBubble(const Class* worn) {
    auto* queue = cannon_->get<CannonComponent>();
    // Without a class the ball in the cannon goes. With one, the search walks from the front to
    // the first ball that has the component, but stops at the last place in any case: in a queue
    // of 3 with no match, the ball at place 2 is removed.
    int place = 0;
    while (worn && place < queue->queueLength() - 1 && !queue->getBubbleAt(place)->has(*worn)) ++place;
    if (Entity* bubble = queue->removeBubbleAt(place)) bubble->destroy();
    // The queue has moved up, so the cannon and the girl are both given their balls anew, and the
    // listeners of AMMO hear of the change.
    getProcess<SlingshotProcess>()->chargeTargetIn(cannon());
    getProcess<KessuGirlProcess>()->chargeTargetIn(kessuGirl());
    dispatch(tarvex::EngineEvents::AMMO, cannon());
}

// ---- The end ----

void Game::startRiotOfColors(const tarvex::EventBus::Listener& onRiotComplete) {
    // The listener and the winning effect are in place before the balls are dropped below, so that
    // neither misses the first of them.
    addListener(MechanicsEvents::BUBBLES_OVER_GOAL, onRiotComplete);
    removeProcess<RiotOfColorsProcess>();  // the feast has its lights
    addProcess<LevelWinEffectProcess>();
    dispatch(MechanicsEvents::DROP_ALL_BUBBLES);
    // Ends a surprise that may be running: its end() puts out the lights, fades the darkness and
    // frees the slingshot.
    removeProcess<SurpriseProcess>();
    playSound(Sounds::SOUND_INGAME_DONETASK);
    gridProcess()->dropAllBubbles();
}

void Game::reset() {
    frames_ = 0;
    // Marked before any process is removed, because an end() may ask for it, as
    // CursorKillerProcess does to leave the painter and the cannon alone.
    resetProcessing_ = true;
    AimAndShoot::reset();
    // Rows of every mode are taken out, since the mode of the finished level is not kept here.
    for (const auto* rows : {&GameProcesses::beforeGrid(), &GameProcesses::afterGrid()}) {
        for (const GameProcesses::Row& row : *rows) removeProcess(row.its);
    }
    for (const GameProcesses::Booster& booster : GameProcesses::boosters()) removeProcess(booster.its);
    for (const Class* type : GameProcesses::onDemand()) removeProcess(*type);
    // Only the running processes are removed. The types themselves stay in ballTypes_ for the next
    // level.
    for (const auto& process : ballTypes_) removeProcess(process->exactClass());
    scenario.clear();
    graphics_ = nullptr;
}

Ref<Process> Game::createBubbleOverGoal() { return platform::make<BubbleOverGoal>(); }

void Game::destroyGridGoals() {
    removeProcess<BubbleOverGoal>();
    removeProcess<AnchorAlone>();
}

platform::Object* Game::specialBallOf(Entity* ball) {
    for (const auto& type : ballTypes_) {
        // The first type in the order of ballTypes_ that knows the ball answers for it.
        if (platform::Object* special = type->specialBallOf(ball)) return special;
    }
    return nullptr;
}

// ---- For the debug console ----

void Game::throwBubbles(int maxLine) {
    auto* grid = grid_->get<GridComponent>();
    grid->forEachItem([&](const GridItemComponent* item) {
        // Line maxLine itself stays; only the lines after it are cleared.
        if (item->line() > maxLine) gridProcess()->removeBubbleFromGrid(grid, item->owner());
    });
}

std::string Game::getGridMapInfo() const {
    const auto* grid = grid_->get<GridComponent>();
    Value lines = Value::object();
    for (int line = 0; line < grid->linesCount(); ++line) {
        Value& cells = lines.edit(std::to_string(line));
        // A line without balls remains null in the output; the first ball turns it into a list.
        cells = nullptr;
        grid->forEachLine(line, [&cells](const GridItemComponent* item) {
            // Empty cells are filled with null, so that the index in the list equals the place in
            // the line: balls at 0 and 3 give ball, null, null, ball. This relies on the items
            // coming in ascending order.
            if (!cells.isList()) cells = Value::list();
            while (cells.size() < static_cast<std::size_t>(item->order())) cells.push(nullptr);
            Value ball = Value::object({{"type", item->type()}, {"color", item->color()}});
            if (!item->modifiers()->empty()) {
                for (const std::string& modifier : *item->modifiers()) ball.edit("modifiers").push(modifier);
            }
            cells.push(ball);
        });
    }
    return "Grid map:\n" + platform::toJson(lines) + "\nCore:\n" + platform::toJson(debugInfo());
}

}  // namespace game
