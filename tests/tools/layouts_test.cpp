/*
 * Builds layouts and levels from short sources and compares the resulting JSON with numbers worked
 * out by hand. Desk supplies a jointed bird, a panel, a kit, a font, styles and English texts; a
 * case adds its own layout or level, runs the build through mistakes(), and then reads
 * compositions with result() and single children with state(). Matrices are lists of six numbers,
 * the last two being the shift. The remaining cases feed in one slip at a time and check where the
 * complaint points.
 */
#include <doctest/doctest.h>

#include "support/workbench.h"

using namespace content;
using platform::Value;

namespace {

struct Desk : Workbench {
    Desk() {
        // The head draws one rectangle before the eye and one after it, so the eye lies between
        // two parts of the head. The head is already turned by 90 degrees in the drawing.
        write("pictures/bird.svg",
              R"svg(<svg viewBox="-50 -50 100 100"><g id="bird" transform="translate(0 10)">
            <g id="body"><rect x="-10" y="-10" width="20" height="20"/></g>
            <g id="head" transform="translate(10 -10) rotate(90)"><rect width="8" height="8"/>
                <g id="eye" transform="translate(2 3)"><rect width="2" height="2"/></g>
                <rect x="6" width="4" height="2"/></g>
            </g></svg>)svg");
        write("pictures/panel.svg",
              R"(<svg viewBox="0 0 60 60"><rect x="2" y="4" width="56" height="50"/></svg>)");
        // The braces make two pictures, kit/east/gull and kit/west/gull, so the short name "gull"
        // alone is ambiguous.
        write("kits/a.kit",
              "kit/ui/panel = panel.svg nine 20\nkit/bird = bird.svg rig head,eye\nkit/plain = panel.svg\n"
              "kit/{east,west}/gull = panel.svg\n");
        write("fonts.txt", "Text_30 text all\n");
        write("styles/all.style", R"(
text plain font Text_30 size 20 color #112233 box 100,40
motion pop scale 0:.5 linear 10:1
define group guest way=pop
    gull pic plain  $way 1
define button words key=""
    button
    frames 3
    face pic plain  on 1,3
    txt  text plain "$words"  key $key  y 1:0 hold 3:6
)");
        write("texts/en.txt", "[window]\ntitle = Hello\nplay = Play\n");
    }
    Value result(const std::string& file) const { return readJson(places.output / file, places.output); }
    /// The state of one child on a frame counted from 1.
    Value state(const Value& composition, std::size_t frame, const std::string& name) const {
        // The frames are stored from 0, hence the 1 taken off.
        for (const Value& state : composition["frames"].at(frame - 1)["c"].items())
            if (state.text("e") == name) return state;
        // An absent value stands for a child that is not shown on this frame, and the cases test
        // for it with isAbsent().
        return {};
    }
};

}  // namespace

