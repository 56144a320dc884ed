/*
 * Drives the game on SDL and OpenGL ES 3: it turns real time into fixed steps, passes input on and
 * puts the finished picture into a window. The loop in `run` reads input, takes the steps that are
 * due and then draws; while the window is in the background a second loop only reads events and
 * advances timers. Sizes are kept in pixels of the whole window, and the renderer works in a
 * centred rectangle of fixed proportions within it. `coverChanged_` is the shared mark for drawing
 * everything anew: resizing, exposing and a new GPU context set it, and `draw` takes it back.
 */
#include "platform/app/application.h"

#include <GLES3/gl3.h>
#include <SDL.h>
#include <csignal>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <map>

#include "platform/app/background.h"
#include "platform/app/step_end.h"
#include "platform/app/timers.h"
#include "platform/app/url_loader.h"
#include "platform/core/call_stack.h"
#include "platform/core/clock.h"
#include "platform/core/errors.h"
#include "platform/core/pace.h"
#include "platform/scene/gpu.h"
#include "platform/scene/renderer.h"
#include "platform/tween/tween.h"

namespace platform {

namespace {

constexpr double proportions = 1156.0 / 650.0;  // height to width
constexpr int designHeight = 1156;
// Steps made up after a delay, on top of the present one. With ten steps due, `run` takes four and
// forgets the other six.
constexpr int mostMadeUp = 3;

// A signal handler may do little more than write to such a variable, so it leaves a mark here and
// `handleInput` acts on it later.
volatile std::sig_atomic_t asked = 0;  // by a signal
// Lives outside the class because `exit` is static. The constructor clears it, so that a later
// `Application` in the same process can run.
bool exiting = false;

void onSignal(int) { asked = 1; }

[[noreturn]] void fail(const std::string& what) {
    throw std::runtime_error(what + (*SDL_GetError() ? ": " + std::string(SDL_GetError()) : ""));
}

// Decodes the first character of UTF-8 text. The first byte tells how many follow and how many of
// its own bits count: for c3 a9 one follows, c3 gives 3, and 3 << 6 | 0x29 makes 0xe9.
char32_t firstCharacter(const char* text) {
    const auto byte = [&](int i) { return static_cast<unsigned char>(text[i]); };
    if (byte(0) < 0x80) return byte(0);
    const int more = byte(0) >= 0xf0 ? 3 : byte(0) >= 0xe0 ? 2 : 1;
    char32_t character = byte(0) & (0x3f >> more);
    // Stops at the closing zero too, so a character that is cut off does not lead past the end of
    // the text.
    for (int i = 1; i <= more && byte(i); ++i) character = character << 6 | (byte(i) & 0x3f);
    return character;
}

// Gives 0 for a key that is not in the table, and `hearKeys` then tells nobody. Keys that write
// something are left out, as they arrive as text. The left and right Shift and Ctrl share a code.
int keyCodeOf(SDL_Keycode key) {
    static const std::map<SDL_Keycode, int> codes = {
        {SDLK_BACKSPACE, 8}, {SDLK_TAB, 9},       {SDLK_RETURN, 13}, {SDLK_KP_ENTER, 13}, {SDLK_LSHIFT, 16},
        {SDLK_RSHIFT, 16},   {SDLK_LCTRL, 17},    {SDLK_RCTRL, 17},  {SDLK_CAPSLOCK, 20}, {SDLK_ESCAPE, 27},
        {SDLK_PAGEUP, 33},   {SDLK_PAGEDOWN, 34}, {SDLK_END, 35},    {SDLK_HOME, 36},     {SDLK_LEFT, 37},
        {SDLK_UP, 38},       {SDLK_RIGHT, 39},    {SDLK_DOWN, 40},   {SDLK_DELETE, 46},   {SDLK_F1, 112}};
    const auto found = codes.find(key);
    return found == codes.end() ? 0 : found->second;
}

/// A picture on the GPU, from where it can be copied into the window.
struct Slide {
    // Needs a current GL context. A blit reads from a framebuffer and not from a texture, hence
    // the framebuffer around it. It stays bound for reading afterwards, until `stretch` puts the
    // bindings back.
    explicit Slide(const Bitmap& picture) : width(picture.width), height(picture.height) {
        glGenTextures(1, &texture);
        glBindTexture(GL_TEXTURE_2D, texture);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                     picture.pixels.data());
        glGenFramebuffers(1, &frame);
        glBindFramebuffer(GL_READ_FRAMEBUFFER, frame);
        glFramebufferTexture2D(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
    }
    ~Slide() {
        glDeleteFramebuffers(1, &frame);
        glDeleteTextures(1, &texture);
    }
    // A copy would delete the same texture and framebuffer a second time.
    Slide(const Slide&) = delete;
    Slide& operator=(const Slide&) = delete;

