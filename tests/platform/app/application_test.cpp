/*
 * Runs an Application through single steps, run() and draw(), and checks what the stage, the
 * timers and the picture do. The tests bind a Witness to the stage's signals; it appends a mark
 * for each call, so one string shows both which calls came and in what order. Window::none serves
 * where no picture or window event is needed, Window::hidden elsewhere. run() returns only when
 * something ends the application, so each test that calls it arranges the ending beforehand, by a
 * timer, a signal or a queued SDL event.
 */
#include "platform/app/application.h"

#include <SDL.h>
#include <doctest/doctest.h>

#include <csignal>

#include "platform/app/timers.h"
#include "platform/core/clock.h"
#include "platform/scene/mesh.h"
#include "platform/scene/renderer.h"
#include "platform/tween/tween.h"
#include "support/folder.h"

using namespace platform;
using Window = Application::Window;

namespace {

struct Witness : Object {
    std::string told;
    // Called after the '-' is written, so a test can act at the very moment of deactivation; left
    // empty, it is skipped.
    std::function<void()> also;
    void frame() { told += 'f'; }
    void timer() { told += 't'; }
    void tween() { told += 'w'; }
    void activated() { told += '+'; }
    void deactivated() {
        told += '-';
        if (also) also();
    }
    void resized() { told += 'r'; }
    void caught(const std::string& message) { told += message; }
    void fail() { throw std::runtime_error("x"); }
    void key(const KeyPress& key) {
        told += static_cast<char>(key.character ? key.character : 'A' + key.keyCode);
    }
};

}  // namespace

TEST_CASE("a step goes from timers over tickers to tweens, and an error ends none of it") {
    const test::QuietLog quiet;
    Application application(Window::none);
    const Ref<Witness> witness = make<Witness>();
    // The failing ticker is added before the good one, so the good one is reached only if the
    // error is caught for each ticker by itself.
    application.stage().frame.add({witness.get(), &Witness::fail});
    application.stage().frame.add({witness.get(), &Witness::frame});
    application.stage().uncaughtError.add({witness.get(), &Witness::caught});
    Tween::wait(witness.get(), 1)->onUpdate({witness.get(), &Witness::tween});
    // One millisecond is less than a step of a sixtieth of a second, so the timer is due in the
    // first step.
    Timers::after(1, {witness.get(), &Witness::timer});
    const auto before = Clock::now();
    application.step();
    // The order reads: 't' from the timer, 'x' as the message of the thrown error, 'f' from the
    // ticker behind the failing one, 'w' from the tween.
    CHECK(witness->told == "txfw");
    for (int i = 1; i < 60; ++i) application.step();
    // The step above and the 59 here make sixty, which must move the clock by 1000 ms, give or
    // take about 2.
    CHECK(Clock::now() - before == doctest::Approx(1000).epsilon(0.002));
}

TEST_CASE("whichever way the game is closed, it is told first") {
    Application application(Window::hidden);
    const Ref<Witness> witness = make<Witness>();
    application.stage().deactivated.add({witness.get(), &Witness::deactivated});
    // A timer raises the signal so that it arrives while run() is going. By default each of these
    // signals ends the process, so the test can go on only if the application handles them.
    const auto hear = [&](int signal) {
        Timers::after(0, Callback<>(witness.get(), [signal] { std::raise(signal); }));
    };
    SUBCASE("interrupted") { hear(SIGINT); }
    SUBCASE("the machine shuts down") { hear(SIGTERM); }
    SUBCASE("the terminal closes") { hear(SIGHUP); }
    SUBCASE("the window closes") {
        SDL_Event event{};
        event.type = SDL_QUIT;
        // The event waits in SDL's queue until run() fetches it.
        SDL_PushEvent(&event);
    }
    application.run();
    // One '-' and no more: closing must tell the game exactly once.
    CHECK(witness->told == "-");
}

TEST_CASE("a server that hangs up does not end the game") {
    const Application application(Window::none);
    // The default action of SIGPIPE is to end the process, so merely reaching the next line is
    // half of the test.
    std::raise(SIGPIPE);
    CHECK_FALSE(application.ending());
}

