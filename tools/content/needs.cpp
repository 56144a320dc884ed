/*
 * Compares tables of what the program's code relies on with the compiled content and the library
 * of kits. Each line of a table is dispatched by its first word to a check of a sheet, settings, a
 * composition, a window or plain names, and compositions are followed down through their children.
 * Findings gather in one Needs: `missing` for things that are not there, `mistakes` for things
 * that are there but do not fit and for faulty lines, and `sheets` for how full each sheet gets.
 * JSON files and sound libraries are kept once read, so that all tables share them.
 */
#include "content/needs.h"

#include <algorithm>

#include "content/data.h"
#include "platform/app/zip.h"

namespace content {

using platform::Value;

namespace {

// A child itself is found to be pic, seq, clip or text; "anim" and "any" are wider demands that
// several of these meet.
const std::set<std::string> kinds{"pic", "seq", "clip", "anim", "text", "any"};

// Rounds to whole percents: .876 gives "88 %". Limits have to be tested on the share itself, since
// 1.003 still reads "100 %".
std::string percentText(double share) { return std::to_string(static_cast<int>(share * 100 + .5)) + " %"; }

/// Whether a level has "mode save", "type 19" or "modifier 4".
bool has(const Value& level, const std::string& what, const std::string& value) {
    if (what == "mode") return level.text("mode") == value;
    // One ball that matches is enough. Types are compared as numbers and modifiers as text.
    return std::ranges::any_of(level["graph"].items(), [&](const Value& ball) {
        if (what == "type") return ball.integer("type") == std::atoi(value.c_str());
        return std::ranges::any_of(ball["modifiers"].items(),
                                   [&](const Value& worn) { return worn.asText() == value; });
    });
}

/// The lines below a sheet say which kits come "always", and which only with what a level has.
std::set<std::string> kitsFor(const Line& sheet, const Value& level) {
    // A rule is "always KIT..." or a condition of two words followed by kits, hence the start at 1
    // or 2. Being a set, the result has a kit once even when several rules bring it, and equal
    // results can be recognised as one combination by checkSheet.
    std::set<std::string> kits;
    for (const Line& rule : sheet.children) {
        const bool always = rule.words[0] == "always";
        if (!always && !has(level, rule.words[0].text, rule.word(1, "a value"))) continue;
        for (std::size_t i = always ? 1 : 2; i < rule.words.size(); ++i) kits.insert(rule.words[i].text);
    }
    return kits;
}

class Checker {
public:
    Checker(const fs::path& built, const Library& library) : built_(built), library_(library) {}

    void checkTable(const fs::path& file, const fs::path& root) {
        for (const Line& line : readLines(file, root)) {
            try {
                // An error ends only the line it came from; the lines after it are still checked.
                check(line);
            } catch (const SourceError& error) {
                needs.mistakes.emplace_back(error.what());
            }
        }
    }

    /// Kits that the settings join share a sheet as well.
    void checkUnions(const fs::path& source) {
        const Value* unions = load("settings/unions.json");
        if (!unions) return;
        for (const auto& [name, kits] : unions->fields()) {
            // Mistakes name the file from the source folder on: with the source "a/content" this
            // is "content/settings/unions.json".
            const std::string file =
                (source / "settings/unions.json").lexically_relative(source.parent_path()).string();
            std::set<std::string> members;
            for (const Value& kit : kits.items()) {
                // The library knows its kits without extension, so "kits/web.kit" has to become
                // "kits/web" before it is looked up.
                const std::string link = fs::path(kit.asText()).replace_extension().string();
                members.insert(link);
                if (!library_.kits.contains(link))
                    needs.mistakes.push_back(file + ": \"" + name +
                                             "\" has a kit that is not there: " + link);
            }
            // Kits that were not found add nothing here, so the sheet is still measured with the
            // others.
            const double fill = fillOf(members);
            const std::string percent = percentText(fill);
            needs.sheets.push_back(name + ": " + percent);
            if (fill > 1)
                needs.mistakes.push_back(file + ": the kits of \"" + name +
                                         "\" do not fit one sheet: " + percent);
        }
    }