    int width;
    int height;
    GLuint texture = 0;
    GLuint frame = 0;
};

}  // namespace

struct Application::Screen {
    explicit Screen(bool shown);
    ~Screen();
    Screen(const Screen&) = delete;
    Screen& operator=(const Screen&) = delete;

    void createContext();
    /// Whether the GPU was reset, which takes everything in the context along.
    bool contextIsLost() const { return resetStatus && resetStatus() != GL_NO_ERROR; }
    void renewContext(Renderer* renderer);
    void hearTouches(const SDL_Event& event, Renderer* renderer);
    void hearKeys(const SDL_Event& event, const NativeStage& stage) const;
    void switchFullScreen() const {
        // The desktop flag contains the bit of ordinary full screen, so this is true for both
        // kinds.
        const bool full = SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN_DESKTOP;
        SDL_SetWindowFullscreen(window, full ? 0 : SDL_WINDOW_FULLSCREEN_DESKTOP);
    }
    /// Stretched to the game's rectangle.
    void draw(const Bitmap& picture) const;
    /// `changed`: since the last time.
    void drawBars(const Bitmap& picture, bool changed);
    // `over` is where the whole picture would lie, `shownParts` what is really painted of it. Both
    // count from the top left of the window.
    void stretch(const Slide& slide, const SDL_Rect& over, std::initializer_list<SDL_Rect> shownParts) const;

    /// The bars are drawn with every picture, so theirs stays on the GPU.
    std::optional<Slide> bars;

    /// Pixels of the whole window, and where the game's rectangle lies in it.
    int width = 0;
    int height = 0;
    SDL_Rect inner{};
    // Mouse events come in points, drawing is in pixels. A window 650 points wide with 1300 pixels
    // has a scale of 2.
    double scale = 1;  // pixels a point of the desktop

    SDL_Window* window = nullptr;
    SDL_GLContext context = nullptr;
    // Null where the extension is missing; `contextIsLost` then says no.
    GLenum (*resetStatus)() = nullptr;  // where the driver tells
    // Tells which driver SDL really took, not what was asked for: a hidden window can also run on
    // a driver named in the environment.
    bool offscreen = false;
    // Whether the left button is down, which makes a mouse movement a drag instead of hovering.
    bool pressed = false;
    std::map<SDL_FingerID, int> fingers;
    SDL_Cursor* arrow = nullptr;
    SDL_Cursor* hand = nullptr;

