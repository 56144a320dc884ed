/*
 * Drives the windows manager and the layers with real settings, notifications and time steps. The
 * fixture Screens writes the files, registers what the windows need and keeps a record of the
 * windows that have been announced as opened. The view finds a mediator by its type, so each
 * numbered window is a type of its own, and makeWindow and findWindow lead from a number to that
 * type. A test opens windows, lets the game settle and asks front() who is on top; the last test
 * does so after random actions.
 */
#include <doctest/doctest.h>

#include <array>
#include <optional>
#include <set>

#include "platform/core/clock.h"
#include "platform/tween/tween.h"
#include "support/folder.h"
#include "support/living.h"
#include "tarvex/framework/data/texts/localization_proxy.h"
#include "tarvex/framework/layers/layers_mediator.h"
#include "tarvex/framework/render/picture_game.h"
#include "tarvex/framework/render/views/sequence.h"
#include "tarvex/framework/windows/window_base_mediator.h"

using namespace tarvex;
using platform::Callback;
using platform::Ref;
using platform::Value;

namespace {

// The random test draws an index below 6, so a change in the length of this list has to be made
// there too.
constexpr std::array<std::string_view, 6> priorities{
    WindowsPriority::PRIORITY_LOWER,   WindowsPriority::PRIORITY_LOW,
    WindowsPriority::PRIORITY_NORMAL,  WindowsPriority::PRIORITY_HIGH,
    WindowsPriority::PRIORITY_HIGHEST, WindowsPriority::PRIORITY_SUPER_HIGHEST};

/// A window whose closing and hiding take a while.
class SlowWindow : public WindowBaseMediator {
public:
    int hidingMs = 0;
    int closingMs = 0;
    // Removal by type needs the concrete class, which only the derived constructor knows. It
    // stores the call here, so that a test can remove a window through the base class.
    std::function<void(WindowsManager&)> remove;

protected:
    using WindowBaseMediator::WindowBaseMediator;
    void hiding(const Callback<>& canHide) override { later(hidingMs, canHide); }
    void closing(const Callback<>& canClose) override { later(closingMs, canClose); }

private:
    // With 0 the answer comes before hiding or closing has returned, otherwise from a timer. The
    // manager has to cope with both. The lambda keeps a copy of the callback, because the
    // reference need not last until the timer fires.
    void later(int ms, const Callback<>& then) {
        if (ms == 0) return then();
        platform::Timers::after(ms, {this, [then] { then(); }});
    }
};

template <int number>
class Window final : public SlowWindow {
public:
    // The name is also the key under which the fixture writes the settings of the window.
    static inline const std::string NAME = "Window" + std::to_string(number);
    Window() : SlowWindow(NAME) {
        remove = [](WindowsManager& manager) { manager.removeWindow<Window>(); };
    }
};

class FailingReadyCommand final : public WindowReadyCommand {
    void init(WindowBaseMediator&) override { throw std::runtime_error("no data"); }
};

/// It has the settings of the first window, and a fault.
class FaultyWindow final : public WindowBaseMediator {
public:
    // The name leads to the settings of Window0, but the type is another one, so findWindow(0)
    // does not find this window. The tests ask the view for FaultyWindow instead.
    explicit FaultyWindow(const platform::Class* readyCommand = nullptr, std::vector<std::string> kits = {})
        : WindowBaseMediator("Window0", WindowsPriority::PRIORITY_NORMAL, nullptr, nullptr, readyCommand,
                             std::move(kits)) {}
};

// At most ten, because the random test reads the number of a window from the last character of its
// name.
constexpr int windowsCount = 8;

// Steps through the types until the number fits: for 2 it passes 0 and 1 and makes Window<2>. The
// constexpr condition ends the recursion at the last type, which is therefore made for any number
// out of range as well.
template <int number = 0>
Ref<SlowWindow> makeWindow(int which) {
    if constexpr (number + 1 < windowsCount) {
        if (which != number) return makeWindow<number + 1>(which);
    }
    return platform::make<Window<number>>();
}

// Takes the same path as makeWindow, but asks the view and makes nothing. The result is null while
// no window of that type is registered, and the pointer does not keep the window alive.
template <int number = 0>
SlowWindow* findWindow(int which) {
    if constexpr (number + 1 < windowsCount) {
        if (which != number) return findWindow<number + 1>(which);
    }
    return platform::Facade::instance().view.get<Window<number>>();
}

struct Screens : PictureGame {
    Screens() {
        writeText(
            "empty.json",
            R"({"key": "empty", "version": "1.1.2", "exemplars": {}, "frames": [{"c": []}], "labels": {}})");
        writeText("window.json", R"({"composition": "empty.json", "content": {}})");
        writeText("damaged.json", R"({"composition": "nowhere.json", "content": {}})");
        // All windows share one settings file, whose composition has a single empty frame. They
        // differ by name and type alone, so a check on front() is about order and not about
        // content.
        Value windows = Value::object();
        for (int i = 0; i < windowsCount; ++i) windows.set("Window" + std::to_string(i), "window.json");
        writeText("windows.json", platform::toJson(windows));
        writeText("texts.json", "{}");
        configure("windows.json");
        platform::Facade::instance().view.reg<LayersMediator>();
        platform::Facade::instance().model.reg<LocalizationProxy>();
        manager = platform::Facade::instance().view.reg<WindowsManager>().get();
        platform::Facade::instance().addListener(
            WindowsCommands::WINDOW_OPENED,
            Callback<const platform::Notification&>::unowned([this](const platform::Notification& n) {
                // A notification with a body of another kind gives null here and is passed over.
                if (const auto* window = n.body<WindowBaseMediator>()) seen.insert(window->name());
            }));
        settle();
    }

