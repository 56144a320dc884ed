#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "game/httpProtocol/offline_proxy.h"
#include "platform/core/place.h"
#include "support/game_screen.h"
#include "support/outside.h"

/// What the player has reached when a test begins: `Player player({.level = 26, .lives = 3});`
struct Saved {
    /// The open level; all before it are won, and the boosters that they bring are his. 0: the game has never
    /// run on this device.
    int level = 2;
    int stars = 3;  // in each level won
    int moonLevel = 1;
    int lives = 5;
    int balloons = 5;
    int coins = 100;
    int feathers = 0;
    /// Every step of the tutorial is done, and the terms are accepted.
    bool tutorialsDone = true;
    std::string language = "en";
    /// Whatever else he has: `[](game::LocalState& state) { state.chests = {"episode_1"}; }`
    std::function<void(game::LocalState&)> also{};

    /// The practice server answers.
    bool online = false;
    /// Online, and logged in with the birds.
    bool connected = false;
    /// False: the window of the daily bonus goes unseen at every start, and the bonus is not taken.
    bool dailyBonus = false;
    /// False: the window that thanks him for connecting goes unseen. The coins are paid all the same.
    bool thanks = false;
    /// Whatever else is so before the start: `[](test::Outside& outside) { outside.fault("auth", "garbage");
    /// }`
    std::function<void(test::Outside&)> around{};

    /// What he plays; empty: the game's own (see content_copy.h).
    platform::Path content{};
    /// False: he stays on the start screen, until `play`.
    bool plays = true;
    /// Parts of the error lines that the start may write.
    std::vector<std::string> errors{};
};

/// A file of the game's content: "offline/cms.json".
platform::Value contentFile(const std::string& name);
/// The number of the earth's last level, or of the moon's: `Player player({.level = lastLevel()});`
int lastLevel(bool moon = false);
/// The price of new lives, or of new balloons.
int refillCost(bool moon = false);

/// Somebody who plays the whole game, and knows only what is on the screen. What he cannot do (a button that
/// is missing or covered, a window that does not come), and any error line in the log that was not expected,
/// throws, and so fails the test.
///
/// Things on the screen are found by name; "panel.btnOk" is a "btnOk" anywhere inside a "panel".
class Player : public GameScreen {
public:
    using Where = platform::Place;
    /// When every test begins: a Tuesday at noon, UTC.
    static constexpr std::int64_t firstDate = 1'773'144'000'000;

    /// Starts the game, taps Play and waits for the first screen.
    explicit Player(const Saved& saved = {}, Where where = Where::here());
    ~Player() noexcept(false) override;

    /// From the start screen (also that of a reload) to the first screen.
    void play(Where where = Where::here());

    // His fingers
    using GameScreen::tap;
    /// Waits until the thing can be reached and has come to rest, and taps it.
    void tap(std::string_view name, Where where = Where::here());
    bool canTap(std::string_view name);
    /// A place where a finger meets the thing itself: its middle, or else nearer to an edge.
    static std::optional<platform::Point> placeToTap(std::string_view name);
    static std::optional<platform::Point> placeToTap(const platform::DisplayObject& view);
    void swipe(platform::Point from, platform::Point to, double seconds = 0.3);

    // His eyes
    static bool hasPath(const platform::DisplayObject& view, std::string_view path);
    /// The topmost thing of this name that is drawn within the screen; null when there is none.
    platform::DisplayObject* visible(std::string_view name);
    /// The texts inside a thing, joined by blanks.
    std::string text(std::string_view name, Where where = Where::here());
    /// Whether a text on the screen contains these words.
    bool reads(std::string_view words);
    /// The names of the windows on the screen, joined by blanks.
    std::string windows();
    template <class Screen>
    bool sees() {
        return isUp(platform::classOf<Screen>());
    }
    /// With PICTURES=1 in the environment the game is drawn, and this writes build/pictures/NAME.png.
    void picture(const std::string& name);

    // His patience
    /// Every step of so many seconds.
    void wait(double seconds);
    void waitUntil(const std::function<bool()>& condition, int seconds = 20, Where where = Where::here());
    void waitForText(std::string_view words, Where where = Where::here());
    /// A window or a screen; a window has had a second to open.
    template <class Screen>
    Screen& waitFor(Where where = Where::here()) {
        waitForScreen(platform::classOf<Screen>(), true, where);
        return *facade.view.get<Screen>();
    }
    template <class Screen>
    void waitUntilGone(Where where = Where::here()) {
        waitForScreen(platform::classOf<Screen>(), false, where);
    }

    // Time
    /// The game runs, but only its clocks and timers are stepped: hours take a moment.
    void idle(int seconds);
    /// The machine sleeps: only the date moves on. Then the game runs for a second.
    void sleep(std::int64_t seconds);
    /// The game stands in the background. When it ends there, he starts it again.
    void background(std::int64_t seconds, Where where = Where::here());
    /// He closes the game, and plays again after so many seconds.
    void restart(std::int64_t secondsLater = 0, Where where = Where::here());
    /// The same, but the game gets no chance to save.
    void killAndRestart(std::int64_t secondsLater = 0, Where where = Where::here());

    // Behind the screen
    test::Outside outside{folder / "player"};
    game::OfflineProxy& state() const { return game::OfflineProxy::get(); }
    static platform::Path stateFile();
    template <class Proxy>
    Proxy& proxy() const {
        return *facade.model.get<Proxy>();
    }
    /// Error lines that contain this do not fail the test.
    void expectError(std::string part) { expected_.push_back(std::move(part)); }
    /// Whether any line of the log has contained this.
    bool logged(std::string_view part) const { return log_.find(part) != std::string::npos; }

private:
    void afterStep() override;
    void onLogLine(const std::vector<std::string>& parts);
    bool isUp(const platform::Class& screen);
    void waitForScreen(const platform::Class& screen, bool up, Where where);
    [[noreturn]] void giveUp(const std::string& why, Where where);

    /// What the test changes in the process, and gives back.
    struct Surroundings {
        platform::Callback<const std::vector<std::string>*> logListener;
        ~Surroundings();
    };

    std::vector<std::string> expected_;
    bool dailyBonus_, thanks_;
    std::string unexpected_;
    std::string log_;
    Surroundings surroundings_;
};