    /// From 1; the mouse is 0.
    int numberOf(SDL_FingerID id) {
        // A finger keeps its number until it is lifted. A new one gets the highest number in use
        // plus one, so with 1 lifted and 2 still down the next is 3, and no two fingers share a
        // number. The fresh entry counts as 0 in the search and changes nothing.
        const auto [entry, isNew] = fingers.try_emplace(id, 0);
        if (isNew) {
            int free = 1;
            for (const auto& [other, number] : fingers) free = std::max(free, number + 1);
            entry->second = free;
        }
        return entry->second;
    }
};

Application::Screen::Screen(bool shown) {
    // The hints have to be set before the video part starts. Without this one SDL would take
    // SIGINT and SIGTERM for itself, but `hearSignals` handles them.
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    // With this and the next hint SDL makes no mouse events out of touches or the reverse.
    // Otherwise one finger would arrive twice, under its own number and as the mouse.
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    // The click that brings the window to the front also counts in the game.
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    // A driver named in the environment wins: it is not replaced by the offscreen one, and if it
    // is the offscreen one itself, that is accepted even for a shown window.
    const bool driverGiven = std::getenv("SDL_VIDEODRIVER") != nullptr;
    if (!shown && !driverGiven) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    if (SDL_Init(SDL_INIT_VIDEO) != 0) fail("no display");
    offscreen = std::string_view(SDL_GetCurrentVideoDriver()) == "offscreen";
    // Without a display SDL would draw where nobody sees it.
    if (shown && offscreen && !driverGiven)
        throw std::runtime_error("there is no display to show the game on");

    // The attributes go before the window, since SDL chooses the window's pixel format by them.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
    // Stays so if no display can be measured. A usable height of 1040 gives max(832, min(1156,
    // 1000)) = 1000, one of 2100 gives max(1680, 1156) = 1680.
    int tall = designHeight;
    SDL_Rect usable{};
    if (shown && !offscreen && SDL_GetDisplayUsableBounds(0, &usable) == 0) {
        constexpr int frame = 40;  // the title bar is not yet known
        // On a large screen four fifths of its height; on a small one all that there is.
        tall = std::max(usable.h * 4 / 5, std::min(tall, usable.h - frame));
        // On a narrow upright display the width is the limit: 1000 usable points allow a height of
        // 1778.
        tall = std::min(tall, static_cast<int>(usable.w * proportions));
    }
    window = SDL_CreateWindow("Zovedu Reduzu", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                              static_cast<int>(std::lround(tall / proportions)), tall,
                              SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (!window) fail("no window");
    SDL_SetWindowMinimumSize(window, 270, 480);
    createContext();
    SDL_DisableScreenSaver();
    arrow = SDL_CreateSystemCursor(SDL_SYSTEM_CURSOR_ARROW);
    hand = SDL_CreateSystemCursor(SDL_SYSTEM_CURSOR_HAND);
}

void Application::Screen::createContext() {
    // Not every driver offers to tell of a reset.
    for (const int strategy : {SDL_GL_CONTEXT_RESET_LOSE_CONTEXT, SDL_GL_CONTEXT_RESET_NO_NOTIFICATION}) {
        // Asks first for a context that reports its loss, and settles for one without that promise
        // when the driver refuses.
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_RESET_NOTIFICATION, strategy);
        context = SDL_GL_CreateContext(window);
        if (context) break;
    }
    if (!context) fail("no OpenGL ES 3");
    SDL_GL_SetSwapInterval(1);
    // The extension is asked for first, because an address alone does not prove that the driver
    // supports the function.
    resetStatus = SDL_GL_ExtensionSupported("GL_KHR_robustness")
                      ? reinterpret_cast<GLenum (*)()>(SDL_GL_GetProcAddress("glGetGraphicsResetStatusKHR"))
                      : nullptr;
}

// The order matters: the renderer and the bars let go of their GPU objects while the old context
// still exists, and the renderer builds new ones only once the next context is there. The window
// itself stays. The caller has to ask for a full redraw.
void Application::Screen::renewContext(Renderer* renderer) {
    Log::warning("The GPU context was lost.");
    if (renderer) renderer->contextLost();
    bars.reset();
    SDL_GL_DeleteContext(context);
    createContext();
    if (renderer) guarded("a new GPU context", [&] { renderer->contextRestored(); });
}

// GPU objects go first, as deleting them needs the context; then the context, its window, and SDL
// at the end.
Application::Screen::~Screen() {
    bars.reset();
    gpu::freeAll();
    SDL_FreeCursor(arrow);
    SDL_FreeCursor(hand);
    SDL_GL_DeleteContext(context);
    SDL_DestroyWindow(window);
    SDL_Quit();
}

void Application::Screen::stretch(const Slide& slide, const SDL_Rect& over,
                                  std::initializer_list<SDL_Rect> shownParts) const {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, slide.frame);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    glEnable(GL_SCISSOR_TEST);
    // Rows count from the top in the picture, from the bottom in the window.
    const int bottom = height - over.y - over.h;
    for (const SDL_Rect& part : shownParts) {
        // The whole picture is stretched for each part, and the scissor lets through only that
        // part. So the parts fit together like pieces of one picture.
        glScissor(part.x, height - part.y - part.h, part.w, part.h);
        // The target is given with its upper edge first, which turns the picture over. In a window
        // 1000 high, with `over` at 100 and 800 high, the first row lands at 900 and the last at
        // 100, counted from the bottom.
        glBlitFramebuffer(0, 0, slide.width, slide.height, over.x, bottom + over.h, over.x + over.w, bottom,
                          GL_COLOR_BUFFER_BIT, GL_LINEAR);
    }
    glDisable(GL_SCISSOR_TEST);
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
}

