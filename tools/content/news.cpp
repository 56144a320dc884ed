/*
 * Holds the news settings and the kinds of daily tasks against what the game really has, and adds
 * a complaint for names that lead nowhere. checkNews builds one NewsCheck and runs it: first the
 * news items, then the tasks. Names are looked up in the library's texts and kits, among the
 * compiled files, among the level sources, and in the plain text of the game's C++ sources. That
 * text is read when a lookup first needs it and is then kept for the following ones.
 */
#include "content/news.h"

#include <algorithm>

#include "content/data.h"

namespace content {

using platform::Value;

namespace {

constexpr const char* newsFile = "offline/first_auth.json";
constexpr const char* tasksFile = "settings/daily_quests.json";
constexpr const char* givenTasksFile = "settings/practice_tasks.json";

// code_, built_ and library_ are references, so an object must not outlive the arguments it was
// made from; checkNews makes it and uses it up within one statement.
class NewsCheck : SettingsCheck {
public:
    NewsCheck(const fs::path& source, const fs::path& code, const fs::path& built, const Library& library,
              std::vector<std::string>& mistakes)
        : SettingsCheck(source, mistakes), code_(code), built_(built), library_(library) {}

    void run() {
        const Value news = settings(newsFile)["news"];
        for (const Value& item : news.items()) checkItem(item);
        checkTasks();
    }

private:
    void need(bool there, const std::string& name, const std::string& what) {
        if (!there) complain(newsFile, name, what);
    }

    void checkItem(const Value& item) {
        const Value &letter = item["config"], &icon = letter["icon"];
        checkLevel(item.text("level"));
        // The position is required, while the icon's "reference" further down is looked at just
        // when it is given.
        need(icon["position"].isObject(), item.text("alias"), "has no \"icon\" with its \"position\"");
        for (const char* key : {"titleText", "descriptionText"})
            need(library_.texts.contains(letter.text(key)), letter.text(key), "is no text of texts/en.txt");
        need(isPicture(letter.text("image")), letter.text("image"), "is no picture");
        if (icon.has("reference"))
            need(fs::exists(built_ / icon.text("reference")), icon.text("reference"), "is no layout");

        need(letter["options"].size() > 0, item.text("alias"),
             "has no \"options\", so it never comes by itself");
        for (const Value& option : letter["options"].items()) {
            checkLevel(option["levelState"].text("level"));
            for (const char* list : {"mediators", "showLess"}) {
                for (const Value& awaited : option[list].items())
                    need(isScreen(awaited.text("mediatorClass")), awaited.text("mediatorClass"),
                         "is no screen or window of the game");
            }
        }
    }

    /// A kind of task goes by the name of what it counts.
    void checkTasks() {
        const Value kinds = settings(tasksFile)["static"], given = settings(givenTasksFile)["kinds"];
        for (const auto& [name, kind] : kinds.fields()) {
            const auto needForTask = [&](bool there, const std::string& word, const char* what) {
                if (!there) complain(tasksFile, word, what, name);
            };
            const std::string icon = kind.text("icon"), description = kind.text("description");
            needForTask(isCounted(name), name, "is nothing that the game counts");
            needForTask(isPicture(icon), icon, "is no picture");
            needForTask(library_.texts.contains(description), description, "is no text of texts/en.txt");
        }
        // Practice tasks may name just the kinds defined in the other file; a kind that no
        // practice task uses is not reported.
        for (const Value& task : given.items()) {
            const std::string name = task.text("cond");
            if (!kinds.has(name)) complain(givenTasksFile, name, "is not in " + std::string(tasksFile));
        }
    }

    bool isCounted(const std::string& task) {
        // The name is sought together with its quotation marks, so that "win" does not pass
        // because of a longer "winLevel".
        if (counters_.empty()) counters_ = readFile(code_ / "game/dataBase/quests/quest_task_alias.h");
        return counters_.find('"' + task + '"') != std::string::npos;
    }

    void checkLevel(const std::string& alias) {
        const auto exists = [&](const char* ending) {
            return fs::exists(source_ / "levels" / (alias + ending));
        };
        // An empty alias asks for no level and passes; otherwise either of the two endings will
        // do.
        need(alias.empty() || exists(".level") || exists(".json"), alias, "is no level");
    }

    /// "kits/treasure.kit/kit$treasure$chest" is an item of a kit, anything else a file.
    bool isPicture(const std::string& link) const {
        // In the example above `end` is 13, so the kit is "kits/treasure"; the item's name starts
        // 5 characters later, at 18, and turns into "kit/treasure/chest".
        const std::size_t end = link.find(".kit/");
        if (end == std::string::npos) return fs::is_regular_file(built_ / link);
        const auto kit = library_.kits.find(link.substr(0, end));
        const std::string name = replaceAll(link.substr(end + 5), "$", "/");
        return kit != library_.kits.end() &&
               std::ranges::find(kit->second, name, &Item::name) != kit->second.end();
    }

    bool isScreen(const std::string& name) {
        if (headers_.empty()) {
            for (const fs::path& header : filesBelow(code_ / "game/views", ".h"))
                headers_ += readFile(header);
        }
        // A class counts when some header defines it with a base, as "class Shop :" or "class Shop
        // final :". The forward declaration "class Shop;" does not match, nor does a class without
        // a base.
        return !name.empty() && (headers_.find("class " + name + " final :") != std::string::npos ||
                                 headers_.find("class " + name + " :") != std::string::npos);
    }

    const fs::path &code_, &built_;
    const Library& library_;
    std::string headers_, counters_;
};

}  // namespace

void checkNews(const fs::path& source, const fs::path& code, const fs::path& built, const Library& library,
               std::vector<std::string>& mistakes) {
    NewsCheck(source, code, built, library, mistakes).run();
}

}  // namespace content
