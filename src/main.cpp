/*
 * Reads the command line, prepares the surroundings of the game and runs it, either in a window
 * until it ends or hidden until one picture is saved. Options are checked while they are read, so
 * a bad level or number is reported before any window opens. What the game needs from them is
 * passed on as launch parameters, which are set before the game object is made. A failure anywhere
 * travels as an exception to main(), which prints one line and returns 1.
 */
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <optional>
#include <random>
#include <stdexcept>
#include <string>
#include <thread>

#include "game/mechanics/balls/level_rules.h"
#include "game/zovedu_reduzu.h"
#include "platform/app/application.h"
#include "platform/app/background.h"
#include "platform/app/codec.h"
#include "platform/app/device.h"
#include "platform/app/files.h"
#include "platform/core/clock.h"
#include "platform/sound/sound.h"
#include "tarvex/bbshot/grid_process.h"

namespace {

constexpr const char* help =
    "./play [--level NUMBER|FILE] [--seed NUMBER] [--picture FILE] [--offline | --server ADDRESS]\n"
    "  --level    tries that level out, and books nothing; a level file may lie anywhere\n"
    "  --seed     the same chances every time\n"
    "  --picture  saves a picture of the first quiet moment (PNG), then ends\n"
    "  --offline  as on a device without network\n"
    "  --server   speaks to that server instead of the practice server\n";

// An empty string means that the option was not given. After read(), `level` holds either digits
// or the absolute path of a level file.
struct Options {
    std::string level;
    std::optional<std::uint64_t> seed;
    std::string picture;
    std::string server;
    bool offline = false;
    bool help = false;
};

std::uint64_t wholeNumber(const std::string& option, const std::string& text) {
    char* end = nullptr;
    const std::uint64_t number = std::strtoull(text.c_str(), &end, 10);
    // strtoull would accept "-1" and wrap it to a huge number, hence the test for the sign. In
    // "12a" it stops at the "a", so *end is not zero and the text is refused.
    if (text.empty() || text.front() == '-' || *end)
        throw std::runtime_error(option + " needs a whole number");
    return number;
}

/// Its author hears in one line what is wrong with it, before the game starts.
void checkLevelFile(const std::string& file) {
    const auto bytes = platform::Files::read(file);
    if (!bytes) throw std::runtime_error("there is no level file " + file);
    std::string cause;
    const platform::Value level = platform::parseJson(platform::textOf(*bytes), &cause);
    if (level.isAbsent()) throw std::runtime_error(file + " is no JSON: " + cause);
    try {
        // Reading the design and both checks report by throwing. LevelRefused has its own handler
        // ahead of the general one because its message is in `forAuthor`.
        const tarvex::TeskLevelConfig design(level);
        game::requireAmmunition(design.level);
        tarvex::GridProcess::checkBuildable(design.level);
    } catch (const tarvex::LevelRefused& refused) {
        throw std::runtime_error(file + ": " + refused.forAuthor);
    } catch (const std::exception& error) {
        throw std::runtime_error(file + ": " + error.what());
    }
}

void checkLevelNumber(const std::string& number) {
    // The number is used as it was typed: "12" looks for levels/level_12.json, and "012" for
    // level_012.json.
    const auto file = platform::Files::contentFolder() / "levels" / ("level_" + number + ".json");
    if (!std::filesystem::exists(file)) throw std::runtime_error("there is no level " + number);
}

Options read(int count, char** words) {
    Options options;
    for (int i = 1; i < count; ++i) {
        const std::string option = words[i];
        // Moves `i` on to the value, so that the loop does not take it for an option. For "--seed
        // 7" in places 1 and 2, `i` becomes 2 here and the loop goes on at 3.
        const auto value = [&] {
            if (++i >= count) throw std::runtime_error(option + " needs a value");
            return std::string(words[i]);
        };
        if (option == "--help" || option == "-h") {
            options.help = true;
        } else if (option == "--offline") {
            options.offline = true;
        } else if (option == "--seed") {
            options.seed = wholeNumber(option, value());
        } else if (option == "--picture") {
            options.picture = value();
        } else if (option == "--server") {
            options.server = value();
            if (!options.server.starts_with("http://") && !options.server.starts_with("https://"))
                throw std::runtime_error("--server needs an address that begins with http:// or https://");
        } else if (option == "--level") {
            options.level = value();
            // Digits alone are a level's number; a name such as "12b" is taken for a file.
            const bool number = options.level.find_first_not_of("0123456789") == std::string::npos;
            if (number) {
                checkLevelNumber(options.level);
            } else {
                checkLevelFile(options.level);
                // A relative path would depend on the working directory at the time the game opens
                // the file.
                options.level = std::filesystem::absolute(options.level);
            }
        } else {
            throw std::runtime_error("unknown option " + option + " (--help lists them)");
        }
    }
    return options;
}

/// A run for a picture plays on a copy of the player's folder: it costs him no life, and may stand beside his
/// running game.
class FolderCopy {
public:
    FolderCopy() {
        platform::Application::hearSignals();  // or a run that is interrupted would leave the copy behind
        std::string name = (std::filesystem::temp_directory_path() / "zovedu-picture-XXXXXX").string();
        // mkdtemp writes the chosen letters over the X's in the string's own buffer and creates
        // the folder, so `name` is the real path afterwards.
        if (!mkdtemp(name.data())) throw std::runtime_error("there is no room for temporary files");
        path_ = name;
        std::error_code none;  // he may never have played
        // With an error code instead of exceptions, a missing source folder leaves the copy empty
        // and the run goes on.
        std::filesystem::copy(platform::Files::privateFolder(), path_,
                              std::filesystem::copy_options::recursive, none);
        // Must follow the copying, which still reads from the player's own folder. From here on
        // the game's private files are those of the copy.
        platform::Files::setPrivateFolder(path_);
    }
    // Two objects with the same path would remove the folder twice, the first while the other
    // still uses it.
    FolderCopy(const FolderCopy&) = delete;
    FolderCopy& operator=(const FolderCopy&) = delete;
    ~FolderCopy() {
        // The error code keeps a failed removal from throwing out of the destructor.
        std::error_code none;
        std::filesystem::remove_all(path_, none);
    }

private:
    platform::Path path_;
};

/// The first moment at which everything has been loaded for long enough to have come to its place.
void savePicture(platform::Application& application, const std::string& file) {
    // Shared with the listener, which stays on the stage after this function has returned and its
    // locals are gone.
    const auto errors = std::make_shared<int>(0);
    application.stage().uncaughtError.add(platform::Callback<>::unowned([errors] { ++*errors; }));
    // The picture needs 300 quiet steps in a row, within 3600 counted steps.
    constexpr int calm = 5 * 60, most = 60 * 60;
    const double start = platform::Clock::realMs();
    for (int step = 0, quiet = 0; step < most && quiet < calm && !application.ending(); ++step) {
        application.step();
        // One busy step starts the count anew: 299 quiet steps and then a busy one give 0.
        quiet = platform::Background::busy() ? 0 : quiet + 1;
        // Work on other threads takes its time, whatever the game's clock says.
        if (quiet == 0 && platform::Clock::realMs() - start < 20'000) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            --step;
        }
    }
    // Running out of steps is no error: the picture is then taken as things stand. An interruption
    // is one.
    if (application.ending()) throw std::runtime_error("interrupted: no picture was saved");
    const platform::Bitmap picture = application.picture();
    if (picture.empty() || !platform::Files::replace(file, platform::encodePng(picture))) {
        throw std::runtime_error("no picture was saved");
    }
    // Tested after saving, so the picture is there to look at although the run is reported as
    // failed.
    if (*errors > 0) throw std::runtime_error("the picture shows the game after an error");
}

}  // namespace