void Application::Screen::draw(const Bitmap& picture) const {
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glDisable(GL_SCISSOR_TEST);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    // The temporary slide lives until the end of this statement, so its texture outlasts the blit.
    stretch(Slide(picture), inner, {inner});
}

void Application::Screen::drawBars(const Bitmap& picture, bool changed) {
    // The picture may be another one by now, so the copy on the GPU is dropped and made again when
    // bars are next needed.
    if (changed) bars.reset();
    // Where the game fills the window there are no bars to paint.
    if (picture.empty() || (inner.w == width && inner.h == height)) return;
    const int right = inner.x + inner.w, below = inner.y + inner.h;
    if (!bars) bars.emplace(picture);
    // In a narrow window each side shows that side of the picture, instead of all of it squeezed.
    const int across = std::max(width, height * bars->width / bars->height);
    // A picture of 1600 by 900 in a window of 1000 by 900 gives an `across` of 1600. It starts at
    // the left edge for the left bar, and the bars above and below. A part without width or height
    // paints nothing.
    stretch(*bars, {0, 0, across, height},
            {{0, 0, inner.x, height}, {0, 0, width, inner.y}, {0, below, width, height - below}});
    // For the right bar the same picture ends at the right edge: in that example it starts at 1000
    // - 1600 = -600.
    stretch(*bars, {width - across, 0, across, height}, {{right, 0, width - right, height}});
}

Application::Application(Window kind) : stage_(make<NativeStage>()) {
    // Both values are shared by the whole process and may be left over from an earlier game.
    exiting = false;
    Pace::steps = 1;
    if (kind != Window::none) {
        screen_ = std::make_unique<Screen>(kind == Window::shown);
        stage_->gpu_ = true;
        fitWindow();
    }
    // Holds a bare pointer to the stage. That is why the destructor removes the function before
    // the members are released.
    caughtErrorWitness = [stage = stage_.get()](const std::string& message) {
        stage->uncaughtError.dispatch(message, stackOfLatestError());
    };
    std::signal(SIGPIPE, SIG_IGN);  // a server that hangs up is no reason to end
}

Application::~Application() { caughtErrorWitness = nullptr; }

void Application::exit() { exiting = true; }
// Also true between the arrival of a signal and the moment when `handleInput` turns it into an
// exit.
bool Application::ending() { return exiting || asked; }

void Application::hearSignals() {
    asked = 0;
    struct sigaction action{};
    action.sa_handler = onSignal;
    // The first signal puts the default action back, so the next of the same kind ends the
    // process. Each kind counts for itself: SIGTERM after SIGINT still only leaves the mark.
    action.sa_flags = static_cast<int>(SA_RESETHAND);
    for (const int signal : {SIGINT, SIGTERM, SIGHUP}) sigaction(signal, &action, nullptr);
}

