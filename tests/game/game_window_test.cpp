/*
 * Opens small windows of its own and checks that closing one runs its action a single time and
 * then gives up its kit, whatever state the window was in. Greeting counts its actions in static
 * fields, which the test reads once the window is gone. The second test covers the holders
 * underneath: a kit or an input lock stays in force until its last holder lets go.
 */
#include <doctest/doctest.h>

#include "game/dataBase/common/user_control.h"
#include "game/views/windows/game_window.h"
#include "support/player.h"
#include "tarvex/framework/render/render.h"

using namespace game;
using tarvex::Render;

namespace {

constexpr const char* itsKit = "kits/birthday.kit";
constexpr platform::Point besideThePanel{20, 1100};

/// Acts on its way out, as most windows do.
class Greeting final : public GameWindow {
public:
    // Static, because the checks read both after the window has been destroyed.
    static inline int acted = 0;
    static inline int frameWhenActing = -1;

    explicit Greeting(std::string_view priority = Priority::PRIORITY_NORMAL);
    void leave() {
        closeThen({this, [this] {
                       ++acted;
                       // A window can be closed before its kit arrives and then has no display;
                       // the action still counts, but there is no frame to note.
                       if (display()) frameWhenActing = display()->currentFrame();
                   }});
    }

private:
    void backdropTouched() override { leave(); }
};

class GreetingButtons final : public WindowButtons<Greeting> {
    void pressed(const std::string&) override { window().leave(); }
};

Greeting::Greeting(std::string_view priority)
    : GameWindow("HappyBirthdayMediator", priority, commands<GreetingButtons>()) {
    // doctest runs the test case again for each subcase, so the count must start afresh with every
    // new Greeting.
    acted = 0;
}

class Notice final : public GameWindow {
public:
    Notice() : GameWindow("NoInternetMediator", Priority::PRIORITY_HIGH) {}
};

}  // namespace

TEST_CASE("a window plays backwards, acts once, and frees its kit") {
    Player player;
    REQUIRE_FALSE(Render::isGroupActive(itsKit));
    openWindow<Greeting>();

    SUBCASE("however often it is tapped") {
        auto& window = player.waitFor<Greeting>();
        CHECK(Render::isGroupActive(itsKit));
        CHECK(window.part("cake").playing());
        // Read before the first tap, while the window certainly exists. Frames count from zero: of
        // 20 frames the last is 19.
        const int last = window.display()->totalFrames() - 1;
        const platform::Point button = window.part("btnOk").localToGlobal({});
        player.tap(button);
        CHECK(Greeting::acted == 0);
        player.tap(button);
        player.tap(besideThePanel);
        player.waitUntilGone<Greeting>();
        CHECK(Greeting::frameWhenActing == last);
    }
    SUBCASE("the second half of the double tap that opened it does not close it") {
        player.waitUntil([&] { return player.sees<Greeting>(); });
        player.tap(besideThePanel);
        player.wait(1);
        REQUIRE(player.sees<Greeting>());
        player.tap({325, 160});  // through the rays
        player.waitUntilGone<Greeting>();
    }
    SUBCASE("also while its kit is still on the way") {
        player.facade.view.get<Greeting>()->leave();
        player.wait(1);
    }
    SUBCASE("also while it waits for its turn") {
        // The Greeting opened above goes first, so the one left behind the Notice of higher
        // priority is the one that is counted.
        player.facade.view.del<Greeting>();
        openWindow<Notice>();
        player.waitFor<Notice>();
        openWindow<Greeting>();
        player.wait(1);
        player.facade.view.get<Greeting>()->leave();
    }
    CHECK(Greeting::acted == 1);
    CHECK_FALSE(player.facade.view.has<Greeting>());
    CHECK_FALSE(Render::isGroupActive(itsKit));
}

TEST_CASE("kits and input are given back by their last holder") {
    Player player;
    player.waitUntil(CommonProxy::userControlEnable);

    Kits first, second;
    first.hold({itsKit, "kits/ui_common.kit"});
    second.hold({itsKit});
    player.waitUntil([] { return Render::isGroupActive(itsKit); });
    first.release();
    CHECK(Render::isGroupActive(itsKit));
    CHECK(Render::isGroupActive("kits/ui_common.kit"));
    second.release();
    CHECK_FALSE(Render::isGroupActive(itsKit));

    const auto flight = platform::make<platform::Object>(), screen = platform::make<platform::Object>();
    InputLock ofFlight, ofScreen;
    ofFlight.take(*flight);
    ofScreen.take(*screen);
    // Each lock has its own owner. Releasing one leaves the input locked for the other, and
    // disposing of the second owner frees it without a call to release.
    ofFlight.release();
    CHECK_FALSE(CommonProxy::userControlEnable());
    screen->dispose();
    CHECK(CommonProxy::userControlEnable());
}
