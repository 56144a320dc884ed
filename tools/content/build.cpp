/*
 * Builds the game's content from its sources and redoes only what has changed. A Builder reads the
 * record of the last run, then makes kits and fonts, layouts, bitmaps and settings in that order,
 * because layouts need the indexes of the kits and the settings need the windows of the layouts.
 * Each target keeps a stamp of its sources and a list of its outputs, which decide what is stale
 * and what may be removed. Mistakes are gathered instead of ending the build. openLibrary reads
 * back what an earlier build left.
 */
#include "content/build.h"

#include <libxml/parser.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <deque>
#include <functional>
#include <mutex>
#include <set>
#include <sstream>
#include <thread>

#include "content/data.h"
#include "content/font.h"
#include "content/maps.h"
#include "content/needs.h"
#include "content/news.h"
#include "content/particles.h"
#include "content/texts.h"

namespace content {

namespace {

void findLetters(Library& library) {
    for (const Item& letter : library.kits["kits/font"]) {
        const auto parts = split(letter.name, '/');  // fonts/Title_42/id_65
        // The name's last part is "id_" and the number of the letter, so + 3 skips to the digits:
        // id_65 adds the letter A to Title_42.
        if (parts.size() == 3)
            library.fonts[parts[1]].insert(static_cast<char32_t>(std::atoi(parts[2].c_str() + 3)));
    }
}

class Builder {
public:
    // `places` is kept as a reference and must outlive the Builder.
    explicit Builder(const Places& places) : places_(places), state_(places.output / ".state") {
        terminal_ = isatty(STDERR_FILENO) != 0;
        readState();
    }

    // For one call only: the sets and lists filled on the way are not cleared, and the mistakes
    // are moved out at the end.
    Report run() {
        // Remembered because without styles no layout can be compiled; buildLayouts then skips
        // them all.
        stylesRead_ = guarded([&] { library_.styles = readStyles(places_.source); });
        library_.root = places_.source;
        guarded([&] { library_.texts = readTexts(places_.source, "en"); });
        for (const auto work : {&Builder::buildKits, &Builder::buildLayouts, &Builder::buildBitmaps}) {
            (this->*work)();
            writeState();  // so that an interrupted build goes on from here
        }
        step("texts, settings, levels", [&] { packData(); });
        if (mistakes_.empty()) guarded([&] { checkMaps(places_.source, places_.output, mistakes_); });
        // Comes before removeStale, so that two sources with one output count as a mistake and
        // nothing is deleted.
        findTwins();
        // After a mistake nothing is removed. A kit that could not be read is not in used_, and
        // its earlier outputs would look like those of a source that is gone.
        if (mistakes_.empty()) removeStale();
        // Written once more, for the settings made since and for the targets that removeStale
        // dropped.
        writeState();
        Needs needs;
        if (!places_.code.empty())
            step("what the code needs", [&] {
                needs = checkNeeds(places_.code, places_.output, library_);
                if (mistakes_.empty())  // else it would also tell what only follows from them
                    checkNews(places_.source, places_.code, places_.output, library_, mistakes_);
            });
        mistakes_.insert(mistakes_.end(), needs.mistakes.begin(), needs.mistakes.end());
        // Copied, not moved, as the report also returns them as a list of their own.
        mistakes_.insert(mistakes_.end(), needs.missing.begin(), needs.missing.end());
        progress("");
        // A mistake in a shared piece is told once, for one of the layouts that use it.
        std::set<std::string> told;
        // The text from the last "content/styles/" on is what counts as the mistake; a message
        // without it is compared whole. The first of several equal ones stays.
        std::erase_if(mistakes_, [&](const auto& mistake) {
            const std::size_t piece = mistake.rfind("content/styles/");
            return !told.insert(mistake.substr(piece == std::string::npos ? 0 : piece)).second;
        });
        return {std::move(mistakes_), std::move(needs.missing), std::move(needs.sheets)};
    }

private:
    // Stamp 0 means not finished: it matches no sources, so the target is built again next time.
    // Outputs are named relative to the output folder.
    struct Target {
        uint64_t stamp = 0;
        std::vector<std::string> outputs, windows;
    };