// Lays the largest rectangle of the right proportions into the middle of the window. A window of
// 1000 by 1156 pixels gives 650 by 1156 at x = 175, with bars left and right.
void Application::fitWindow() {
    Screen& screen = *screen_;
    int points = 0;
    SDL_GetWindowSize(screen.window, &points, nullptr);
    SDL_GL_GetDrawableSize(screen.window, &screen.width, &screen.height);
    screen.scale = points > 0 ? static_cast<double>(screen.width) / points : 1;
    SDL_Rect& inner = screen.inner;
    inner.w = std::min(screen.width, static_cast<int>(std::lround(screen.height / proportions)));
    inner.h = std::min(screen.height, static_cast<int>(std::lround(screen.width * proportions)));
    inner.x = (screen.width - inner.w) / 2;
    inner.y = (screen.height - inner.h) / 2;
    // A window without any area leaves the stage with its last size, and nobody is told.
    if (inner.w <= 0 || inner.h <= 0) return;
    stage_->width_ = inner.w;
    stage_->height_ = inner.h;
    stage_->coverChanged_ = true;
    stage_->resized.dispatch();
}

void Application::run() {
    hearSignals();
    // A display that shows 59.9 pictures a second still gets one step for each.
    constexpr double tolerance = 2;
    double last = Clock::realMs();
    // One step is owed from the start, so the first round takes it without waiting.
    double owed = Clock::stepMs;
    while (!exiting) {
        const double now = Clock::realMs();
        owed += now - last;
        last = now;
        // With a step of 16.67 ms, 15 ms already count as one, and `owed` falls to -1.67. The next
        // round pays that back, so the tolerance does not make the game faster in the long run.
        const int due = static_cast<int>((owed + tolerance) / Clock::stepMs);
        if (due <= 0) {
            // Sleeps for what is missing of a step, which is more than the tolerance here. A
            // finished job ends the sleep early and is delivered at once, between two steps.
            Background::rest(Clock::stepMs - owed);
            continue;
        }
        // Takes off all steps that were due, also those beyond the limit below. After a long stall
        // the game goes on from where it was instead of racing.
        owed -= due * Clock::stepMs;

        if (screen_) handleInput();
        // `Pace::steps` is read again before each step, and going to the background or ending
        // stops the rest.
        for (int i = 0; i < std::min(due, 1 + mostMadeUp); ++i) {
            // The pace may fall back with any of these steps.
            for (int taken = 0; taken < Pace::steps && !exiting && !background_; ++taken) step();
        }
        draw();
        if (background_) {
            waitInBackground();
            // The time spent in the background is not owed as steps.
            last = Clock::realMs();
        }
    }
    stage_->ended.walk([](const Callback<>& listener) { guarded("the end", listener); });
}

// The order is part of the behaviour: touches and answers come first, then the clock moves on, and
// timers, tickers, tweens and animations all see the new time. The renderer is asked for again
// before the animations, as the calls in between may have changed which one is current.
void Application::step() {
    if (Renderer* renderer = Renderer::current()) guarded("touch", [&] { renderer->deliverTouches(); });
    UrlLoader::tellProgress();
    Background::deliver();
    Clock::advance(Clock::stepMs);
    Timers::advance(Clock::stepMs);
    stage_->frame.walk([](const Callback<>& ticker) { guarded("frame", ticker); });
    // Tweens and animations count in seconds, the timers above in milliseconds.
    Tween::advance(Clock::stepMs / 1000);
    if (Renderer* renderer = Renderer::current()) {
        guarded("animation", [&] { renderer->advance(Clock::stepMs / 1000); });
    }
    StepEnd::reach();
}