    void writeText(const std::string& name, std::string_view text) const {
        const auto bytes = platform::bytesOf(text);
        write(name, {bytes.begin(), bytes.end()});
    }
    // May be called again within a test to put other window settings in place. It settles, so the
    // new settings are loaded before a window is opened.
    void configure(const std::string& windows) {
        platform::Facade::instance().model.get<AppProxy>()->setConfig(
            Value::object(
                {{"appName", "test"},
                 {"configs", Value::object({{"windows", windows}, {"localization", "texts.json"}})}}),
            Callback<>::unowned([] {}));
        settle();
    }
    // Registering the mediator is all that it takes to open a window: the manager decides when it
    // is shown.
    static void open(const Ref<SlowWindow>& window) {
        platform::Facade::instance().view.reg(Ref<platform::Mediator>(window));
    }
    // Lets a fixed number of steps go by and may stop in the middle of a closing or a load, unlike
    // settle, which the tests use to let things come to rest.
    void pass(int steps) {
        for (int i = 0; i < steps; ++i) application.step();
    }
    /// The name of the topmost visible window.
    std::string front() const {
        for (int i = 0; i < windowsCount; ++i) {
            const auto* window = findWindow(i);
            // The order matters: a window may have no display yet, and a display off the stage may
            // have no parent. On top means the last child of its parent. If no window fits, the
            // name is empty.
            if (window && window->display() && window->display()->stage() && window->display()->visible() &&
                window->display()->parent()->getChildIndex(window->display()) ==
                    window->display()->parent()->numChildren() - 1) {
                return window->name();
            }
        }
        return "";
    }

    // Borrowed from the view, which keeps the manager. It must not be used after the manager has
    // been deleted there.
    WindowsManager* manager;
    std::set<std::string> seen;
};

}  // namespace

TEST_CASE_FIXTURE(Screens, "a higher window displaces the front one, which comes back") {
    open(makeWindow(0));
    const auto low = makeWindow(1);
    low->setPriority(WindowsPriority::PRIORITY_LOW);
    open(low);
    const auto high = makeWindow(2);
    high->setPriority(WindowsPriority::PRIORITY_HIGH);
    high->hideLower = true;
    open(high);
    settle();
    CHECK(front() == "Window2");
    // The low window has not been opened even for a moment: it was behind the normal one before
    // the high one came.
    CHECK_FALSE(seen.contains("Window1"));
    high->close();
    settle();
    // The hidden window returns ahead of the low one that is still waiting, as its priority is
    // higher.
    CHECK(front() == "Window0");
    findWindow(0)->close();
    settle();
    CHECK(front() == "Window1");
}

