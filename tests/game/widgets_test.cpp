/*
 * Opens one made-up window, Sampler, through the scripted Player and tries out the widgets on its
 * parts: list, scroll bar, countdown, check box, progress groove and reward tile. Each subcase
 * starts with a fresh player and window, so what one does to the rows is not seen by the next. The
 * list is filled from the vector of numbers, and tests change that vector and then call showRows
 * to bring the rows up to date.
 */
#include <doctest/doctest.h>

#include "game/views/widgets/check_box.h"
#include "game/views/widgets/countdown_text.h"
#include "game/views/widgets/list_view.h"
#include "game/views/widgets/reward_row.h"
#include "game/views/widgets/tooltip.h"
#include "game/views/windows/game_window.h"
#include "support/player.h"
#include "tarvex/framework/common/root_stage_mediator.h"

using namespace game;
using platform::make;
using platform::Point;
using tarvex::Composition2D;

namespace {

constexpr int mouse = 0;

/// A list of which four rows are seen; a row goes when its button is tapped.
class Sampler final : public GameWindow {
public:
    std::vector<int> numbers{0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11};

    Sampler() : GameWindow("SamplerMediator", Priority::PRIORITY_NORMAL) {}
    ListView& list() const { return *part("list").getComponent<ListView>(); }
    void showRows() { list().show(numbers.size(), {this, &Sampler::fillRow}); }

private:
    void fill() override {
        part("list").addComponent<ListView>(part("row"), 98);
        part("tabOpen").gotoLabel("open");
        showRows();
    }
    void fillRow(Composition2D& row, int index) {
        row.child<tarvex::Text2D>("txtName").setText("Bird " + std::to_string(numbers[std::size_t(index)]));
        // The handler keeps the position the row had when it was filled. After an erase the
        // positions behind it shift by one, so the rows have to be filled anew before the next
        // tap.
        onTap(row.child("btnRow"), {this, [this, index] {
                                        numbers.erase(numbers.begin() + index);
                                        showRows();
                                    }});
    }
};

}  // namespace

TEST_CASE("the widgets of windows") {
    Player player({.language = "de"});
    openWindow<Sampler>();
    Sampler& window = player.waitFor<Sampler>();
    const auto reaches = [&](int row) { return player.canTap("row_" + std::to_string(row) + ".btnRow"); };
    REQUIRE(reaches(3));
    REQUIRE_FALSE(reaches(4));

    SUBCASE("a list's rows speak the player's language, and close ranks where it was scrolled to") {
        CHECK(player.text("row_0.btnRow") == localized("button_send"));
        // 99 lies beyond the twelve rows, so the list has to stop at its end, with rows 8 to 11 in
        // view. Once row 11 is gone, rows 7 to 10 are in view, and "Bird 7" still stands in row 7.
        window.list().goToRow(99);
        player.tap("row_11.btnRow");
        CHECK(player.text("row_7.txtName") == "Bird 7");
        CHECK(reaches(7));
        CHECK(player.visible("scroll"));
        // Four rows just fill the view, so there is nothing left to scroll.
        window.numbers.resize(4);
        window.showRows();
        CHECK(reaches(0));
        CHECK_FALSE(player.visible("scroll"));
    }
    SUBCASE("a swipe that begins on a button scrolls, runs on, and presses nothing") {
        const Point button = player.visible("row_3.btnRow")->localToGlobal({});
        player.swipe(button, button - Point{0, 200}, 0.2);
        player.wait(1);
        CHECK(window.numbers.size() == 12);
        CHECK(reaches(6));
        player.picture("sampler");
        // Back at the top, a plain tap on the same button removes its row: the swipe has not put
        // the button out of use.
        window.list().goToRow(0);
        player.tap("row_3.btnRow");
        CHECK(window.numbers.size() == 11);
    }
    SUBCASE("the knob and the wheel") {
        const Point knob = player.visible("scroll.button")->localToGlobal({});
        player.swipe(knob, knob + Point{0, 500});
        player.wait(1);
        CHECK(reaches(11));

        auto& wheel = player.facade.view.get<tarvex::RootStageMediator>()->stage().wheel;
        const auto turnAt = [&](Point place) {
            platform::Renderer::current()->touch(mouse, platform::TouchPhase::hover, place);
            // One step lets the new place of the pointer arrive before the wheel turns.
            player.run(1);
            wheel.dispatch(2.0);
            player.wait(1);
        };
        turnAt({200, 600});
        turnAt({20, 600});
        // The knob had brought rows 8 to 11 into view. Rows 6 and 9 together mean that both turns
        // moved the list back by two rows in all.
        CHECK(reaches(6));
        CHECK(reaches(9));
    }
    SUBCASE("a countdown follows its time and tells its end once") {
        double left = 61;
        int ends = 0;
        showCountdown(window.part<tarvex::Text2D>("clock.txtTimer"), [&] { return left; },
                      {&window, [&] { ++ends; }});
        CHECK(player.text("txtTimer") == "00:01:01");
        left = -3;
        player.wait(1);
        CHECK(player.text("txtTimer") == "00:00:00");
        CHECK(ends == 1);
        // The countdown refers to the local variables left and ends, so the window has to go
        // before they do.
        player.facade.view.del<Sampler>();
    }
    SUBCASE("a check box turns over at each touch, until it is destroyed") {
        const auto box = make<BaseCheckBox>(&window.part("tabOpen"));
        player.tap("tabOpen");
        CHECK(window.part("tabOpen").currentFrame() == BaseCheckBox::CHECK);
        box->destroy();
        player.tap("tabOpen");
        CHECK(box->checked());
    }
    SUBCASE("a groove is empty only at none and full only at all") {
        Composition2D& groove = window.part("groove");
        // Frames run from 0 to 50. 299 of 300 would be 49.8 and stays at 49, 1 of 300 is lifted to
        // 1, 400 of 300 is held at 50, and a total of 0 gives frame 0.
        for (const auto& [done, total, frame] :
             {std::array{0, 300, 0}, {1, 300, 1}, {299, 300, 49}, {400, 300, 50}, {3, 0, 0}}) {
            showProgress(groove, done, total);
            CHECK(groove.currentFrame() == frame);
        }
    }
    SUBCASE("a tile that is filled again shows one icon") {
        // No step runs between the two fills, so the second comes right on top of the first.
        showReward(window.part("gift"), make<ItemProduct>(1, "Frog_Bubble"));
        showReward(window.part("gift"), make<CoinsProduct>(5));
        player.wait(0.5);
        CHECK(window.part("gift.icon").numChildren() == 1);
        CHECK(player.text("gift") == "x5");
    }
}