// A cover hides the renderer's picture as long as it is set. False means that no buffers were
// swapped, so the window keeps what it showed.
bool Application::draw() {
    if (!screen_ || background_) return false;
    // Reads and clears the mark in one go. What is set while drawing therefore counts for the next
    // picture.
    const bool coverChanged = std::exchange(stage_->coverChanged_, false);
    if (!stage_->cover_.empty()) {
        if (!coverChanged) return false;
        screen_->draw(stage_->cover_);
    } else {
        Renderer* const renderer = Renderer::current();
        if (!renderer) return false;
        if (coverChanged) renderer->requireRedraw();
        bool drawn = false;
        const SDL_Rect& inner = screen_->inner;
        // OpenGL counts from the bottom: in a window 1000 high, a rectangle at y = 100 that is 800
        // high has its origin at 100.
        renderer->setWindowOrigin(inner.x, screen_->height - inner.y - inner.h);
        guarded("drawing", [&] { drawn = renderer->draw(); });
        if (!drawn) return false;
    }
    // After a swap the contents of the back buffer are undefined, so the bars have to go into each
    // new picture, even unchanged.
    screen_->drawBars(stage_->backdrop_, coverChanged);
    // The offscreen driver does not wait for the picture: they would pile up.
    if (screen_->offscreen) glFinish();
    SDL_GL_SwapWindow(screen_->window);
    return true;
}

void Application::setBackground(bool background) {
    // One change can bring several window events; the listeners hear of it once.
    if (background == background_) return;
    background_ = background;
    if (background) {
        // The release may happen while the window is away, so touches under way are cancelled and
        // buttons and fingers forgotten.
        if (Renderer* renderer = Renderer::current()) renderer->cancelTouches();
        screen_->pressed = false;
        screen_->fingers.clear();
    }
    const ListenerList<>& listeners = background ? stage_->deactivated : stage_->activated;
    listeners.walk([](const Callback<>& listener) { guarded("activation", listener); });
}

/// Only the second ticker goes on here.
void Application::waitInBackground() {
    double last = Clock::realMs();
    while (background_ && !exiting) {
        // Without a place to put it, the event stays in the queue for `handleInput`. The limit of
        // 100 ms keeps timers and signals going when no event comes.
        SDL_WaitEventTimeout(nullptr, 100);
        handleInput();
        const double now = Clock::realMs();
        // Advances by the real time that has passed, not by fixed steps.
        Timers::advance(now - last, true);
        last = now;
    }
}

/// The mouse and the fingers.
void Application::Screen::hearTouches(const SDL_Event& event, Renderer* renderer) {
    // Moves the point from the window into the game's rectangle. A point on a bar becomes negative
    // or larger than the rectangle.
    const auto touch = [&](int id, TouchPhase phase, double x, double y) {
        if (renderer) guarded("touch", [&] { renderer->touch(id, phase, {x - inner.x, y - inner.y}); });
    };
    const auto mouse = [&](TouchPhase phase, int x, int y) { touch(0, phase, x * scale, y * scale); };
    const auto finger = [&](TouchPhase phase) {
        // SDL gives fingers as fractions of the window: 0.5 in a width of 1080 is pixel 540.
        const SDL_TouchFingerEvent& its = event.tfinger;
        touch(numberOf(its.fingerId), phase, its.x * static_cast<float>(width),
              its.y * static_cast<float>(height));
    };
    switch (event.type) {
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            if (event.button.button != SDL_BUTTON_LEFT) break;
            pressed = event.type == SDL_MOUSEBUTTONDOWN;
            mouse(pressed ? TouchPhase::began : TouchPhase::ended, event.button.x, event.button.y);
            break;
        case SDL_MOUSEMOTION:
            mouse(pressed ? TouchPhase::moved : TouchPhase::hover, event.motion.x, event.motion.y);
            break;
        case SDL_FINGERDOWN:
            finger(TouchPhase::began);
            break;
        case SDL_FINGERMOTION:
            finger(TouchPhase::moved);
            break;
        case SDL_FINGERUP:
            finger(TouchPhase::ended);
            // Only after the end was passed on, or `numberOf` would have given the finger a new
            // number for it.
            fingers.erase(event.tfinger.fingerId);
            break;
        case SDL_WINDOWEVENT:
            // With the button held down the drag goes on, so leaving is not told.
            if (event.window.event == SDL_WINDOWEVENT_LEAVE && renderer && !pressed) renderer->pointerLeft();
            break;
        default:
            break;
    }
}