TEST_CASE("a window becomes frames, children and the settings of its code") {
    Desk desk;
    desk.write("layouts/windows/hello.layout", R"(
window HelloMediator
kits kits/a
label open 2
all group at 100,200 pop 1
    panel pic panel  at 10,0  size 120,60
    title text plain at 0,50  key title
    play  button "x" key=play  at 0,80
    inner clip
        live
        ghost
        fps 12
        spinner pic plain  turn 1:0 linear 5:180  alpha .5
                ~ tint #ff0000/50
)");
    REQUIRE(desk.mistakes() == "");
    const Value window = desk.result("compositions/windows/hello.json");
    CHECK(window.text("key") == "compositions/windows/hello");
    // The motion runs from 0 to 10 and is started on frame 1, so it ends on frame 11, which is
    // also the length of the window.
    CHECK(window["frames"].size() == 11);
    CHECK(window["labels"].integer("open") == 2);
    // The numbers run against the order of the lines: inner is written last and has 0, panel is
    // first of the four and has 3. The group itself takes no number.
    CHECK(window["exemplars"]["inner"].integer("i") == 0);
    // The words come out sorted, not as written, with the frame rate at the end.
    CHECK(window["exemplars"]["inner"].text("description") == "ghost live 12");
    CHECK(window["exemplars"]["panel"].integer("i") == 3);
    CHECK(window["exemplars"]["panel"].text("k") == "kits/a.kit");
    CHECK(window["exemplars"]["title"].text("text") == "Hello");
    // 56 of 60 points are inked: with its margins kept, the ink of 120 points is 116 wide.
    const Value panel = desk.state(window, 11, "panel")["m"];
    CHECK(panel.at(0).asNumber() == doctest::Approx(116 / 56.0).epsilon(.001));
    // The left margin of 2 is not stretched either: the ink begins at 100 + 10 + 2 = 112 on the
    // last frame, when the group has its full size.
    CHECK(panel.at(4).asNumber() + 2 * panel.at(0).asNumber() == doctest::Approx(112).epsilon(.001));
    // A text is placed by the middle of its box of 100 by 40. At half size that gives x = 100 + .5
    // * (0 - 50) = 75 and y = 200 + .5 * (50 - 20) = 215.
    CHECK(desk.state(window, 1, "title")["m"] == Value::list({.5, 0, 0, .5, 75, 215}));
    // Halfway from frame 1 to 11 the scale is halfway from .5 to 1.
    CHECK(desk.state(window, 6, "title")["m"].at(0).asNumber() == .75);

    // A clip within a window becomes a composition of its own, in a folder named after the window.
    const Value spinner = desk.state(desk.result("compositions/windows/hello/inner.json"), 3, "spinner");
    // Frame 3 is halfway to 180 degrees, and the sine of 90 degrees is 1.
    CHECK(spinner["m"].at(1).asNumber() == 1);
    CHECK(spinner.number("a") == 50);
    // A tint at half strength takes green halfway from 255 to 0, rounded to 128. The opacity above
    // is counted in hundredths.
    CHECK(spinner.number("g") == 128);
    const Value button = desk.result("compositions/windows/hello/play.json");
    CHECK(button["frames"].size() == 3);
    CHECK(desk.state(button, 2, "face").isAbsent());
    // The held value jumps to 6 on frame 3; half the height of the box is taken off, 6 - 20 = -14.
    CHECK(desk.state(button, 3, "txt")["m"].at(5).asNumber() == -14);

    const Value settings = desk.result("settings/windows/HelloMediator.json");
    CHECK(settings.text("composition") == "compositions/windows/hello.json");
    // A text is listed with its key and a button with its kind; the text inside the button is
    // reached by a dotted name. Panel and inner are not listed.
    CHECK(settings["content"] ==
          Value::object({{"title", "title"}, {"play", "button"}, {"play.txt", "play"}}));
    CHECK(desk.result("settings/windows/referrer.json").text("HelloMediator") ==
          "settings/windows/HelloMediator.json");
}

TEST_CASE("a property moves what it stands beside as the designer was told") {
    Desk desk;
    desk.write("layouts/moves.layout", R"(
kits kits/a
slow    pic plain  x 1:0 in 21:100
fast    pic plain  x 1:0 out 21:100
jump    pic plain  x 1:0 hold 21:100
behind  pic plain  x 1:0 back 21:100
beyond  pic plain  x 1:0 over 21:100
swing   pic plain  x sway:10/20+5
wide    pic plain  scalex 2
tall    pic plain  scaley 2
corner  pic plain  turn 90  pivot 10,20
grown   pic plain  pop 1-21
lamp    group  on 2-21  alpha .5  tint #ff0000
    flame pic plain  alpha .5  tint #0000ff
    glass pic plain
)");
    REQUIRE(desk.mistakes() == "");
    const Value moves = desk.result("compositions/moves.json");
    const auto x = [&](const char* name, std::size_t frame) {
        return desk.state(moves, frame, name)["m"].at(4).asNumber();
    };
    // Halfway, "in" has covered the square of .5, a quarter of the way, and "out" the remaining
    // three quarters.
    CHECK(x("slow", 11) == 25);
    CHECK(x("fast", 11) == 75);
    CHECK(x("jump", 20) == 0);
    // "back" first draws away from its goal and "over" shoots past it, so both leave the range
    // from 0 to 100.
    CHECK(x("behind", 6) < 0);
    CHECK(x("beyond", 16) > 100);
    // The sway is 10 wide with a period of 20 frames, begun 5 frames late: it passes 0 on frame 6
    // and reaches 10 a quarter of a period later, on frame 11.
    CHECK(x("swing", 6) == 0);
    CHECK(x("swing", 11) == 10);
    CHECK(desk.state(moves, 1, "wide")["m"] == Value::list({2, 0, 0, 1, 0, 0}));
    CHECK(desk.state(moves, 1, "tall")["m"] == Value::list({1, 0, 0, 2, 0, 0}));
    // The pivot must stay where it is: a turn by 90 degrees takes 10,20 to -20,10, and the shift
    // of 30,10 brings it back to 10,20.
    CHECK(desk.state(moves, 1, "corner")["m"] == Value::list({0, 1, -1, 0, 30, 10}));
    // Given a range, the motion of ten frames is stretched over twenty, so frame 11 is its middle.
    CHECK(desk.state(moves, 11, "grown")["m"] == Value::list({.75, 0, 0, .75, 0, 0}));
    // The group is shown from frame 2 on, and its children follow it.
    CHECK(desk.state(moves, 1, "flame").isAbsent());
    const Value flame = desk.state(moves, 2, "flame"), glass = desk.state(moves, 2, "glass");
    // Opacities multiply, .5 * .5 = .25, but the flame's own tint replaces that of the group. The
    // glass has none and takes the red.
    CHECK(flame.number("a") == 25);
    CHECK(flame.number("b") == 255);
    CHECK(glass.number("a") == 50);
    CHECK(glass.number("r") == 255);
}