    // Turns an exception into a mistake, so that the other work goes on. The lock is needed
    // because workers call this too; `work` must not hold mutex_ when it throws.
    bool guarded(const std::function<void()>& work) {
        try {
            work();
            return true;
        } catch (const std::exception& error) {
            const std::lock_guard lock(mutex_);
            mistakes_.emplace_back(error.what());
            return false;
        }
    }

    void step(const std::string& name, const std::function<void()>& work) {
        progress(name);
        guarded(work);
    }

    // On a terminal one line is overwritten again and again, and an empty text clears it.
    // Elsewhere only the names of steps are printed, one a line; anything with a slash is left
    // out. Takes no lock itself, since parallel calls it with mutex_ held.
    void progress(const std::string& text) const {
        if (places_.quiet) return;
        if (terminal_)
            std::fprintf(stderr, "\r\033[K%s", text.c_str());
        else if (!text.empty() && text.find('/') == std::string::npos)
            std::fprintf(stderr, "%s\n", text.c_str());
    }

    // Runs work(0) to work(count - 1) on several threads and returns when all are done. The order
    // is open, so a piece of work may write only to what belongs to its own index. A piece that
    // throws becomes a mistake, and the others still run.
    void parallel(const std::string& name, std::size_t count, const std::function<void(std::size_t)>& work) {
        std::atomic<std::size_t> next = 0, done = 0;
        const auto worker = [&] {
            // The atomic counter gives each index to one worker, and a fast worker simply takes
            // more of them.
            for (std::size_t i; (i = next++) < count;) {
                guarded([&] { work(i); });
                const std::size_t finished = ++done;
                if (terminal_ && finished % 16 == 0) {
                    const std::lock_guard lock(mutex_);
                    progress(name + " " + std::to_string(finished) + "/" + std::to_string(count));
                }
            }
        };
        if (count > 0) progress(name);
        // hardware_concurrency may answer 0 when it does not know.
        const unsigned cores =
            places_.threads ? places_.threads : std::max(1u, std::thread::hardware_concurrency());
        std::vector<std::thread> threads;
        // Counts from 1 because the calling thread works as well: with 8 cores and 3 pieces, two
        // threads are started.
        for (unsigned i = 1; i < std::min<std::size_t>(cores, count); ++i) threads.emplace_back(worker);
        worker();
        // The workers use local variables by reference, so none may outlive this call.
        for (auto& thread : threads) thread.join();
    }

    /// Tells one state of files from another by their names, sizes and times. It stays the same when the
    /// whole tree moves.
    uint64_t stampOf(const std::vector<fs::path>& files, uint64_t seed = 0) const {
        // Each file's hash is the seed for the next, so the order of the files counts as well as
        // their state.
        uint64_t stamp = hashOf(std::to_string(seed));
        for (const auto& file : files) {
            // Zeroed first: for a file that does not exist stat fills in nothing, and size and
            // time then count as 0. The stamp changes once the file appears.
            struct stat info{};
            ::stat(file.c_str(), &info);
            stamp = hashOf(file.lexically_relative(places_.source).string() + "|" +
                               std::to_string(info.st_size) + "|" + std::to_string(info.st_mtim.tv_sec) +
                               "." + std::to_string(info.st_mtim.tv_nsec),
                           stamp);
        }
        return stamp;
    }

    /// True when the target must be built; its record is then renewed.
    bool isStale(const std::string& name, uint64_t stamp) {
        // A name not seen before gets an empty record here, with no outputs, and is therefore
        // stale.
        const Target& target = targets_[name];
        used_.insert(name);
        // An output deleted by hand makes the target stale too, though its sources are unchanged.
        const bool fresh = target.stamp == stamp && !target.outputs.empty() &&
                           std::all_of(target.outputs.begin(), target.outputs.end(),
                                       [&](const auto& file) { return fs::exists(places_.output / file); });
        if (!fresh) renew(name, stamp);
        return !fresh;
    }
    // Begins a new record. The old outputs go into former_, from where removeStale deletes those
    // that nobody makes again. The reference stays good while other targets are added, as a
    // std::map does not move its elements.
    Target& renew(const std::string& name, uint64_t stamp) {
        Target& target = targets_[name];
        used_.insert(name);
        former_.insert(target.outputs.begin(), target.outputs.end());
        return target = {stamp, {}, {}};
    }
    void put(Target& target, const std::string& file, std::string_view bytes) {
        writeFile(places_.output / file, bytes);
        // Noted after writing, so a file that could not be written is not listed.
        target.outputs.push_back(file);
    }

