/*
 * Plays the game as a person would: looks for things among what is drawn, taps only where a touch
 * would arrive, and waits by letting the game's own time pass. The constructor sets the clock and
 * the content, writes a saved state, sets up the outside world, starts the game and goes on to the
 * first screen. Waits that fail end in giveUp, which tells what was on the screen. Errors in the
 * log are collected by onLogLine and thrown by afterStep. A restart rebuilds the application in
 * place, while the files, the clock and the outside world carry on.
 */
#include "support/player.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <optional>
#include <stdexcept>

#include "game/dataBase/common/user_control.h"
#include "game/httpProtocol/saved_state.h"
#include "game/views/preloader.h"
#include "game/views/windows/dailyBonus/daily_bonus_window.h"
#include "game/views/windows/rewards/reward_windows.h"
#include "game/views/windows/settings/consent_window.h"
#include "platform/app/codec.h"
#include "platform/app/timers.h"
#include "platform/scene/text.h"
#include "support/drawn.h"
#include "tarvex/framework/windows/window_base_mediator.h"
#include "tarvex/utils/components/button_component.h"
#include "tarvex/utils/log.h"

using game::LocalState;
using platform::Clock;
using platform::DisplayObject;
using platform::Files;
using platform::Point;
using platform::Rect;
using platform::Renderer;
using platform::Value;