    Needs needs;

private:
    // The share of one sheet that these kits fill together; above 1 they do not fit. The pointers
    // lead into the library, which must not change meanwhile.
    double fillOf(const std::set<std::string>& kits) const {
        std::vector<const Item*> items;
        for (const auto& kit : kits)
            if (const auto found = library_.kits.find(kit); found != library_.kits.end())
                for (const Item& item : found->second) items.push_back(&item);
        return sheetFill(items);
    }

    // Records the lack and returns, so the rest of the line is still checked, whereas line.fail
    // gives up the line and ends among the mistakes.
    void lacks(const Line& line, const std::string& what) {
        needs.missing.push_back(line.file + ":" + std::to_string(line.number) +
                                ": the code needs what is not there: " + what);
    }

    void need(bool there, const Line& line, const std::string& what) {
        if (!there) lacks(line, what);
    }

    void check(const Line& line) {
        const std::string& what = line.words[0].text;
        if (what == "sheet") {
            checkSheet(line);
        } else if (what == "settings") {
            line.endsHere();
            checkSettings(line);
        } else if (what == "composition") {
            for (const auto& link : expandBraces(line.word(1, "a composition"))) checkLayout(link.text, line);
        } else if (what == "window") {
            for (const auto& name : expandBraces(line.word(1, "the window's name")))
                checkWindow(name.text, line);
        } else {
            line.endsHere();
            const std::size_t first = what == "item" ? 2 : 1;  // items follow their kit
            // For "item" the kits are expanded again in checkName, so each name is tried with each
            // kit: 2 kits and 3 names make 6 checks.
            for (std::size_t i = first; i < line.words.size(); ++i)
                for (const auto& name : expandBraces(line.words[i].text)) checkName(what, name.text, line);
        }
    }

    void checkLayout(const std::string& link, const Line& line) {
        const Value* composition = load("compositions/" + link + ".json");
        if (!composition) return lacks(line, "layouts/" + link + ".layout");
        checkComposition(link, *composition, line, 2);
    }

    void checkWindow(const std::string& name, const Line& line) {
        const Value* settings = load("settings/windows/" + name + ".json");
        // The settings of a window name the file of its composition. A lack of either one is
        // reported as the same missing layout.
        const Value* composition = settings ? load(settings->text("composition")) : nullptr;
        if (!composition) return lacks(line, "a layout with \"window " + name + "\"");
        checkComposition(name, *composition, line, 2, true);
    }

    void checkSettings(const Line& line) {
        const std::string& file = line.word(1, "a file of settings");
        const Value* settings = load(file);
        if (!settings) return lacks(line, file);
        for (std::size_t i = 2; i < line.words.size(); ++i) {
            const Value* at = settings;
            // Walks down a dotted path such as "a.b.c" key by key. Only the end is tested, so a
            // key that is absent halfway must yield an absent value for the next step too.
            for (const auto& key : split(line.words[i].text, '.')) at = &(*at)[key];
            need(!at->isAbsent(), line, file + " has no \"" + line.words[i].text + "\"");
        }
    }

    void checkName(const std::string& what, const std::string& name, const Line& line) {
        if (what == "item")
            for (const auto& kit : expandBraces(line.words[1].text)) checkItems(kit.text, name, line);
        else if (what == "kit")
            need(library_.kits.contains(name), line, name + ".kit");
        else if (what == "text")
            need(library_.texts.contains(name), line, "texts/en.txt has no \"" + name + "\"");
        else if (what == "particles")
            need(fs::exists(built_ / "particles" / name / "particle.pex"), line,
                 "particles/" + name + ".particles");
        else if (what == "file")
            need(fs::exists(built_ / name), line, name);
        else if (what == "font")
            need(fs::exists(built_ / "fonts" / (name + ".json")), line, "the font " + name);
        else if (what == "sound")
            checkSound(name, line);
        else
            line.fail("\"" + what + "\" is nothing that a table of needs knows");
    }

    void checkSound(const std::string& link, const Line& line) {
        // "sounds/hits/bang" is the entry "bang" in the zip "sounds/hits.kit". Entries are
        // compared without their extension. When the zip is not there or cannot be read, the set
        // stays empty and the sound is reported as lacking.
        const std::size_t slash = link.rfind('/');
        const std::string library = link.substr(0, slash);
        auto& items = sounds_[library];
        const fs::path file = built_ / (library + ".kit");
        if (items.empty() && fs::exists(file)) {
            const std::string bytes = readFile(file);
            if (const auto zip = platform::readZip(platform::bytesOf(bytes)))
                for (const auto& item : *zip) items.insert(fs::path(item.name).stem().string());
        }
        if (!items.contains(link.substr(slash + 1))) lacks(line, "the sound " + link);
    }