/// The keys and the wheel.
void Application::Screen::hearKeys(const SDL_Event& event, const NativeStage& stage) const {
    const auto tell = [&](const KeyPress& press) {
        stage.keyDown.walk([&](const Callback<const KeyPress&>& f) { guarded("key", [&] { f(press); }); });
    };
    if (event.type == SDL_KEYDOWN) {
        // F11 has no entry in `keyCodeOf`, so the game's listeners do not hear of it.
        if (event.key.keysym.sym == SDLK_F11 && !event.key.repeat) switchFullScreen();
        if (event.key.keysym.sym == SDLK_ESCAPE && event.key.repeat) return;  // held down, it leads out once
        if (const int code = keyCodeOf(event.key.keysym.sym)) tell({code, 0});
    } else if (event.type == SDL_TEXTINPUT) {
        const char32_t character = firstCharacter(event.text.text);
        // Text sends its character in both fields, keys from the table send 0 as the character.
        // Typing "a" thus gives nothing for the key itself and then {97, 97}.
        tell({static_cast<int>(character), character});
    } else if (event.type == SDL_MOUSEWHEEL) {
        const double turn = static_cast<double>(event.wheel.preciseY);
        stage.wheel.walk([&](const Callback<double>& f) { guarded("wheel", [&] { f(turn); }); });
    }
}

// Needs a window. Signals and the close button lead to the same end here.
void Application::handleInput() {
    Renderer* const renderer = Renderer::current();
    bool close = asked != 0;
    bool contextLost = screen_->contextIsLost();
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        close = close || event.type == SDL_QUIT;
        contextLost = contextLost || event.type == SDL_RENDER_DEVICE_RESET;
        // Goes before the touches, so that they are placed by the new rectangle after a change of
        // size.
        if (event.type == SDL_WINDOWEVENT) onWindowEvent(event.window.event);
        screen_->hearTouches(event, renderer);
        screen_->hearKeys(event, *stage_);
    }
    // Waits until the queue is empty, so several signs of one loss renew the context once.
    if (contextLost) {
        screen_->renewContext(renderer);
        stage_->coverChanged_ = true;
    }
    if (renderer) SDL_SetCursor(renderer->handCursor() ? screen_->hand : screen_->arrow);
    SDL_ShowCursor(stage_->pointerHidden.on() ? SDL_DISABLE : SDL_ENABLE);
    if (close && !exiting) {
        // The listeners for deactivation get their call before the end. As `background_` is now
        // set, `run` takes no further step and draws nothing before it leaves the loop.
        setBackground(true);
        exit();
    }
}

void Application::onWindowEvent(int event) {
    switch (event) {
        case SDL_WINDOWEVENT_SIZE_CHANGED:
            fitWindow();
            break;
        case SDL_WINDOWEVENT_HIDDEN:
        case SDL_WINDOWEVENT_MINIMIZED:
            setBackground(true);
            break;
        case SDL_WINDOWEVENT_SHOWN:
        case SDL_WINDOWEVENT_RESTORED:
        case SDL_WINDOWEVENT_EXPOSED:
            setBackground(false);
            stage_->coverChanged_ = true;  // draws anew, whatever is shown
            break;
        default:
            break;
    }
}

void Application::setIcon(Bitmap picture) {
    if (!screen_ || picture.empty()) return;
    // The surface only borrows the pixels, so `picture` must live until it is freed. A row has
    // four bytes for each pixel.
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(
        picture.pixels.data(), picture.width, picture.height, 32, picture.width * 4, SDL_PIXELFORMAT_RGBA32);
    SDL_SetWindowIcon(screen_->window, surface);
    SDL_FreeSurface(surface);
}

// Renders the scene anew at the size of the game's rectangle, without the bars. A cover goes
// before the scene and is returned in its own size.
Bitmap Application::picture() const {
    if (!screen_ || !stage_->cover_.empty()) return stage_->cover_;
    const SDL_Rect& inner = screen_->inner;
    Bitmap picture(inner.w, inner.h);
    if (Renderer* renderer = Renderer::current()) renderer->drawInto(picture);
    return picture;
}

}  // namespace platform