namespace {

// Turns seconds into steps of the game: wait(0.5) runs 30.
constexpr int stepsASecond = 60;

// ---- The saved state ----

int scoreFor(const std::string& level, int stars) {
    const Value design = contentFile("levels/" + level + ".json");
    // The list starts with the score for one star, so 3 stars read index 2, and `stars` must be at
    // least 1.
    return design["level"]["starlevel"].at(static_cast<std::size_t>(stars - 1)).asInt();
}

void winLevels(LocalState& state, const Saved& saved) {
    // The level itself stays unwon: for 5, levels 1 to 4 get scores and stars, and level 5 is the
    // open one.
    for (int number = 1; number < saved.level; ++number) {
        const std::string level = "level_" + std::to_string(number);
        state.setLevelScore(level, scoreFor(level, saved.stars));
        state.setStars(level, saved.stars);
    }
    // A number beyond the last level means that all are won; the last one then stays the open
    // level.
    state.curentOpenLevelAlias = "level_" + std::to_string(std::min(saved.level, state.worldLevelCount()));
    state.curentWorldEpisode = state.getWorldEpisodeData(state.curentOpenLevelAlias).text("alias");
    for (const Value& booster : state.cms["items"]["items"].items()) {
        // A booster that unlocks at level 5 is in the bag from `saved.level` 6 on, when that level
        // has been won.
        if (game::aliasNumber(booster.text("unlock")) < saved.level) {
            state.addItem({booster.text("alias"), booster.integer("count")});
        }
    }

    for (int number = 1; number < saved.moonLevel; ++number) {
        const std::string level = "moon_" + std::to_string(number);
        // The moon keeps only a score for each level, so no stars are set here.
        state.moonResults[level] = scoreFor(level, saved.stars);
    }
    state.curentOpenMoonLevelAlias =
        "moon_" + std::to_string(std::min(saved.moonLevel, state.moonLevelCount()));
    state.curentMoonEpisode = state.getMoonEpisodeData(state.curentOpenMoonLevelAlias).text("alias");
}

void writeState(const Saved& saved) {
    const Value rules = contentFile("offline/cms.json");
    LocalState state;
    // Must come before winLevels, which reads the level counts, the episodes and the boosters from
    // it.
    state.cms = rules;
    state.begin(Clock::epochMs());
    winLevels(state, saved);
    // Set after begin and winLevels, so the numbers the test asks for win over whatever those have
    // put there.
    state.lives = saved.lives;
    state.balloons = saved.balloons;
    state.coins = saved.coins;
    state.feather = saved.feathers;
    if (saved.tutorialsDone) {
        // With all steps noted as done and the consent marked as shown, neither should come
        // between the test and the screen it wants.
        for (const Value& step : rules["tutorial"]["steps"].items())
            state.tutorials.push_back(step.text("alias"));
        state.privacyConsentShowed = true;
    }
    if (saved.connected) state.fbId = contentFile("settings/practice.json")["player"].text("id");
    // Comes last, so that a test can override anything set above.
    if (saved.also) saved.also(state);
    Files::replace(Player::stateFile(), platform::toAmf(game::SavedState::write(state, Clock::epochMs())));
}

// ---- The screen ----

bool isOnScreen(const DisplayObject& view) {
    const Rect place = view.getBounds(nullptr);
    const Renderer& renderer = *Renderer::current();
    // A part of it is enough, but touching the edge is not: at x = -50 a width of 50 is outside,
    // and 51 is inside. Things without width do not count.
    return place.width > 0 && place.x + place.width > 0 && place.y + place.height > 0 &&
           place.x < renderer.stageWidth() && place.y < renderer.stageHeight();
}

/// The topmost first.
std::vector<DisplayObject*> onScreen(std::string_view path) {
    std::vector<DisplayObject*> drawn;
    if (Renderer::current()) collectDrawn(*Renderer::current()->stage(), drawn);
    std::erase_if(drawn, [&](const DisplayObject* view) {
        return !Player::hasPath(*view, path) || !isOnScreen(*view);
    });
    // What is drawn last lies on top, so the order of drawing is turned round.
    std::ranges::reverse(drawn);
    return drawn;
}

std::string textsIn(DisplayObject& view, std::string_view between) {
    std::vector<DisplayObject*> drawn;
    collectDrawn(view, drawn);
    std::string texts;
    for (const DisplayObject* one : drawn) {
        const auto* field = dynamic_cast<const platform::TextField*>(one);
        // Empty fields and those outside the stage would only add separators to the text.
        if (!field || field->text().empty() || !isOnScreen(*field)) continue;
        texts.append(texts.empty() ? "" : between).append(field->text());
    }
    return texts;
}

Point middleOf(const DisplayObject& view) {
    const Rect place = view.getBounds(nullptr);
    return {place.x + place.width / 2, place.y + place.height / 2};
}

bool reaches(Point point, const DisplayObject& view) {
    const Renderer& renderer = *Renderer::current();
    // A finger cannot touch outside the stage, even where a view reaches beyond it.
    if (point.x < 0 || point.y < 0 || point.x >= renderer.stageWidth() || point.y >= renderer.stageHeight()) {
        return false;
    }
    // The hit is often a picture or a text inside a button, so its parents are searched as well. A
    // view that is covered by something else is not among them.
    for (const DisplayObject* hit = renderer.stage()->hitTest(point); hit; hit = hit->parent()) {
        if (hit == &view) return true;
    }
    return false;
}

GameScreen::Window windowWanted() {
    // Pictures need a window, if a hidden one. It is enough that the variable is set, whatever its
    // value.
    return std::getenv("PICTURES") ? GameScreen::Window::hidden : GameScreen::Window::none;
}

}  // namespace

Value contentFile(const std::string& name) {
    const auto bytes = Files::read(Files::contentFolder() / name);
    if (!bytes) throw std::runtime_error("the content has no " + name);
    return platform::parseJson(std::string(bytes->begin(), bytes->end()));
}

int lastLevel(bool moon) {
    LocalState state;
    state.cms = contentFile("offline/cms.json");
    return moon ? state.moonLevelCount() : state.worldLevelCount();
}

int refillCost(bool moon) {
    return contentFile("offline/cms.json")["game_config"][moon ? "balloon" : "lives"].integer("buyCost");
}

// The order matters. The log is heard before anything can fail, the clock and the content are set
// before writeState reads them, and the outside world stands before the game starts.
Player::Player(const Saved& saved, Where where)
    : GameScreen(windowWanted()),
      expected_(saved.errors),
      dailyBonus_(saved.dailyBonus),
      thanks_(saved.thanks) {
    surroundings_.logListener = tarvex::log::Listener::unowned([this](const std::vector<std::string>* parts) {
        if (parts) onLogLine(*parts);
    });
    tarvex::log::addLogListener(surroundings_.logListener);
    Clock::setEpochMs(firstDate);
    Files::setContentFolder(saved.content);
    setenv("LANG", saved.language.c_str(), 1);
    // For level 0 no state is written, and the game starts with what it finds.
    if (saved.level > 0) writeState(saved);
    // A connected player needs the server as well, even if the test does not ask for it.
    if (saved.online || saved.connected) outside.useServer();
    if (saved.connected) outside.connect();
    // Runs after the state is written and just before the start. So DamagedContent can swap the
    // content folder here, and the saved state still comes from the sound content.
    if (saved.around) saved.around(outside);
    start();
    outside.onStart();
    if (saved.plays) play(where);
}