    /// "kits/backgrounds/*" means each kit of that folder.
    void checkItems(const std::string& kit, const std::string& wanted, const Line& line) {
        if (!kit.ends_with("/*")) return checkItem(kit, wanted, line);
        for (const auto& [link, items] : library_.kits) {
            if (fs::path(link).parent_path() == fs::path(kit).parent_path()) checkItem(link, wanted, line);
        }
    }

    /// "kit/web*12": a sequence of at least 12 frames.
    void checkItem(const std::string& kit, const std::string& wanted, const Line& line) {
        const std::size_t star = wanted.find('*');
        const std::string name = wanted.substr(0, star);
        const auto found = library_.kits.find(kit);
        const Item* item = nullptr;
        if (found != library_.kits.end())
            for (const Item& one : found->second)
                if (one.name == name) item = &one;
        // An item that is not there counts as missing, while one that is there with the wrong kind
        // or too few frames is a mistake. For "web*12" a sequence of 11 frames fails and one of 12
        // passes.
        if (!item) return lacks(line, kit + " has no " + name);
        if (star == std::string::npos) return;
        if (item->kind != KitEntry::Kind::sequence || item->frames < std::atoi(wanted.c_str() + star + 1))
            line.fail(name + " of " + kit + " must be a sequence of " + wanted.substr(star + 1) +
                      " frames or more");
    }

    const Value* load(const std::string& file) {
        // A file that does not exist is remembered as an absent value, so the disk is asked once.
        // The pointers handed out stay valid while more files are loaded, because a std::map does
        // not move its entries; checkComposition needs this, as it holds one composition while
        // loading those below it.
        const auto known = files_.find(file);
        if (known != files_.end()) return known->second.isAbsent() ? nullptr : &known->second;
        Value& value = files_[file];
        if (fs::exists(built_ / file)) value = readJson(built_ / file, built_);
        return value.isAbsent() ? nullptr : &value;
    }

    /// The child, or a deeper one of that name.
    const Value* search(const Value& composition, const std::string& name) {
        // A direct child goes before deeper ones; after that the first match wins, going down each
        // child composition in turn. The recursion ends only if no composition contains itself.
        const Value& children = composition["exemplars"];
        if (children.has(name)) return &children[name];
        for (const auto& [key, child] : children.fields())
            if (child.text("t") == "composition")
                if (const Value* inner = load(child.text("n") + ".json"))
                    if (const Value* found = search(*inner, name)) return found;
        return nullptr;
    }

    /// `anywhere`: the code finds the children by their names alone, however deep they stand.
    void checkComposition(const std::string& name, const Value& composition, const Line& line,
                          std::size_t index, bool anywhere = false) {
        // Words come in pairs, with "search" as the one that stands alone. In "frames 20 search"
        // from index 2 on, the pair takes 2 and 3 and the loop moves on to 4. "search" affects the
        // children wherever it stands, as they are looked up after this loop.
        for (; index < line.words.size(); ++index) {
            const std::string& word = line.words[index].text;
            if (word == "search") {
                anywhere = true;
                continue;
            }
            const std::string& value = line.word(index + 1, "a value");
            if (word == "frames") {
                const auto frames = composition["frames"].size();
                if (static_cast<double>(frames) < evaluate(value, line))
                    line.fail(name + " has " + std::to_string(frames) + " frames; its code needs " + value);
            } else if (word == "labels") {
                for (const auto& label : split(value, ','))
                    if (!composition["labels"].has(label))
                        line.fail(name + " has no label \"" + label + "\"");
            } else {
                line.fail("unknown: " + word);
            }
            ++index;
        }
        for (const Line& child : line.children) {
            for (const auto& [childName, chosen] : expandBraces(child.words[0].text)) {
                // Caught for each child, so that one wrong child does not hide the mistakes of its
                // siblings.
                try {
                    const Value* found =
                        anywhere ? search(composition, childName) : &composition["exemplars"][childName];
                    // A child that was not found is passed on as an absent value, which checkChild
                    // turns into the mistake.
                    checkChild(name, childName, found ? *found : Value(), child);
                } catch (const SourceError& error) {
                    needs.mistakes.emplace_back(error.what());
                }
            }
        }
    }