    // Collects the stale kits first and then draws in two rounds: all their pictures side by side,
    // whichever kit they belong to, and after that one sheet for each kit. So one large kit does
    // not keep a single thread busy while the others wait.
    void buildKits() {
        struct Work {
            Kit kit;
            Target* target;
            std::vector<std::vector<Raster>> rasters;
        };
        // A deque, because the jobs point into it: a vector would move its elements as it grows.
        std::deque<Work> works;
        std::vector<std::pair<Work*, std::size_t>> jobs;
        const auto styles = filesBelow(places_.source / "styles", ".style");
        for (const auto& file : filesBelow(places_.source / "kits", ".kit")) {
            guarded([&] {
                Kit kit = readKit(file, places_.source);
                auto files = kit.files;
                const bool moves = std::any_of(kit.entries.begin(), kit.entries.end(),
                                               [](const auto& e) { return !e.line.children.empty(); });
                // Entries with lines below them are drawn with the motions from the styles. Such a
                // kit must become stale when a style changes; the others need not.
                if (moves) files.insert(files.end(), styles.begin(), styles.end());
                // Noted before the check for staleness, since the index of an unchanged kit is
                // needed as well.
                links_.push_back(kit.link);
                if (!isStale(kit.link, stampOf(files, toolStamp_))) return;
                Work& work = works.emplace_back();
                work.target = &targets_[kit.link];
                work.rasters.resize(kit.entries.size());
                // Moved last: the link and the number of entries are read from `kit` above.
                work.kit = std::move(kit);
                for (std::size_t i = 0; i < work.rasters.size(); ++i) jobs.emplace_back(&work, i);
            });
        }
        buildFonts();
        parallel("pictures", jobs.size(), [&](std::size_t i) {
            auto& [work, index] = jobs[i];
            // Each job fills its own slot, sized beforehand, so no lock is needed. If drawing
            // throws, the slot stays empty, which marks the kit as incomplete below.
            work->rasters[index] =
                rasterize(work->kit.entries[index], places_.source, library_.styles.motions);
        });
        parallel("kits", works.size(), [&](std::size_t i) {
            Work& work = works[i];
            std::vector<Raster> all;
            bool complete = true;
            for (auto& rasters : work.rasters) {
                complete &= !rasters.empty();
                std::move(rasters.begin(), rasters.end(), std::back_inserter(all));
            }
            writeOneKit(*work.target, work.kit.link, all, complete);
        });
        for (const auto& link : links_)
            guarded([&] {
                library_.kits[link] = readIndex(readFile(places_.output / ".items" / (link + ".txt")), link);
            });
        findLetters(library_);
    }

    /// `complete`: every picture could be drawn. Otherwise the mistakes are told again next time.
    void writeOneKit(Target& target, const std::string& link, const std::vector<Raster>& rasters,
                     bool complete) {
        // The stamp is 0 while the work goes on. Whatever throws below leaves it so, and the next
        // run tries again and repeats the mistake.
        const uint64_t stamp = std::exchange(target.stamp, 0);
        const std::string index = writeIndex(rasters);
        // Written even when pictures are missing or the sheet turns out too full, so that layouts
        // can still be checked against the pictures that were drawn.
        put(target, ".items/" + link + ".txt", index);
        if (rasters.empty() && complete) throw SourceError(sourceOf(link) + ": has no pictures");
        if (rasters.empty()) return;
        const auto items = readIndex(index, link);
        std::vector<const Item*> all;
        std::set<std::string> names;
        for (const Item& item : items) {
            all.push_back(&item);
            if (!names.insert(item.name).second)
                throw SourceError(sourceOf(link) + ": has two pictures \"" + item.name + "\"");
        }
        // A fill of 1 is a full sheet; 1.25 is told as "125 %".
        if (const double fill = sheetFill(all); fill > 1)
            throw SourceError(sourceOf(link) + ": does not fit its sheet of 2048 x 2048: " +
                              std::to_string(static_cast<int>(fill * 100)) + " %");
        put(target, "hbr/" + link + ".hbr", writeKit(rasters));
        if (complete) target.stamp = stamp;
    }