Player::~Player() noexcept(false) {
    // Errors logged since the last check still fail the test, which is why this destructor may
    // throw. While another exception is on its way a second one would end the program.
    if (std::uncaught_exceptions() == 0) afterStep();
}

// Being a member's destructor, it also runs when the Player's constructor throws, where ~Player
// would not. So the next test does not inherit this one's clock, content, language or listener.
Player::Surroundings::~Surroundings() {
    tarvex::log::removeLogListener(logListener);
    Clock::setEpochMs(-1);
    Files::setContentFolder({});
    unsetenv("LANG");
}

void Player::play(Where where) {
    const auto starting = [this] { return facade.view.has<game::PreloaderRenderMediator>(); };
    const auto offersPlay = [this] {
        auto* button = dynamic_cast<tarvex::Composition2D*>(visible("btnPlay"));
        // A view of that name counts only once it has its button component.
        return button && button->hasComponent<tarvex::ButtonComponent>();
    };
    // A connected player's reload may be over already.
    if (!stepUntil(starting, 3) && !facade.model.has<game::CommonProxy>())
        giveUp("the game does not start", where);
    // The preloader either ends by itself or waits for a tap on Play; both are accepted here, and
    // the tap follows only in the second case.
    waitUntil([&] { return !starting() || offersPlay(); }, 60, where);
    if (starting()) tap("btnPlay", where);
    if (!stepUntil([&] { return !starting(); }, 60)) giveUp("the first screen does not come", where);
    // Unless the test wants them, these two are removed as soon as the first screen is there, so
    // that they do not get in the way of its taps.
    if (!dailyBonus_) facade.view.del<game::DailyBonusMediator>();
    if (!thanks_) facade.view.del<game::GoodJobMediator>();
    if (facade.view.has<game::InfoWindowMediator>()) tap("btnAccept", where);
}

platform::Path Player::stateFile() {
    // The name comes from the content, so the content folder has to be set first.
    return Files::privateFolder() / contentFile("config.json").text("appName");
}

// ---- His fingers ----

void Player::tap(std::string_view name, Where where) {
    const auto reachable = [&] { return canTap(name); };
    if (!stepUntil(reachable, 10)) {
        // Two failures are told apart: nothing of that name is on the screen, or it is there but
        // something else takes the touch. For the latter the message names what lies over its
        // middle.
        const DisplayObject* view = visible(name);
        if (!view) giveUp("there is no \"" + std::string(name) + "\" on the screen", where);
        const std::string cover = pathOf(Renderer::current()->stage()->hitTest(middleOf(*view)));
        giveUp("\"" + std::string(name) + "\" takes no touch: it goes to " + cover, where);
    }

    // Some things never rest; he taps those as they pass.
    constexpr int calmSteps = 6;
    Point last;
    int calm = 0;
    const auto rests = [&] {
        const std::optional<Point> place = placeToTap(name);
        const bool still = place && std::hypot(place->x - last.x, place->y - last.y) < 0.5;
        // Six steps in a row, a tenth of a second, must pass with less than half a unit of
        // movement and with user control on. A single step that fails starts the count again.
        calm = still && game::CommonProxy::userControlEnable() ? calm + 1 : 0;
        last = place.value_or(last);
        return calm >= calmSteps;
    };
    stepUntil(rests, 3);
    // Two quick taps would be one wish.
    constexpr int twoWishesMs = 500;
    // Shared by all players of the test program, so it outlives a restart. The distance is taken
    // without its sign, because the clock may stand earlier than the last tap.
    static std::int64_t tappedAt = -twoWishesMs;
    stepUntil([] { return std::abs(Clock::now() - tappedAt) > twoWishesMs; }, 1);
    // Looked up again, because the thing may have moved or gone during the waits.
    const std::optional<Point> place = placeToTap(name);
    if (!place) giveUp("\"" + std::string(name) + "\" has gone before he could tap it", where);
    tap(*place);
    tappedAt = Clock::now();
}