    void checkChild(const std::string& parent, const std::string& name, const Value& exemplar,
                    const Line& line) {
        const std::string& kind = line.word(1, "its kind");
        if (!kinds.contains(kind)) line.fail("the kind is pic, seq, clip, anim, text or any");
        if (!exemplar.isObject()) line.fail(parent + " has no child \"" + name + "\"");
        const std::string type = exemplar.text("t");
        const Item* item = nullptr;
        // The kit of the exemplar must be in the library, since at() throws for an unknown key.
        if (type == "kit element")
            for (const Item& one :
                 library_.kits.at(fs::path(exemplar.text("k")).replace_extension().string()))
                if (one.name == exemplar.text("n")) item = &one;
        const bool sequence = item && item->kind == KitEntry::Kind::sequence;
        const std::string is = type == "composition" ? "clip"
                               : type == "text"      ? "text"
                               : sequence            ? "seq"
                                                     : "pic";
        // "anim" is met by whatever has frames to play, a clip or a sequence, but not by a still
        // picture or a text.
        const bool moves = kind == "anim" && (is == "clip" || is == "seq");
        if (kind != "any" && kind != is && !moves)
            line.fail(parent + "." + name + " is a " + is + "; its code needs a " + kind);
        if (type == "composition") {
            // The same line goes on as the demand on the child's composition: its words from 2 on
            // are the pairs and its own children the next level. `anywhere` is not handed down, so
            // a deeper level needs its own "search".
            if (const Value* child = load(exemplar.text("n") + ".json"))
                checkComposition(parent + "." + name, *child, line, 2);
            return;
        }
        // A frame count can be asked only of an element from a kit; otherwise the line has to end
        // after the kind.
        const bool counts = item && line.words.size() > 3 && line.words[2] == "frames";
        line.endsAt(counts ? 4 : 2);
        if (counts && item->frames < evaluate(line.words[3].text, line))
            line.fail(parent + "." + name + " has " + std::to_string(item->frames) +
                      " frames; its code needs " + line.words[3].text);
    }

    /// Kits that are loaded together share one sheet; all levels are tried.
    void checkSheet(const Line& line) {
        const std::string& name = line.word(1, "the sheet's name");
        std::map<std::set<std::string>, std::string>
            combinations;  // kits, and the first level that wants them
        // The set without a level goes in first, and emplace keeps the first entry of equal kits.
        // Levels that want the same kits are thus measured once, and a set that needs no level is
        // reported without one.
        combinations.emplace(kitsFor(line, Value()), "");
        for (const fs::path& file : filesBelow(built_ / "levels", ".json"))
            combinations.emplace(kitsFor(line, readJson(file, built_)["level"]), file.stem().string());
        double worst = 0;
        std::string where;
        for (const auto& [kits, level] : combinations) {
            const double fill = fillOf(kits);
            if (fill > worst) worst = fill, where = level;
        }
        const std::string percent = percentText(worst);
        // The fill is noted before the test, so an overfull sheet also appears in the list.
        needs.sheets.push_back(name + ": " + percent + (where.empty() ? "" : " in " + where));
        if (worst > 1)
            line.fail("the kits of \"" + name + "\" do not fit one sheet" +
                      (where.empty() ? "" : " in " + where) + ": " + percent);
    }

    const fs::path& built_;
    const Library& library_;
    // By path below `built_`; an absent value stands for a file that is not there.
    std::map<std::string, Value> files_;
    std::map<std::string, std::set<std::string>> sounds_;
};

}  // namespace

Needs checkNeeds(const fs::path& sources, const fs::path& built, const Library& library) {
    Checker checker(built, library);
    for (const fs::path& table : filesBelow(sources, ".needs")) checker.checkTable(table, sources);
    checker.checkUnions(library.root);
    // The Needs is a member of a local object, so without the move it would be copied.
    return std::move(checker.needs);
}

}  // namespace content