    // The fonts make up one kit, built by writeOneKit like the rest. It runs before buildKits
    // reads the indexes, so its link is among them. Without fonts.txt there is no such kit.
    void buildFonts() {
        const fs::path file = places_.source / "fonts.txt";
        if (!fs::exists(file)) return;
        links_.emplace_back("kits/font");
        if (!isStale("kits/font", stampOf({file}, toolStamp_))) return;
        requireFaces();
        Target& target = targets_["kits/font"];
        const auto lines = readLines(file, places_.source);
        std::vector<FontKit> drawn(lines.size());
        parallel("fonts", lines.size(), [&](std::size_t i) { drawFont(lines[i], drawn[i]); });
        std::vector<Raster> all;
        bool complete = true;
        for (auto& one : drawn) {
            for (const Font& font : one.fonts) put(target, "fonts/" + font.name + ".json", font.json());
            // A line that brought no font has failed. The rest is still packed, but the stamp
            // stays 0.
            complete &= !one.fonts.empty();
            std::move(one.rasters.begin(), one.rasters.end(), std::back_inserter(all));
        }
        guarded([&] { writeOneKit(target, "kits/font", all, complete); });
    }

    // A layout depends on its own file and on a context shared by all: styles, kit indexes and
    // English texts. A change in the context makes all layouts stale.
    void buildLayouts() {
        auto shared = filesBelow(places_.source / "styles", ".style");
        for (const auto& link : links_) shared.push_back(places_.output / ".items" / (link + ".txt"));
        shared.push_back(places_.source / "texts/en.txt");
        const uint64_t context = stampOf(shared, toolStamp_);
        std::vector<std::pair<fs::path, Target*>> works;
        for (const auto& file : filesBelow(places_.source / "layouts", ".layout")) {
            const std::string key = layoutKey(file, places_.source);
            if (!stylesRead_) {  // the mistake in the styles is told; what follows from it is not
                // Marks the target as used without touching its record, so its windows from the
                // last run are still passed on to the settings.
                used_.insert(key);
                continue;
            }
            if (isStale(key, stampOf({file}, context))) works.emplace_back(file, &targets_[key]);
        }
        parallel("layouts", works.size(), [&](std::size_t i) {
            auto& [file, target] = works[i];
            // As with kits, the stamp returns only when the last file is written, so a layout that
            // fails halfway is compiled again.
            const uint64_t stamp = std::exchange(target->stamp, 0);
            const Layout layout = compileLayout(file, library_);
            for (const Composition& composition : layout.compositions)
                put(*target, composition.key + ".json", composition.json());
            for (const std::string& window : layout.windows) {
                put(*target, "settings/windows/" + window + ".json", windowJson(layout));
                target->windows.push_back(window);
            }
            target->stamp = stamp;
        });
        // Only after the workers are done, as they fill the lists of windows. Unchanged layouts
        // bring theirs from the record.
        for (const auto& [name, target] : targets_)
            if (used_.contains(name))
                windows_.insert(windows_.end(), target.windows.begin(), target.windows.end());
    }