int main(int count, char** words) {
    try {
        const Options options = read(count, words);
        if (options.help) {
            std::fputs(help, stdout);
            return 0;
        }
        // With a seed given, the chances repeat; otherwise each run draws its own.
        platform::Random::seed(options.seed ? *options.seed : std::random_device{}());
        if (!options.level.empty()) platform::Device::setLaunchParameter("level", options.level);
        platform::Device::setLaunchParameter("server", options.server);
        if (options.offline) platform::Device::setLaunchParameter("offline", "yes");

        // Declared before the application and the game, and therefore destroyed after them, also
        // when an exception ends the run: the folder goes once they no longer use it.
        std::optional<FolderCopy> copy;
        if (!options.picture.empty()) copy.emplace();
        // Comes after the copy has been made, so a picture run claims its own folder and does not
        // collide with a game that is running.
        if (!platform::Files::claimPrivateFolder()) throw std::runtime_error("the game is running already");

        using Window = platform::Application::Window;
        platform::Application application(options.picture.empty() ? Window::shown : Window::hidden);
        if (options.picture.empty()) {
            // A picture run has a hidden window, so it opens no sound output and sets no icon.
            platform::SoundOutput::open();
            const auto icon = platform::Files::read(platform::Files::contentFolder() / "bitmaps/icon.png");
            if (icon) application.setIcon(platform::decodeImage(*icon).bitmap);
        }
        const auto game = platform::make<game::ZoveduReduzu>(&application.stage());
        if (options.picture.empty()) {
            application.run();
        } else {
            savePicture(application, options.picture);
        }
    } catch (const std::exception& error) {
        // Locals of the try block are already destroyed here, the temporary folder among them.
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