TEST_CASE("a figure stands as it was drawn, and its parts turn round their joints") {
    Desk desk;
    desk.write("layouts/bird.layout", R"(
kits kits/a
bird rig kit/bird at 100,0
    head turn 2:0 linear 3:90
    hat  pic plain in eye behind head
)");
    REQUIRE(desk.mistakes() == "");
    const Value bird = desk.result("compositions/bird.json");
    // The head goes on above the eye, so it is cut into two pictures.
    const std::vector<std::string> order{"bird_base", "hat", "bird_head", "bird_eye", "bird_head-2"};
    // The list goes from the back to the front, while the stored numbers fall from 4 to 0.
    for (std::size_t i = 0; i < order.size(); ++i)
        CHECK(bird["exemplars"][order[i]].integer("i", -1) == static_cast<int>(order.size() - 1 - i));
    // The joint is at 100 + 0 + 10 = 110 and 10 - 10 = 0, with the quarter turn of the drawing
    // kept.
    CHECK(desk.state(bird, 1, "bird_head")["m"] == Value::list({0, 1, -1, 0, 110, 0}));
    // The eye's place 2,3 turns with the head into -3,2, which gives 110 - 3 = 107 and 0 + 2 = 2.
    CHECK(desk.state(bird, 1, "bird_eye")["m"] == Value::list({0, 1, -1, 0, 107, 2}));
    // The layout adds another quarter turn on frame 3: 2,3 becomes -2,-3, so the eye stands at
    // 108,-3.
    CHECK(desk.state(bird, 3, "bird_eye")["m"] == Value::list({-1, 0, 0, -1, 108, -3}));
    // The hat moves with the eye although it is drawn behind the head: what a child follows and
    // where it is stacked are separate matters.
    CHECK(desk.state(bird, 3, "hat")["m"] == Value::list({-1, 0, 0, -1, 108, -3}));
}

TEST_CASE("a mistake is told with its file and line") {
    for (const auto& [line, message] : std::vector<std::pair<std::string, const char*>>{
             {"a pic nothing", "no kit of this layout has \"nothing\""},
             {"a text huge", "there is no text style \"huge\""},
             {"a pic plain at 5", "has 1 numbers"},
             {"a pic plain at 1,2 wide", "\"wide\" is no property"},
             {"a pic plain alpha 3:0 2:1", "not later than the one before"},
             {"a pic plain mask b", "no picture \"b\" to mask with"},
             {"a pic plain in a", "moves along with itself"},
             {"a layout other", "there is no layouts/other.layout"},
             {"a button", "the value of \"words\" is missing"},
             {"a button play title now", "too many values"},
             {"a button play color=red", "has no parameter \"color\""},
             {"a button play key=nobody", "content/styles/all.style:10: texts/en.txt has no \"nobody\""},
             {"a guest pop", "\"pop\" may move all of it, or be its \"way\""},
             {"a pic plain\n    b pic plain", "nothing reads the lines below \"a\""},
             {"a pic gull", "may be kit/east/gull or kit/west/gull"},
             {"a text plain key nobody", "texts/en.txt has no \"nobody\""},
             {"a text plain \"水\"", "the font Text_30 has no letter"},
             {"a text plain font Text_31", "there is no font \"Text_31\""},
             {"a text plain color red", "written as #rrggbb"},
             {"a layout bad", "contains itself"},
             {"a pic plain x 1/(2", "not a number"}}) {
        CAPTURE(line);
        Desk desk;
        desk.write("layouts/bad.layout", "kits kits/a\n" + line + "\n");
        const std::string mistakes = desk.mistakes();
        // A slip that shows up inside a style is still told first with the line of the layout that
        // uses it; the line in the style comes later in the same message.
        CHECK(mistakes.starts_with("content/layouts/bad.layout:2: "));
        CHECK(mistakes == doctest::Contains(message));
        CHECK(desk.mistakes() == mistakes);  // it does not go away by itself
    }
}