    /// Pictures that the game loads one by one, and particle effects with their textures.
    void buildBitmaps() {
        struct Work {
            KitEntry entry;
            Target* target;
            std::string file;
        };
        std::vector<Work> works;
        // Each line is a target of its own, named after the file it makes, so one changed line
        // does not redraw the others. `prefix` is empty for bitmaps.txt and the effect's folder
        // for a particle texture.
        const auto add = [&](const std::vector<Line>& lines, const std::string& prefix) {
            for (KitEntry& entry : readBitmaps(lines, places_.source).entries) {
                const std::string file = prefix + entry.name;
                std::string words = entry.line.file;
                std::vector<fs::path> pictures;
                const auto note = [&](const KitEntry& part) {
                    // The words of the line go into the stamp too: a new size or option changes
                    // the result while the picture's file stays as it was.
                    for (const Word& word : part.line.words) words += " " + word.text;
                    pictures.push_back(places_.source / "pictures" / part.sources[0].file);
                };
                note(entry);
                for (const KitEntry& layer : entry.layers) note(layer);
                // The name and words are used up before the entry is moved into the list.
                if (isStale(file, stampOf(pictures, hashOf(words, toolStamp_))))
                    works.push_back({std::move(entry), &targets_[file], file});
            }
        };
        const fs::path list = places_.source / "bitmaps.txt";
        if (fs::exists(list)) guarded([&] { add(readLines(list, places_.source), ""); });
        for (const auto& file : filesBelow(places_.source / "particles", ".particles"))
            guarded([&] {
                const std::string folder =
                    file.lexically_relative(places_.source).replace_extension().generic_string();
                add({buildParticles(file, folder)}, folder + "/");
            });
        parallel("bitmaps", works.size(), [&](std::size_t i) {
            const uint64_t stamp = std::exchange(works[i].target->stamp, 0);
            put(*works[i].target, works[i].file, drawBitmap(works[i].entry, places_.source));
            works[i].target->stamp = stamp;
        });
    }

    /// Writes an effect's settings; answers its texture as a line of "bitmaps.txt".
    Line buildParticles(const fs::path& file, const std::string& folder) {
        auto lines = readLines(file, places_.source);
        if (const uint64_t stamp = stampOf({file}, toolStamp_); isStale(folder, stamp)) {
            // Zero until the settings are written, so that a failure here is not taken for a
            // finished target.
            targets_[folder].stamp = 0;
            put(targets_[folder], folder + "/particle.pex", particleXml(lines));
            targets_[folder].stamp = stamp;
        }
        // Looked for even when the effect is unchanged: its texture must be checked for staleness
        // by itself, and a missing one must be told in each run.
        const auto texture = std::find_if(lines.begin(), lines.end(),
                                          [](const Line& line) { return line.words[0] == "texture"; });
        if (texture == lines.end()) throw SourceError("content/" + folder + ".particles: has no \"texture\"");
        // Gives the line the form "name = source": "texture dust.svg" becomes "texture.png =
        // dust.svg". The rest of the words stay behind the source.
        texture->words[0].text = "texture.png";
        texture->words.insert(texture->words.begin() + 1, Word{"="});
        return *texture;
    }

    /// Always anew: that takes no longer than to find out what has changed.
    void packData() {
        // The former outputs go into former_ here, so a level or setting whose source is gone
        // loses its file too.
        Target& target = renew("settings", 0);
        buildData(places_.source, places_.output, windows_, target.outputs, mistakes_);
    }

    // Puts the text together by hand; the last letter written tells whether a comma is due.
    // Nothing is escaped, so paths and values must hold no quotes or backslashes. The layout needs
    // at least one composition, and the last one is the window's.
    static std::string windowJson(const Layout& layout) {
        std::string text = "{\"composition\":\"" + layout.compositions.back().key + ".json\",\"content\":{";
        for (const auto& [path, value] : layout.content)
            text += (text.back() == '{' ? "\n\"" : ",\n\"") + path + "\":\"" + value + "\"";
        text += "},\n\"kits\":[";
        for (const std::string& kit : layout.kits)
            text += (text.back() == '[' ? "\"" : ",\"") + kit + ".kit\"";
        return text + "]}\n";
    }

    // Turns a target's name back into the path of its source for messages. "compositions" has 12
    // letters, so compositions/hello becomes content/layouts/hello.layout. The font kit is asked
    // for first, since its name also begins with "kits/".
    static std::string sourceOf(const std::string& target) {
        if (target == "kits/font") return "content/fonts.txt";
        if (target.starts_with("kits/")) return "content/" + target + ".kit";
        if (target.starts_with("compositions/")) return "content/layouts" + target.substr(12) + ".layout";
        return "content/" + target;
    }