TEST_CASE_FIXTURE(Screens,
                  "what runs for ever stands still under a window, and whatever is awaited goes on") {
    stage->startRenderer();
    const auto makeClip = [] {
        const auto clip = platform::make<Sequence>();
        // A hundred frames are enough for the feather, which plays once, to be still on its way
        // when the window has opened. Nor can a clip come round to the same frame within the three
        // steps of moves.
        for (int width = 1; width <= 100; ++width) {
            const auto frame = platform::make<TextureConfig>();
            frame->build(platform::Texture::empty(width, 1));
            clip->addFrame(frame);
        }
        return clip;
    };
    const auto map = platform::make<Sprite2D>();
    const auto waves = makeClip(), feather = makeClip();
    feather->setLoop(false);
    map->addChild(waves);
    map->addChild(feather);
    platform::Facade::instance().view.get<LayersMediator>()->open(map, "map", GameLayer::MAIN_1);
    bool waited = false, arrived = false;
    const auto hero = platform::make<Sprite2D>(), cloud = platform::make<Sprite2D>();
    map->addChild(hero);
    map->addChild(cloud);
    // Asking takes time: each call lets three steps pass for the whole game, not just for this
    // clip.
    const auto moves = [&](const Sequence& clip) {
        const int before = clip.currentFrame();
        pass(3);
        return clip.currentFrame() != before;
    };
    CHECK(moves(*waves));
    using platform::Tween;
    Tween::wait(hero.get(), 1)->onComplete(platform::Callback<>::unowned([&] { waited = true; }));
    Tween::to(hero.get(), 2, {{"x", 50}})->onComplete(platform::Callback<>::unowned([&] { arrived = true; }));
    // At 600 units in 60 seconds the cloud cannot arrive during the test. The mark as scenery puts
    // it with the endless waves, while the two tweens of the hero have somebody waiting for their
    // end.
    Tween::to(cloud.get(), 60, {{"x", 600}})->scenery();
    open(makeWindow(0));
    settle();
    // Read when the window is already in front, so that the cloud must stay at exactly this place
    // until the window closes.
    const double cloudWas = cloud->x();
    CHECK_FALSE(moves(*waves));
    CHECK(moves(*feather));
    // Has to be long enough for the longer tween, which takes 2 seconds, to end under the window.
    pass(130);
    CHECK(waited);
    CHECK(arrived);
    CHECK(cloud->x() == cloudWas);
    findWindow(0)->close();
    settle();
    CHECK(moves(*waves));
    CHECK(cloud->x() > cloudWas);
}

TEST_CASE_FIXTURE(Screens, "a window that cannot be shown makes way for the next") {
    // Three ways to fail come before the good window: the composition of Window0 does not exist,
    // the settings file of Window1 does not exist, and Window2 has no entry at all.
    Value windows =
        Value::object({{"Window0", "damaged.json"}, {"Window1", "missing.json"}, {"Window3", "window.json"}});
    writeText("some.json", platform::toJson(windows));
    configure("some.json");
    for (int i = 0; i < 4; ++i) open(makeWindow(i));
    settle();
    CHECK(front() == "Window3");
    // A window that failed is not just skipped but taken out of the view.
    CHECK_FALSE(findWindow(2));
}

TEST_CASE_FIXTURE(Screens, "a window whose opening goes wrong says why, and makes way") {
    auto& view = platform::Facade::instance().view;
    // No such kit has been written, so this load fails. The two kit cases below depend on it, one
    // through the window's own list and one through its composition.
    Render::loadContentToGPU("kits/lost.kit");
    SUBCASE("its ready command throws") { view.reg<FaultyWindow>(&platform::classOf<FailingReadyCommand>()); }
    SUBCASE("the kit that it waits for is lost") {
        view.reg<FaultyWindow>(nullptr, std::vector<std::string>{"kits/lost.kit"});
    }
    SUBCASE("the kit of its composition is lost") {
        writeText("blank.json", R"({"key": "blank", "version": "1.1.2", "frames": [{"c": []}],
            "exemplars": {"panel": {"t": "kit element", "k": "kits/lost.kit", "n": "panel"}}})");
        writeText("blank_window.json", R"({"composition": "blank.json", "content": {}})");
        writeText("some.json", R"({"Window0": "blank_window.json", "Window1": "window.json"})");
        configure("some.json");
        view.reg<FaultyWindow>();
    }
    open(makeWindow(1));
    settle();
    CHECK(front() == "Window1");
    CHECK_FALSE(view.has<FaultyWindow>());
}