TEST_CASE("the game may end itself, without another save") {
    Application application(Window::hidden);
    const Ref<Witness> witness = make<Witness>();
    application.stage().deactivated.add({witness.get(), &Witness::deactivated});
    // Unlike a signal or a closed window, exit() must not send deactivated, so the witness hears
    // nothing.
    Timers::after(50, Callback<>::unowned([] { Application::exit(); }));
    application.run();
    CHECK(witness->told.empty());
}

// The sequence starts with the minimize event queued before run(). Deactivation then starts a
// ticker of 100 ms; its third call queues the restore event and sets the exit 30 ms later, so that
// activation is heard before the end.
TEST_CASE("a hidden window stands still, but for the second ticker") {
    Application application(Window::hidden);
    const Ref<Witness> witness = make<Witness>();
    NativeStage& stage = application.stage();
    stage.activated.add({witness.get(), &Witness::activated});
    stage.deactivated.add({witness.get(), &Witness::deactivated});
    const auto tell = [](SDL_WindowEventID what) {
        SDL_Event event{};
        event.type = SDL_WINDOWEVENT;
        event.window.event = static_cast<Uint8>(what);
        SDL_PushEvent(&event);
    };
    int frames = 0, seconds = 0;
    Timers::Id ticker = 0;
    witness->also = [&] {
        // Frames drawn before the window was minimized do not count.
        frames = 0;
        ticker = Timers::always(100, Callback<>::unowned([&] {
                                    if (++seconds == 3)
                                        tell(SDL_WINDOWEVENT_RESTORED),
                                            Timers::after(30, Callback<>::unowned(&Application::exit));
                                }));
    };
    stage.frame.add(Callback<>::unowned([&] { ++frames; }));
    tell(SDL_WINDOWEVENT_MINIMIZED);
    application.run();
    // The ticker belongs to no object that could end it, and it refers to locals of this test, so
    // it must be cancelled before they go.
    Timers::cancel(ticker);
    CHECK(witness->told == "-+");
    CHECK(seconds >= 3);
    // Three ticks last about 300 ms, in which a visible game would make some 18 frames. The bound
    // leaves room for the few that follow the restoring.
    CHECK(frames < 10);
}

TEST_CASE("what stands on the stage is in the picture, and takes the mouse") {
    Application application(Window::hidden);
    NativeStage& stage = application.stage();
    CHECK(stage.fullScreenHeight() <= 1156);
    // The window keeps the proportions 650 to 1156 within one per cent, so that rounding to whole
    // pixels passes.
    CHECK(stage.fullScreenWidth() * 1156 / 650 == doctest::Approx(stage.fullScreenHeight()).epsilon(0.01));

    const double width = stage.fullScreenWidth(), height = stage.fullScreenHeight();
    const Ref<Renderer> renderer =
        make<Renderer>([] { return make<Container>(); }, Rect{0, 0, width, height}, Renderer::Gpu::current);
    // From here on the renderer's children are placed in units of 650 by 1156, whatever the window
    // measures.
    renderer->setStageSize(650, 1156);
    renderer->start();
    // Half as wide as the stage, so the left half of the picture is red and the right half is not.
    const Ref<Quad> quad = make<Quad>(325, 1156, 0xff0000);
    renderer->root()->addChild(quad);
    application.step();
    CHECK(application.draw());
    // Nothing has changed since the last drawing, so draw() reports that it had nothing to do.
    CHECK_FALSE(application.draw());
    const Bitmap picture = application.picture();
    CHECK(picture.at(picture.width / 4, picture.height / 2) == Bitmap::pixel(255, 0, 0));
    CHECK(picture.at(picture.width * 3 / 4, picture.height / 2) != Bitmap::pixel(255, 0, 0));

    // Setting a cover calls for one new drawing, and so does taking it away, although no step lies
    // between.
    stage.setCover(Bitmap(4, 4));
    CHECK(application.draw());
    CHECK_FALSE(application.draw());
    stage.setCover({});
    CHECK(application.draw());

    Point touched;
    quad->addEventListener(Event::touched, Callback<const Event&>::unowned([&](const Event& event) {
                               if (const Touch* touch = event.touch(*quad, TouchPhase::began))
                                   touched = touch->position;
                           }));
    SDL_Event press{};
    press.type = SDL_MOUSEBUTTONDOWN;
    press.button.button = SDL_BUTTON_LEFT;
    // The press is given in window pixels, a quarter across and half way down. In the renderer's
    // units that must arrive as 162.5 and 578, less than 2 away.
    press.button.x = stage.fullScreenWidth() / 4;
    press.button.y = stage.fullScreenHeight() / 2;
    SDL_PushEvent(&press);
    Timers::after(50, Callback<>::unowned(&Application::exit));
    application.run();
    CHECK(distance(touched, {325.0 / 2, 1156.0 / 2}) < 2);
    renderer->dispose();
}