    /// Two sources that make the same file: windows of one name, a clip and a layout.
    void findTwins() {
        std::map<std::string, std::string> makers;
        for (const auto& name : used_)
            for (const auto& file : targets_[name].outputs)
                if (const auto [known, isNew] = makers.emplace(file, name); !isNew && known->second != name)
                    mistakes_.push_back(sourceOf(name) + ": " + file + " is already made by " +
                                        sourceOf(known->second));
    }

    // Deletes what earlier runs made and this one did not. A file that has passed from one source
    // to another is in both sets and stays. Targets without a source are dropped from the record
    // after their outputs are noted.
    void removeStale() {
        std::set<std::string> made;
        for (const auto& name : used_)
            made.insert(targets_[name].outputs.begin(), targets_[name].outputs.end());
        for (auto it = targets_.begin(); it != targets_.end();) {
            if (used_.contains(it->first)) {
                ++it;
                continue;
            }
            former_.insert(it->second.outputs.begin(), it->second.outputs.end());
            it = targets_.erase(it);
        }
        for (const auto& file : former_)
            if (!made.contains(file)) fs::remove(places_.output / file);
    }

    void readState() {
        // Set before the early return, because a first build needs it as well. It goes into the
        // stamps, so a change of studio.changed beside the program makes everything stale.
        toolStamp_ = stampOf({fs::read_symlink("/proc/self/exe").replace_filename("studio.changed")});
        if (!fs::exists(state_)) return;
        std::istringstream in(readFile(state_));
        std::string word, name, target;
        // Reads "target 123 kits/a": a word, a number, one blank, and the rest of the line as the
        // name, which may thus contain blanks. Lines of files and windows belong to the last
        // target above them.
        for (uint64_t stamp = 0; in >> word >> stamp && std::getline(in.ignore(), name);) {
            if (word == "target") targets_[name].stamp = stamp, target = name;
            if (word == "file") targets_[target].outputs.push_back(name);
            if (word == "window") targets_[target].windows.push_back(name);
        }
    }
    void writeState() const {
        std::ostringstream out;
        for (const auto& [name, target] : targets_) {
            out << "target " << target.stamp << ' ' << name << '\n';
            // The 0 means nothing; it gives all lines the same three parts, so that readState can
            // read them in one way.
            for (const auto& file : target.outputs) out << "file 0 " << file << '\n';
            for (const auto& window : target.windows) out << "window 0 " << window << '\n';
        }
        writeFile(state_, out.str());
    }

    const Places& places_;
    const fs::path state_;
    bool terminal_ = false, stylesRead_ = false;
    uint64_t toolStamp_ = 0;
    std::map<std::string, Target> targets_;
    // The targets whose sources were met in this run, stale or not.
    std::set<std::string> used_;
    std::set<std::string> former_;  // what the changed and the vanished sources made before
    Library library_;
    std::vector<std::string> links_, windows_, mistakes_;
    // Guards mistakes_ and the line of progress while workers run.
    mutable std::mutex mutex_;
};

}  // namespace

Report build(const Places& places) {
    // libxml2 wants to be set up by one thread before several use it, and the workers start later.
    xmlInitParser();
    fs::create_directories(places.output);
    return Builder(places).run();
}

// Needs the indexes of an earlier build: they are read from the output, while styles and texts
// come from the sources. With no indexes there, the library has no kits.
Library openLibrary(const Places& places, const std::string& language) {
    Library library;
    library.root = places.source;
    library.styles = readStyles(places.source);
    library.texts = readTexts(places.source, language);
    const fs::path items = places.output / ".items";
    for (const auto& file : filesBelow(items, ".txt")) {
        // The path below .items without its ending is the link: .items/kits/a.txt belongs to
        // kits/a.
        const std::string link = file.lexically_relative(items).replace_extension().generic_string();
        library.kits[link] = readIndex(readFile(file), link);
    }
    findLetters(library);
    return library;
}

}  // namespace content