bool Player::canTap(std::string_view name) { return placeToTap(name).has_value(); }

std::optional<Point> Player::placeToTap(std::string_view name) {
    // When several have the name, the topmost one that can be reached is taken, not simply the
    // topmost.
    for (const DisplayObject* view : onScreen(name)) {
        if (const auto place = placeToTap(*view)) return place;
    }
    return std::nullopt;
}

std::optional<Point> Player::placeToTap(const DisplayObject& view) {
    // The middle is tried first, then the quarters, then the rim, which finds a place on a thing
    // that is partly covered. For one that is 100 wide at x = 200 the columns are 250, 225, 275,
    // 203 and 297.
    constexpr std::array shares{0.5, 0.25, 0.75, 0.03, 0.97};
    const Rect place = view.getBounds(nullptr);
    for (const double down : shares) {
        for (const double across : shares) {
            const Point point{place.x + place.width * across, place.y + place.height * down};
            if (reaches(point, view)) return point;
        }
    }
    return std::nullopt;
}

void Player::swipe(Point from, Point to, double seconds) {
    // At least one move is sent, however short the time. Half a second gives 30, and the last lies
    // exactly on `to`.
    const int steps = std::max(static_cast<int>(seconds * stepsASecond), 1);
    touch(platform::TouchPhase::began, from);
    for (int step = 1; step <= steps; ++step) {
        touch(platform::TouchPhase::moved, from + (to - from) * (static_cast<double>(step) / steps));
    }
    touch(platform::TouchPhase::ended, to);
}

// ---- His eyes ----

bool Player::hasPath(const DisplayObject& view, std::string_view path) {
    if (view.name() == path) return true;
    // The last part of the path must be the view's own name, and the rest is sought among its
    // parents. "card.btnContinue" fits a btnContinue with a "card" anywhere above it, so views in
    // between need not be named.
    if (view.name().empty() || !path.ends_with("." + view.name())) return false;
    path.remove_suffix(view.name().size() + 1);
    for (const DisplayObject* above = view.parent(); above; above = above->parent()) {
        if (hasPath(*above, path)) return true;
    }
    return false;
}

DisplayObject* Player::visible(std::string_view name) {
    const auto found = onScreen(name);
    // The topmost of that name, or null. It may still be covered; canTap tells whether a touch
    // would arrive.
    return found.empty() ? nullptr : found.front();
}

std::string Player::text(std::string_view name, Where where) {
    DisplayObject* const view = visible(name);
    if (!view) giveUp("there is no \"" + std::string(name) + "\" on the screen", where);
    return textsIn(*view, " ");
}

// Each text field is a line of its own here, so words that are spread over two fields are not
// found.
bool Player::reads(std::string_view words) {
    return Renderer::current() &&
           textsIn(*Renderer::current()->stage(), "\n").find(words) != std::string::npos;
}

std::string Player::windows() {
    std::string names;
    for (const auto& mediator : facade.view.all()) {
        const auto* window = dynamic_cast<tarvex::WindowBaseMediator*>(mediator.get());
        if (window && isUp(window->exactClass())) names += (names.empty() ? "" : " ") + window->name();
    }
    return names;
}

bool Player::isUp(const platform::Class& screen) {
    platform::Mediator* const mediator = facade.view.get(screen);
    const auto* window = dynamic_cast<tarvex::WindowBaseMediator*>(mediator);
    // A window must hang on the stage and not be hidden; for other screens it is enough that the
    // mediator exists.
    return window ? window->display() && window->display()->stage() && !window->hidden : mediator != nullptr;
}

void Player::picture(const std::string& name) {
    // Without a window there is nothing to draw with, and the call does nothing, so tests may ask
    // for pictures at any time.
    if (!application.stage().gpu()) return;
    application.draw();
    const platform::Path file = Files::contentFolder().parent_path() / "pictures" / (name + ".png");
    if (!Files::replace(file, platform::encodePng(application.picture()))) {
        throw std::runtime_error("cannot write " + file.string());
    }
}

