/*
 * Drives the game as a process of its own on a virtual screen, and judges it by its picture. A
 * Sight boils an area down to 48 mean colours, so that pictures of different sizes can be
 * compared. Each wait goes through waitUntil, which takes a fresh picture with look and then asks
 * its condition; clickUntil sends its clicks from within such a condition. Since shows and at read
 * the same stored picture, their answers between two looks agree.
 */
#include "support/real_program.h"

#include <chrono>
#include <cmath>
#include <csignal>
#include <stdexcept>
#include <thread>

#include "platform/app/codec.h"

namespace test {

using namespace std::chrono_literals;
using platform::Bitmap;
using platform::Files;
using platform::Point;
using platform::Rect;

namespace {

constexpr double stageWidth = 650;
/// Half the size is drawn four times as fast. The game leaves 40 points for a title bar, and takes the
/// middle.
constexpr int windowWidth = 325, windowHeight = 578, margin = 20;
// The window's corner lies at (20, 20) of a screen of 365 by 618; look and click both reckon with
// that.
constexpr int screenWidth = windowWidth + 2 * margin, screenHeight = windowHeight + 2 * margin;

/// Coarse enough for a button that breathes.
constexpr int cellsASide = 4;
// Below this two sights are alike. When one cell of the 16 turns from black to white, the mean is
// 3 * 255 / 48, about 15.9, and they are not.
constexpr double likeness = 14;

constexpr auto patience = 240s;  // ends what hangs; on a busy machine a won level needs more than a minute
constexpr int picturesToRest = 8, picturesToAnswer = 60;

// Appends three means, the lowest byte of the pixel first. Stage points are scaled by the
// picture's width: one that is 325 wide is read at half of them. An area without a pixel gives 0.
void addMeanColour(const Bitmap& picture, const Rect& onStage, std::vector<double>& colours) {
    const double scale = picture.width / stageWidth;
    const auto pixel = [&](double place) { return static_cast<int>(std::lround(place * scale)); };
    for (const int shift : {0, 8, 16}) {
        double sum = 0, count = 0;
        for (int y = pixel(onStage.y); y < pixel(onStage.y + onStage.height); ++y) {
            for (int x = pixel(onStage.x); x < pixel(onStage.x + onStage.width); ++x, ++count)
                sum += picture.at(x, y) >> shift & 0xff;
        }
        colours.push_back(sum / std::max(count, 1.0));
    }
}

// With -displayfd 1, Xvfb prints its display number on its standard output: a line "7" becomes
// "DISPLAY=:7". Other lines are kept for the error, which is thrown at an empty one.
std::string displayOf(const Process& screen) {
    std::string said;
    for (std::string line; !(line = screen.readLine()).empty(); said += "\n" + line) {
        if (line.find_first_not_of("0123456789") == line.npos) return "DISPLAY=:" + line;
    }
    throw std::runtime_error("Xvfb does not start:" + said);
}

}  // namespace

Sight Sight::of(Player& player, const std::string& name) {
    int steps = 0;
    player.waitUntil([&] { return (steps = player.canTap(name) ? steps + 1 : 0) == 120; });
    const Rect all = player.visible(name)->getBounds(nullptr);
    // Its corners show what lies behind it.
    return {name,
            player.application.picture(),
            {all.x + all.width * 0.15, all.y + all.height * 0.15, all.width * 0.7, all.height * 0.7}};
}

Sight::Sight(std::string itsName, const Bitmap& picture, const Rect& itsArea)
    : name(std::move(itsName)), area(itsArea) {
    const double width = area.width / cellsASide, height = area.height / cellsASide;
    for (int down = 0; down < cellsASide; ++down) {
        for (int across = 0; across < cellsASide; ++across)
            addMeanColour(picture, {area.x + across * width, area.y + down * height, width, height}, colours);
    }
}

double Sight::differenceTo(const Sight& other) const {
    double sum = 0;
    for (std::size_t i = 0; i < colours.size(); ++i) sum += std::abs(colours[i] - other.colours[i]);
    return sum / static_cast<double>(colours.size());
}

// The order of the members counts: the screen must run before its number can be read, and the game
// needs that number in its environment.
RealProgram::RealProgram(const std::filesystem::path& data)
    : data_(data),
      screen_({"Xvfb", "-displayfd", "1", "-nolisten", "tcp", "-nolisten", "unix", "-noreset", "-nocursor",
               "-fbdir", data, "-screen", "0",
               std::to_string(screenWidth) + 'x' + std::to_string(screenHeight) + "x24"}),
      display_(displayOf(screen_)),
      game_({"tools/server/start", buildFolder()},
            {display_, "XDG_DATA_HOME=" + data.string(), "SDL_VIDEODRIVER=x11", "SDL_AUDIODRIVER=dummy",
             "LANG=en", "LC_ALL=", "LC_MESSAGES=", "LANGUAGE=", "LP_NUM_THREADS=2"}) {}

/// The screen's file ends with its pixels: blue, green, red and a byte of nothing.
void RealProgram::look() {
    const platform::Bytes file = Files::read(data_ / "Xvfb_screen0").value();
    const auto* pixels = file.data() + file.size() - screenWidth * screenHeight * 4;
    Bitmap picture(windowWidth, windowHeight);
    for (int y = 0; y < windowHeight; ++y) {
        const auto* from = pixels + ((y + margin) * screenWidth + margin) * 4;
        for (int x = 0; x < windowWidth; ++x, from += 4)
            picture.row(y)[x] = Bitmap::pixel(from[2], from[1], from[0]);
    }
    // A picture that stays the same does not move the count on, so the waits in clickUntil stretch
    // with a slow machine.
    pictures_ += picture.pixels != picture_.pixels;
    picture_ = std::move(picture);
}

bool RealProgram::shows(const Sight& sight) const { return at(sight.area).differenceTo(sight) < likeness; }

void RealProgram::waitUntil(const std::string& what, const std::function<bool()>& condition) {
    const auto latest = std::chrono::steady_clock::now() + patience;
    for (look(); !condition(); look()) {
        if (std::chrono::steady_clock::now() > latest || game_.hasEnded()) giveUp(what + " does not come");
        std::this_thread::sleep_for(15ms);
    }
}

/// Then the pointer leaves the window, or the button would look different under it.
void RealProgram::click(Point onStage) const {
    // The stage point (100, 200) becomes (70, 120) on the screen.
    const auto onScreen = [](double place) {
        return std::to_string(margin + std::lround(place * windowWidth / stageWidth));
    };
    Process pointer({"xdotool", "mousemove", onScreen(onStage.x), onScreen(onStage.y), "click", "1",
                     "mousemove", "0", "0"},
                    {display_});
    if (pointer.exitCode() != 0) throw std::runtime_error("xdotool: " + pointer.readLine());
}

void RealProgram::clickUntil(const std::string& what, const std::function<std::optional<Point>()>& aim,
                             const std::function<bool()>& done) {
    // A place first seen at picture 10 is clicked at 18 and, if it stays, again at 78. When it
    // moves or vanishes, the click waits for 8 more pictures; the max keeps that from cutting
    // short the 60 that an answer may take.
    int due = 0;
    std::optional<Point> last;
    waitUntil(what, [&] {
        if (done()) return true;
        const std::optional<Point> place = aim();
        if (place != std::exchange(last, place)) due = std::max(due, pictures_ + picturesToRest);
        if (place && pictures_ >= due) {
            click(*place);
            due = pictures_ + picturesToAnswer;
        }
        return false;
    });
}

// The way needs at least one sight, and the last is awaited but not clicked. A button that has
// vanished gives no aim, so nothing is clicked while the next one is still on its way.
void RealProgram::follow(const std::vector<Sight>& way) {
    waitUntil(way.front().name, [&] { return shows(way.front()); });
    for (std::size_t i = 1; i < way.size(); ++i) {
        const Sight &button = way[i - 1], &next = way[i];
        clickUntil(
            next.name + " after " + button.name,
            [&] { return shows(button) ? std::optional(button.middle()) : std::nullopt; },
            [&] { return shows(next); });
    }
}

int RealProgram::end(int signal) {
    ::kill(game_.id(), signal);
    // From the first error line on, whatever follows is kept too, since its details may stand
    // below it.
    std::string errors;
    for (std::string line; !(line = game_.readLine()).empty();) {
        if (line.starts_with("ERROR:") || line.starts_with("error") || !errors.empty()) errors += "\n" + line;
    }
    if (!errors.empty()) throw std::runtime_error("the log has an error:" + errors);
    if (!comesTrue([&] { return game_.hasEnded() && !isClaimed(data_ / "zovedu-reduzu/practice"); }))
        throw std::runtime_error("the game or its server does not end");
    return game_.exitCode();
}

void RealProgram::giveUp(const std::string& why) {
    Files::replace(buildFolder() / "pictures/real-program.png", platform::encodePng(picture_));
    // Killed before the reading, so that its output comes to an end.
    game_.kill();
    std::string said;
    for (std::string line; !(line = game_.readLine()).empty();) said += "\n" + line;
    throw std::runtime_error(why + " (see build/pictures/real-program.png)" + said);
}

}  // namespace test