TEST_CASE("two layouts cannot make the same window, and a new style reaches those that use it") {
    Desk desk;
    desk.write("layouts/a.layout", "window Hello\ntitle text plain \"12\"\n");
    REQUIRE(desk.mistakes() == "");
    // The layout itself stays untouched, so the new size can reach it only if the build knows
    // which styles it uses. The shorter file still holds the one style this layout needs.
    desk.write("styles/all.style", "text plain font Text_30 size 25\n");
    REQUIRE(desk.mistakes() == "");
    CHECK(desk.result("compositions/a.json")["exemplars"]["title"].integer("size") == 25);
    desk.write("layouts/b.layout", "window Hello\n");
    // Both layouts would write the same settings file; the complaint falls on b and names a as the
    // earlier maker.
    CHECK(desk.mistakes() ==
          "content/layouts/b.layout: settings/windows/Hello.json is already made by "
          "content/layouts/a.layout\n");
}

TEST_CASE("a level is a drawing of its grid") {
    Desk desk;
    // The signs defined here can be used in the levels: a ball of its own, a mark put behind
    // another ball, and a ball with further attributes.
    desk.write("levels/balls.txt", "W type 6\n* modifier 2\nF = type 26 color -1 bombTimer 9\n");
    const std::string head = "mode classic\ngaps 3\nshots 20\ncolors 3\nstars 100 200 300\n";
    desk.write("levels/level_1.level", head + "grid\n a . b* W\n  c F\n a\n");
    REQUIRE(desk.mistakes() == "");
    const Value level = desk.result("levels/level_1.json")["level"];
    CHECK(level.integer("queue") == 20);
    const Value& graph = level["graph"];
    REQUIRE(graph.size() == 6);
    // The dot takes a place but makes no ball, so b is the second ball and yet has x 2. Letters
    // count colours from 0, and the mark has become a modifier.
    CHECK(graph.at(1) ==
          Value::object({{"type", 1}, {"color", 1}, {"modifiers", Value::list({"2"})}, {"x", 2}, {"y", 0}}));
    CHECK(graph.at(2).integer("type") == 6);
    // The balls are listed row by row: a, b and W, then c and F, then the last a.
    CHECK(graph.at(4)["attributes"].integer("bombTimer") == 9);
    CHECK(graph.at(5).integer("y") == 2);

    desk.write("levels/level_1.level",
               "mode wheel\nshots 9\ncolors 1\nfriction 2\nstars 1 2 3\n"
               "K = type 104\ngrid\n a a K\n  a\n");
    REQUIRE(desk.mistakes() == "");
    const Value wheel = desk.result("levels/level_1.json")["level"];
    // The pivot is the place of K, third in the top row, and K is defined in the level itself
    // instead of balls.txt.
    CHECK(wheel["graphPivot"] == Value::object({{"x", 2}, {"y", 0}}));
    CHECK(wheel.integer("wheelFrictionIndex") == 2);

    for (const auto& [text, message] : std::vector<std::pair<std::string, const char*>>{
             {head + "grid\n a q\n", ":7: unknown ball \"q\""},
             {head + "grid\n d\n", "more colours than"},
             {head + "sort roygbiv default\ngrid\n a\n", ":6: nothing reads \"default\""},
             {"mode classic\ngaps 1\nshots 9\ncolors 6\nstars 1 2 3\ngrid\n a\n",
              ":4: a level has 1 to 5 colours"},
             {head + "grid\n a a a a a a a a a a a\n  a a a a a a a a a a a\n", ":8: line 1 has room for 10"},
             {head + "grid\n", "has no balls"},
             {"mode wheel\nshots 9\ncolors 1\nstars 1 2 3\ngrid\n a\n", "no"},
             {"mode save\nshots 9\ncolors 1\nstars 1 2 3\ngrid\n a\n", "needs a group to free"},
             {"mode hit\nshots 9\ncolors 1\nstars 1 2 3\ngrid\n a\n", "needs a group to free"},
             {"mode wheel\ncolors 1\nstars 1 2 3\nK = type 104\ngrid\n a K\n", "has no \"shots\""},
             {head + "grid\n .\n  a\n", "top line, which is not empty"},
             {head + "Z = type 99\ngrid\n a Z\n", "line 1 of the grid, ball 2: there is no ball of type 99"},
             {"mode classic\ngaps 1\nshots 9\ncolors 1\nstars 1 3 2\ngrid\n a\n", "each star wants more"},
             {"mode classic\ngaps 1\nshots 9\ncolors 1\nstars 3 2 1\ngrid\n a\n", "each star wants more"}}) {
        CAPTURE(text);
        // The same desk and file serve each entry, so the complaint must follow the new text and
        // not the one before.
        desk.write("levels/level_1.level", text);
        const std::string mistakes = desk.mistakes();
        CHECK(mistakes.starts_with("content/levels/level_1.level:"));
        CHECK(mistakes == doctest::Contains(message));
    }
}