// ---- His patience ----

void Player::wait(double seconds) { run(static_cast<int>(std::lround(seconds * stepsASecond))); }

void Player::waitUntil(const std::function<bool()>& condition, int seconds, Where where) {
    if (!stepUntil(condition, seconds)) giveUp("he has waited in vain", where);
}

void Player::waitForText(std::string_view words, Where where) {
    if (!stepUntil([&] { return reads(words); }))
        giveUp("\"" + std::string(words) + "\" does not come", where);
}

void Player::waitForScreen(const platform::Class& screen, bool up, Where where) {
    // "Gone" is stricter than not up: a hidden window still has its mediator and keeps him
    // waiting.
    const auto done = [&] { return up ? isUp(screen) : !facade.view.get(screen); };
    // A window that has come gets one second more. The condition is then tested again, because the
    // window may have closed in that time.
    if (stepUntil(done) && dynamic_cast<tarvex::WindowBaseMediator*>(facade.view.get(screen))) wait(1);
    if (!done()) giveUp(std::string(screen.name) + (up ? " does not come" : " does not go"), where);
}

// ---- Time ----

void Player::idle(int seconds) {
    // Time passes in leaps of a second, without the steps between them, so long waits are cheap.
    // The clock moves before the timers, which thus see the new time, and one step at the end lets
    // the game catch up.
    for (int i = 0; i < seconds; ++i) {
        Clock::advance(1000);
        platform::Timers::advance(1000);
        platform::Background::finish();
    }
    run(1);
}

void Player::sleep(std::int64_t seconds) {
    // Only the date jumps ahead; unlike idle, no timers are run for the time slept.
    Clock::setEpochMs(Clock::epochMs() + seconds * 1000);
    wait(1);
}

void Player::background(std::int64_t seconds, Where where) {
    application.stage().deactivated.dispatch();
    // The application may end while it is away. The seconds left are then passed on: of 100, after
    // an end at 30, the other 70 go by before the restart.
    for (; seconds > 0 && !application.ending(); --seconds) {
        Clock::advance(1000);
        platform::Timers::advance(1000, true);
    }
    if (application.ending()) return killAndRestart(seconds, where);
    application.stage().activated.dispatch();
    run(1);
}

void Player::restart(std::int64_t secondsLater, Where where) {
    // The game hears that it is being left, as in background, before it is stopped.
    application.stage().deactivated.dispatch();
    killAndRestart(secondsLater, where);
}

void Player::killAndRestart(std::int64_t secondsLater, Where where) {
    stop();
    Clock::setEpochMs(Clock::epochMs() + secondsLater * 1000);
    // Asked before the application is destroyed, so that the new one gets the same kind of window.
    const Window window = application.stage().gpu() ? Window::hidden : Window::none;
    // The old application has to be gone completely before the new one is built in the same place.
    std::destroy_at(&application);
    std::construct_at(&application, window);
    start();
    outside.onStart();
    play(where);
}

// ---- The log ----

void Player::onLogLine(const std::vector<std::string>& parts) {
    std::string line;
    for (const std::string& part : parts) line += part;
    log_ += line + "\n";
    // An expected error is any part of the line, so an empty one, as DamagedContent gives, allows
    // them all.
    const auto allows = [&](const std::string& part) { return line.find(part) != std::string::npos; };
    // Only noted here, so that no exception passes through the game code that writes the log;
    // afterStep throws it.
    if (line.starts_with("ERROR:") && std::ranges::none_of(expected_, allows)) unexpected_ += "\n" + line;
}

void Player::afterStep() {
    // The text is emptied as it is thrown, so the same errors are not reported a second time by
    // the destructor.
    if (!unexpected_.empty())
        throw std::runtime_error("the log has an error:" + std::exchange(unexpected_, {}));
}

// Never returns; tap relies on that when it uses the view or the place after its check.
void Player::giveUp(const std::string& why, Where where) {
    picture("given-up");
    const std::string texts = Renderer::current() ? textsIn(*Renderer::current()->stage(), " | ") : "";
    throw std::runtime_error(where.text() + ": " + why + "\n  windows: " + windows() + "\n  texts: " + texts);
}
