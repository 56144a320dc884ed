// The synthesiser: renders the recipes of content/sounds into the sound libraries that the game plays.
//
//   synth RECIPES... --kits FOLDER             FOLDER/audio/*.kit; only what changed is rendered again
//   synth RECIPES... --wav FOLDER [--only X]   single files, to listen and to measure
//   synth RECIPES... --wav FOLDER --only PIECE --solo PLAYER
//   synth RECIPES... --measure docs/sound.md   do they keep the rules? (--effects leaves the music out)

#include <unistd.h>

#include <atomic>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>
#include <mutex>
#include <set>
#include <thread>

#include "platform/app/codec.h"
#include "platform/app/zip.h"
#include "synth/measure.h"
#include "synth/render.h"

namespace fs = std::filesystem;
using namespace synth;

namespace {

// An empty string means that the option was not given; main decides by this what to do.
struct Options {
    std::vector<std::string> files;
    std::string kits, wav, measure, only, solo;
    bool effects = false;
};

// One take of one recipe, the unit of work for the threads. It points into the book's recipes, so
// that list must not change once the jobs are made.
struct Job {
    const Recipe* recipe;
    std::size_t take;
    std::string name() const { return takeName(*recipe, take); }
};

// A file that cannot be opened reads as empty; buildKits counts on this for a kit that does not
// exist yet.
std::string readFile(const fs::path& path) {
    std::ifstream stream(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
}

// Writes under another name and renames at the end, so that a broken-off run leaves no half file
// under the real name. The cache needs this: renderChanged takes a file that exists for a finished
// one.
void writeFile(const fs::path& path, std::string_view data) {
    fs::create_directories(path.parent_path());
    const fs::path beside = path.string() + ".new";
    std::ofstream stream(beside, std::ios::binary);
    // Flushed before the test, so that a full disk shows here and not after the rename.
    if (!stream.write(data.data(), static_cast<std::streamsize>(data.size())).flush()) {
        throw std::runtime_error(path.string() + ": cannot be written");
    }
    stream.close();
    fs::rename(beside, path);
}

// Runs the work for all jobs on as many threads as the machine has. The work must therefore guard
// whatever it shares. A job that throws does not stop the others: the messages are gathered and
// thrown as one when all are through.
template <class F>
void forEach(const std::vector<Job>& jobs, F&& work) {
    std::atomic<std::size_t> next = 0;
    std::mutex failing;
    std::string failure;
    std::vector<std::jthread> workers;
    // The library may answer 0 when it does not know the number of threads; one worker is the
    // least.
    for (unsigned i = 0; i < std::max(1U, std::thread::hardware_concurrency()); ++i) {
        workers.emplace_back([&] {
            // The atomic step hands each index to one worker alone; a long job holds up nobody but
            // its own thread.
            for (std::size_t job = next++; job < jobs.size(); job = next++) {
                try {
                    work(jobs[job]);
                } catch (const std::exception& error) {
                    const std::scoped_lock lock(failing);
                    failure += jobs[job].name() + ": " + error.what() + "\n";
                }
            }
        });
    }
    // Destroying the threads joins them, so the failures can be read below without the lock.
    workers.clear();
    if (!failure.empty()) throw std::runtime_error(failure);
}

/// Changed when the way from recipe to sound changes, so that everything is rendered anew.
constexpr std::string_view synthVersion = "3";

/// The file in which a take waits for the next build; its name changes with all that it is made of.
fs::path renderedFile(const Book& book, const Job& job, const fs::path& cache) {
    // The text of all voices goes in, but of the recipes just its own: a changed voice renders
    // everything anew, a changed recipe its own takes.
    const std::string source = std::string(synthVersion) + book.voicesText + job.recipe->text;
    return cache / (job.name() + "." + platform::sha1(platform::bytesOf(source)).substr(0, 12));
}

// Renders the takes that have no file in the cache under their present name, then clears out the
// files that no job uses.
void renderChanged(Book& book, const std::vector<Job>& jobs, const fs::path& cache) {
    std::vector<Job> changed;
    std::set<fs::path> used;
    for (const Job& job : jobs) {
        const fs::path file = renderedFile(book, job, cache);
        used.insert(file);
        if (!fs::exists(file)) changed.push_back(job);
    }
    // Done before the threads start, as they all read these voices; skipped when there is nothing
    // to render.
    if (!changed.empty()) balance(book.voices);
    std::atomic<std::size_t> done = 0;
    forEach(changed, [&](const Job& job) {
        const Rendered result = render(*job.recipe, job.take, book.voices);
        // A warning and no failure: the sound is written all the same.
        if (result.tooPeaky)
            std::fprintf(stderr, "%s: quieter than its class, too peaky\n", job.name().c_str());
        writeFile(renderedFile(book, job, cache), oggFile(result.sound));
        // The count is copied as it is raised, so each thread prints its own number. Without a
        // terminal there is no progress line.
        if (const std::size_t now = ++done; isatty(1)) {
            std::printf("\rsounds %zu of %zu ", now, changed.size());
            std::fflush(stdout);
        }
    });
    // Old versions of a take go here, and so do ".new" files left by a broken-off run. After a
    // failed job forEach has thrown and this is not reached; the takes that did succeed stay for
    // the next build.
    for (const auto& entry : fs::directory_iterator(cache)) {
        if (!used.contains(entry.path())) fs::remove(entry.path());
    }
    if (!changed.empty())
        std::printf("%ssounds: %zu rendered, %zu in all\n", isatty(1) ? "\r" : "", changed.size(),
                    jobs.size());
}

/// What the game's sound layer knows of a sound: how to choose its take, whom it makes room for, and how long
/// a bar of its music lasts.
std::string mannerOf(const Recipe& recipe) {
    // One line of manners.txt: the name and takes come first, and each further part begins with
    // its own word, since any of them may be absent.
    std::string line = recipe.name + " " + recipe.takes;
    if (recipe.level == "jingle") line += " jingle";
    if (recipe.fanfare > 0) line += " fanfare " + std::to_string(recipe.fanfare);
    if (recipe.isMusic) line += " bar " + std::to_string(recipe.bar);
    return line;
}

void buildKits(Book& book, const std::vector<Job>& jobs, const fs::path& folder) {
    // Beside the kits and not among them: for build/kits it is build/rendered-sounds.
    const fs::path cache = folder.parent_path() / "rendered-sounds";
    renderChanged(book, jobs, cache);
    std::map<std::string, std::vector<platform::ZipItem>> kits;
    std::map<std::string, std::string> manners;
    for (const Job& job : jobs) {
        const std::string data = readFile(renderedFile(book, job, cache));
        kits[job.recipe->library].push_back({job.name() + ".ogg", {data.begin(), data.end()}});
        // Once for each recipe, though every take has its own file in the kit.
        if (job.take == 0) manners[job.recipe->library] += mannerOf(*job.recipe) + "\n";
    }
    for (const auto& [library, list] : manners)
        kits[library].push_back({"manners.txt", {list.begin(), list.end()}});
    for (const auto& [library, items] : kits) {
        const fs::path path = folder / (library + ".kit");
        const platform::Bytes bytes = platform::writeZip(items);
        const std::string_view data = platform::textOf(bytes);
        // An unchanged kit is left alone and keeps its file time.
        if (readFile(path) != data) writeFile(path, data);
    }
}

/// Prints how loud twenty of them are at once.
bool crowdIsTooLoud(const char* what, const std::vector<Signal>& sounds, double volume) {
    // In dB. A peak of exactly -3 still passes, -2.9 does not.
    constexpr double highest = -3;
    // Must come before pileUp, which picks from the list and needs at least one sound.
    if (sounds.empty()) return false;
    const double peak = pileUp(20, volume, sounds);
    std::printf("twenty %s within a second: %.1f dB\n", what, peak);
    return peak > highest;
}

/// Prints the figures of every sound; false when a rule is broken.
bool report(Book& book, const std::vector<Job>& jobs, const Options& options) {
    auto rules = readRules(options.measure);
    balance(book.voices);
    std::mutex results;
    std::map<std::string, Measured> measured;
    std::vector<Signal> pops, falls;
    forEach(jobs, [&](const Job& job) {
        const Rendered result = render(*job.recipe, job.take, book.voices);
        const Measured figures = measure(job.name(), result.sound, rules);
        // Rendering and measuring are done by now; the lock covers just the noting, so the threads
        // hardly wait for each other.
        const std::scoped_lock lock(results);
        measured[job.name()] = figures;
        if (job.recipe->level == "pop") pops.push_back(result.sound[0]);
        if (job.name().starts_with("sound_ball_fall")) falls.push_back(result.sound[0]);
    });
    std::size_t wrong = 0;
    std::printf("%s\n", tableHead);
    for (const auto& [name, figures] : measured) {
        std::printf("%s %s\n", figures.row.c_str(),
                    figures.broken.empty() ? "ok" : ("BREAKS" + figures.broken).c_str());
        wrong += figures.broken.empty() ? 0 : 1;
        // What was measured is struck off; the rules left at the end have no sound.
        rules.erase(name);
    }
    // Goes through the whole book and not the jobs, because a clash is found in the notes without
    // rendering. Music is struck off here as well: with --effects it has no jobs and would
    // otherwise be counted as missing.
    for (const Recipe& recipe : book.recipes) {
        const std::string rubs = recipe.isMusic ? clashes(recipe) : "";
        std::printf("%s", rubs.c_str());
        wrong += rubs.empty() ? 0 : 1;
        if (recipe.isMusic) rules.erase(recipe.name);
    }
    constexpr double popVolume = 0.6;
    wrong += crowdIsTooLoud("pops", pops, popVolume) ? 1 : 0;
    wrong += crowdIsTooLoud("falls", falls, 1) ? 1 : 0;
    // With --only most rules are left over on purpose, so they are not counted.
    if (options.only.empty()) {
        for (const auto& [name, rule] : rules) std::printf("%s has no recipe\n", name.c_str());
        wrong += rules.size();
    }
    std::printf("%zu mistakes\n", wrong);
    return wrong == 0;
}

Options readOptions(int count, char** arguments) {
    Options options;
    for (int i = 1; i < count; ++i) {
        const std::string word = arguments[i];
        // Moves the loop's own index on, so that the value is not read again as an option or a
        // recipe file. It takes the next word whatever it looks like.
        const auto value = [&] {
            if (i + 1 >= count) throw std::runtime_error(word + " needs a value");
            return std::string(arguments[++i]);
        };
        if (word == "--effects")
            options.effects = true;
        else if (word == "--measure")
            options.measure = value();
        else if (word == "--kits")
            options.kits = value();
        else if (word == "--wav")
            options.wav = value();
        else if (word == "--only")
            options.only = value();
        else if (word == "--solo")
            options.solo = value();
        else
            options.files.push_back(word);
    }
    return options;
}

}  // namespace

int main(int count, char** arguments) try {
    const Options options = readOptions(count, arguments);
    Book book;
    for (const std::string& file : options.files) readBook(file, book);
    // Made after all files are read, since the jobs keep pointers to the recipes.
    std::vector<Job> jobs;
    for (const Recipe& recipe : book.recipes) {
        if (!options.only.empty() && options.only != recipe.name) continue;
        if (options.effects && recipe.isMusic) continue;
        for (std::size_t take = 0; take < recipe.notes.size(); ++take) jobs.push_back({&recipe, take});
    }
    if (!options.kits.empty()) buildKits(book, jobs, options.kits);
    // Ends the run with status 1 when a rule is broken, so --wav has no effect beside --measure;
    // --kits has been done by then.
    if (!options.measure.empty()) return report(book, jobs, options) ? 0 : 1;
    if (!options.wav.empty()) {
        balance(book.voices);
        forEach(jobs, [&](const Job& job) {
            writeFile(fs::path(options.wav) / (job.name() + ".wav"),
                      wavFile(options.solo.empty() ? render(*job.recipe, job.take, book.voices).sound
                                                   : solo(*job.recipe, book.voices, options.solo)));
        });
    }
    return 0;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