TEST_CASE("an error tells where it was raised, also one of the standard library") {
    const test::QuietLog quiet;
    Application application(Window::none);
    std::string told;
    application.stage().uncaughtError.add(Callback<const std::string&, const std::string&>::unowned(
        [&](const std::string&, const std::string& stack) { told = stack; }));
    // The exception is thrown inside the standard library, where no code of the game could note
    // the place; its type, std::invalid_argument, must still appear in the second argument of
    // uncaughtError.
    Timers::after(1, Callback<>::unowned([] { return std::stoi("no number"); }));
    application.step();
    CHECK(told == doctest::Contains("invalid_argument"));
}

TEST_CASE("after a reset of the GPU the game draws in a new context") {
    const test::QuietLog quiet;
    Application application(Window::hidden);
    const auto renderer = make<Renderer>(nullptr, Rect{0, 0, 650, 1156}, Renderer::Gpu::current);
    renderer->root()->addChild(make<Quad>(650, 1156, 0xFF0000));
    renderer->start();
    int told = 0;
    // Only counts. The test rebuilds nothing itself, so the red pixel at the end shows that the
    // quad came back without help from the listener.
    renderer->addEventListener(Event::contextCreated, Callback<>::unowned([&] { ++told; }));
    SDL_Event event{};
    event.type = SDL_RENDER_DEVICE_RESET;
    SDL_PushEvent(&event);
    Timers::after(50, Callback<>::unowned(&Application::exit));
    application.run();
    CHECK(told == 1);
    CHECK(application.picture().row(9)[9] == Bitmap::pixel(255, 0, 0));
    renderer->dispose();
}

TEST_CASE("a backdrop fills the bars of a wide window, and leaves the game's rectangle alone") {
    Application application(Window::hidden);
    // At a height of 400 the game's rectangle is about 400 * 650 / 1156 = 225 wide. Centred in 600
    // it reaches from about 188 to 412, which leaves a bar on either side.
    SDL_SetWindowSize(SDL_GL_GetCurrentWindow(), 600, 400);
    // A short run lets the application take in the new window size before anything is drawn.
    Timers::after(1, Callback<>::unowned(&Application::exit));
    application.run();
    constexpr std::uint32_t red = Bitmap::pixel(255, 0, 0), blue = Bitmap::pixel(0, 0, 255);
    const auto plain = [](std::uint32_t colour) {
        Bitmap picture(1, 1);
        picture.pixels = {colour};
        return picture;
    };
    application.stage().setCover(plain(red));
    application.stage().setBackdrop(plain(blue));
    REQUIRE(application.draw());

    // Reads one pixel of what draw() left in the framebuffer. The row 200 is the middle of 400, so
    // it makes no difference that OpenGL counts rows from the bottom.
    const auto pixelAt = [](int x) {
        constexpr unsigned rgba = 0x1908, bytes = 0x1401;
        using Read = void (*)(int, int, int, int, unsigned, unsigned, void*);
        std::uint32_t pixel = 0;
        reinterpret_cast<Read>(SDL_GL_GetProcAddress("glReadPixels"))(x, 200, 1, 1, rgba, bytes, &pixel);
        return pixel;
    };
    // 20 and 580 lie in the bars, 300 in the game's rectangle.
    CHECK(pixelAt(20) == blue);
    CHECK(pixelAt(300) == red);
    CHECK(pixelAt(580) == blue);
}