TEST_CASE_FIXTURE(Screens, "all windows end with their manager") {
    auto& view = platform::Facade::instance().view;
    open(makeWindow(1));
    open(makeWindow(2));
    // Nobody loads this kit, so the window is still waiting for it when the manager goes. Together
    // with one window in front and one behind it, this covers three states at the end.
    view.reg<FaultyWindow>(nullptr, std::vector<std::string>{"kits/never.kit"});
    settle();
    // The Ref keeps the display beyond its window, so that its stage can still be asked for after
    // the deletion.
    const Ref<Composition2D> shown = findWindow(1)->display();
    view.del<WindowsManager>();
    CHECK_FALSE((findWindow(1) || findWindow(2) || view.has<FaultyWindow>() || shown->stage()));
}

TEST_CASE_FIXTURE(Screens, "a screen that is disposed while it waits does not block its layer") {
    auto& layers = *platform::Facade::instance().view.get<LayersMediator>();
    const std::array screens{platform::make<Sprite2D>(), platform::make<Sprite2D>(),
                             platform::make<Sprite2D>()};
    for (std::size_t i = 0; i < screens.size(); ++i)
        layers.open(screens[i], std::to_string(i), GameLayer::MAIN_1);
    // The second screen is still in the queue here. Closing the first must pass over it and bring
    // up the third, at once and without a step of the game.
    screens[1]->dispose();
    layers.closeWithName("0");
    CHECK(screens[2]->stage());
}

TEST_CASE_FIXTURE(Screens, "a screen is closed by its name, its view or its layer, and by nothing else") {
    const auto screen = platform::make<Sprite2D>(), other = platform::make<Sprite2D>();
    const struct {
        const char* by;
        platform::Body body;
        bool closes;
    } cases[]{{"its name", platform::make<CloseLayerWithNameVO>("map"), true},
              {"its view", platform::make<CloseLayerVO>(screen, false), true},
              {"its layer", platform::make<CloseLayerOnPriorityVO>(GameLayer::MAIN_1, false), true},
              {"another view", platform::make<CloseLayerVO>(other, false), false},
              {"a text", "map", false}};
    auto& facade = platform::Facade::instance();
    for (const auto& each : cases) {
        CAPTURE(each.by);
        // Made anew for each row, so that the errors counted are those of this row.
        const test::QuietLog told;
        // The row with another view leaves the screen open, so the next row opens a screen that is
        // already there. It has to be on the stage all the same.
        facade.view.get<LayersMediator>()->open(screen, "map", GameLayer::MAIN_1);
        REQUIRE(screen->stage());
        facade.send(LayersNotifications::CLOSE_SCREEN, each.body);
        CHECK(!screen->stage() == each.closes);
        // A text is no valid request and is reported, while a view that is not open is passed over
        // without an error.
        CHECK(told.errors == (each.body.value().isText() ? 1 : 0));
    }
}

TEST_CASE_FIXTURE(Screens, "only who has reserved a layer can give it back") {
    auto& facade = platform::Facade::instance();
    std::vector<bool> answers;
    facade.addListener(LayersNotifications::LAYER_UNLOCK_RESULT,
                       Callback<const platform::Notification&>::unowned(
                           [&](const platform::Notification& n) { answers.push_back(n.value().asFlag()); }));
    const auto reserve = [](const char* key) {
        return platform::make<ReserveLayerVO>(GameLayer::FRONT, key);
    };
    // Finds out by trying: while the layer is reserved, a screen opened without the key does not
    // reach the stage. The log is kept quiet because a refusal is expected.
    const auto isOpenToAll = [&] {
        const test::QuietLog unsaid;
        const auto screen = platform::make<Sprite2D>();
        facade.view.get<LayersMediator>()->open(screen, "comic", GameLayer::FRONT);
        return screen->stage() != nullptr;
    };
    facade.send(LayersNotifications::LAYER_RESERVE, reserve("mine"));
    facade.send(LayersNotifications::LAYER_UNLOCK, reserve("yours"));
    CHECK_FALSE(isOpenToAll());
    facade.send(LayersNotifications::LAYER_UNLOCK, reserve("mine"));
    CHECK(isOpenToAll());
    // The wrong key is answered with false and the right one with true. Reserving gives no answer
    // here, or there would be three.
    CHECK(answers == std::vector{false, true});
}

