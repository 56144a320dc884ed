#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "platform/scene/bitmap.h"
#include "support/player.h"
#include "support/server_process.h"

namespace test {

/// How a thing looks on the screen, roughly. The test player learns it in a rehearsal, so no test knows a
/// layout.
struct Sight {
    /// Waits until a finger could reach it for two seconds. The player must be one who is drawn.
    static Sight of(Player& player, const std::string& name);
    /// The picture may be of any size; the area is that of the stage.
    Sight(std::string name, const platform::Bitmap& picture, const platform::Rect& area);

    /// The mean difference of a colour, from 0 to 255.
    double differenceTo(const Sight& other) const;
    platform::Point middle() const { return {area.x + area.width / 2, area.y + area.height / 2}; }

    std::string name;
    platform::Rect area;
    std::vector<double> colours;
};

/// The shipped program, started as ./play starts it, on a screen of its own (Xvfb). It is known only from
/// outside: by its picture, the pointer, and what it prints. Whatever does not come throws, and leaves
/// build/pictures/real-program.png.
class RealProgram {
public:
    /// The player's folder is "zovedu-reduzu" in `data`.
    explicit RealProgram(const std::filesystem::path& data);

    bool shows(const Sight& sight) const;
    /// What it shows in that place now.
    Sight at(const platform::Rect& area) const { return {{}, picture_, area}; }
    void waitUntil(const std::string& what, const std::function<bool()>& condition);
    /// Clicks where `aim` says, once that has stood for a moment; and again, when the game has drawn many
    /// pictures and it is not `done`.
    void clickUntil(const std::string& what, const std::function<std::optional<platform::Point>()>& aim,
                    const std::function<bool()>& done);
    /// Clicks each when it is there, and returns in the first picture that shows the last.
    void follow(const std::vector<Sight>& way);

    /// Answers the exit code. Throws when it has printed an error, or its server stays.
    int end(int signal);

private:
    void look();
    void click(platform::Point onStage) const;
    [[noreturn]] void giveUp(const std::string& why);

    std::filesystem::path data_;
    Process screen_;
    std::string display_;
    Process game_;
    platform::Bitmap picture_;
    /// How many different ones were seen: the game's clock, as far as one can tell from outside.
    int pictures_ = 0;
};

}  // namespace test