TEST_CASE_FIXTURE(Screens, "windows in any order never block, lose or cover each other") {
    const int rounds = 2000;
    std::optional<test::Living> before;
    for (int round = 0; round < rounds; ++round) {
        INFO("round ", round);
        // The round is the seed, so its number alone is enough to play a failing round again.
        platform::Random::seed(static_cast<std::uint64_t>(round));
        std::set<std::string> wanted;
        std::string story;
        // The text is put together only when a check fails, so the message shows the story up to
        // that point and not the empty string of this line.
        INFO(story);
        seen.clear();
        for (int action = 0; action < 24; ++action) {
            const int which = platform::Random::below(windowsCount);
            // The numbers 6, 7 and 8 have no case of their own and fall to the default, so a third
            // of the draws try to open a window.
            switch (platform::Random::below(9)) {
                case 0: {
                    // Closed, so that nobody misses it any more.
                    if (SlowWindow* window = findWindow(which)) {
                        // The name is read before the closing, after which the pointer may no
                        // longer be valid.
                        wanted.erase(window->name());
                        story += " close" + std::to_string(which);
                        window->close();
                    }
                    break;
                }
                case 1:
                    story += " pause";
                    platform::Facade::instance().send(WindowsCommands::PAUSE_WINDOWS);
                    break;
                case 2:
                    story += " resume";
                    platform::Facade::instance().send(WindowsCommands::RESUME_WINDOWS);
                    break;
                case 3: {
                    // Taken out by force.
                    if (SlowWindow* window = findWindow(which)) {
                        wanted.erase(window->name());
                        story += " force" + std::to_string(which);
                        platform::Facade::instance().view.del(*window);
                    }
                    break;
                }
                case 4:
                    story += " pass";
                    pass(platform::Random::below(8));
                    break;
                case 5: {
                    // A Ref and not a pointer: remove is a member of the window, which must stay
                    // alive while its own function takes it out of the manager.
                    if (const Ref<SlowWindow> window = findWindow(which)) {
                        wanted.erase(window->name());
                        story += " remove" + std::to_string(which);
                        window->remove(*manager);
                    }
                    break;
                }
                default: {
                    // The view can hold one window of each type here, so a number that is in use
                    // is left alone.
                    if (findWindow(which)) break;
                    const auto window = makeWindow(which);
                    window->setPriority(priorities[static_cast<std::size_t>(platform::Random::below(6))]);
                    window->hideLower = platform::Random::below(2) == 0;
                    window->openImmediately = platform::Random::below(3) == 0;
                    window->hidingMs = platform::Random::below(2) * 60;
                    window->closingMs = platform::Random::below(2) * 90;
                    story += " open" + std::to_string(which) + "(" + window->priority() +
                             (window->hideLower ? " hide" : "") + (window->openImmediately ? " now" : "") +
                             " " + std::to_string(window->hidingMs) + " " +
                             std::to_string(window->closingMs) + ")";
                    wanted.insert(window->name());
                    // Done before the opening, since a window that opens at once may be announced
                    // within that call. The name may also be left over from an earlier opening in
                    // the same round.
                    seen.erase(window->name());
                    open(window);
                }
            }
        }
        // After a removal the next window waits for a resumption.
        platform::Facade::instance().send(WindowsCommands::PAUSE_WINDOWS);
        platform::Facade::instance().send(WindowsCommands::RESUME_WINDOWS);
        // The bound of 24 turns windows that never go away into a failed check below instead of an
        // endless loop.
        for (int left = 0; manager->isWindowExists() && left < 3 * windowsCount; ++left) {
            pass(12);
            settle();
            if (!manager->isWindowExists()) break;  // the last ones were closing already
            const std::string name = front();
            story += " | front " + name;
            REQUIRE_MESSAGE(!name.empty(), "windows wait, but none is in front");
            // The last character is the number: for Window5, '5' - '0' is 5. The name must not be
            // empty, which is why the line above requires it and does not merely check.
            findWindow(name.back() - '0')->close();
            pass(12);
        }
        settle();
        CHECK_FALSE(manager->isWindowExists());
        // Whatever was opened and not taken back by the story must have been in front at some
        // time, be it during the actions or while the rest was closed one by one.
        for (const std::string& name : wanted) CHECK_MESSAGE(seen.contains(name), name);
        for (int i = 0; i < windowsCount; ++i) CHECK_FALSE(findWindow(i));
        if (round == rounds / 2) before.emplace();  // settings and pools are filled
    }
    // The count was taken after round 1000, so the 999 rounds since then must not have left
    // anything behind.
    CHECK(before->grown() == "");
}
