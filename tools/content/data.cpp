/*
 * Writes texts, settings and levels below the output folder and also packs them: texts and
 * settings as one tree in configs.amf, levels in levels.amf. buildData hands the work to a
 * DataWriter, whose run must fill the tree before packing it. Work passed to guarded turns an
 * exception into a mistake and lets the rest go on; steps outside it let the exception through to
 * the caller.
 */
#include "content/data.h"

#include <algorithm>

#include "content/level.h"
#include "content/rules.h"
#include "content/texts.h"
#include "platform/app/codec.h"

namespace content {

using platform::Value;

namespace {

std::string packed(const Value& value) {
    const auto bytes = platform::toAmf(value);
    const auto small = platform::deflateRaw(bytes, 6);
    return {reinterpret_cast<const char*>(small.data()), small.size()};
}

/// "at line 2, column 7: …" gives ":2".
std::string placeOf(const std::string& error) {
    // The 8 skips "at line ", and atoi stops at the comma. An error without a position gives an
    // empty text, so the message then names the file alone.
    const std::size_t at = error.find("at line ");
    return at == std::string::npos ? "" : ":" + std::to_string(std::atoi(error.c_str() + at + 8));
}

class DataWriter {
public:
    DataWriter(const fs::path& source, const fs::path& output, std::vector<std::string>& outputs,
               std::vector<std::string>& mistakes)
        : source_(source), output_(output), outputs_(outputs), mistakes_(mistakes) {}

    void run(const std::vector<std::string>& windows) {
        writeTexts();
        writeSettings(windows);
        put("configs.amf", packed(bundle_));
        const Value levels = writeLevels();
        guarded([&] { checkRules(source_, levels, mistakes_); });
    }

private:
    /// A language that lacks a text shows the English words.
    void writeTexts() {
        std::vector<Text> english;
        guarded([&] { english = readTable(source_, "en"); });
        Value referrer = Value::object();
        for (const std::string& language : languages()) {
            std::map<std::string, std::string> words;
            // If one line fails, words stays empty and the whole language falls back to English.
            guarded([&] { words = translation(language, english); });
            Value pack = Value::object();
            // Going through the English texts gives the packs of all languages the same groups and
            // keys.
            for (const Text& text : english)
                pack.edit(text.group).set(text.key, words.contains(text.key) ? words[text.key] : text.words);
            putJson("localization/" + language + ".json", pack);
            referrer.set(language, Value::list({"localization/" + language + ".json"}));
        }
        putJson("localization/referrer.json", referrer);
    }

    std::map<std::string, std::string> translation(const std::string& language,
                                                   const std::vector<Text>& english) const {
        std::map<std::string, std::string> words;
        for (const Text& text : readTable(source_, language)) {
            // A key unknown to the English table is an error, since writeTexts would otherwise
            // drop it silently.
            if (std::ranges::find(english, text.key, &Text::key) == english.end())
                throw SourceError("content/texts/" + language + ".txt:" + std::to_string(text.line) +
                                  ": en.txt has no \"" + text.key + "\"");
            words[text.key] = text.words;
        }
        return words;
    }

    void writeSettings(const std::vector<std::string>& windows) {
        const std::string referrer = "settings/windows/referrer.json";
        Value windowLinks = Value::object();
        for (const fs::path& file : settingsFiles())
            guarded([&] {
                const std::string path = file.lexically_relative(source_).generic_string();
                // The windows' referrer is held back: its links are the base to which the built
                // windows are added below, and it is written once at the end.
                if (path == referrer)
                    windowLinks = readJson(file, source_);
                else
                    putJson(path, readJson(file, source_));
            });
        for (const std::string& window : windows)
            guarded([&] {
                const std::string path = "settings/windows/" + window + ".json";
                // Read from the output, so the windows must have been built before. They join the
                // bundle but not outputs_, as they are not written here. One that cannot be read
                // throws here and gets no link.
                addToBundle(path, readJson(output_ / path, output_));
                windowLinks.set(window, path);
            });
        putJson(referrer, windowLinks);
    }

    std::vector<fs::path> settingsFiles() const {
        std::vector<fs::path> files;
        for (const char* folder : {"dev", "offline", "settings"})
            std::ranges::copy(filesBelow(source_ / folder, ".json"), std::back_inserter(files));
        if (fs::exists(source_ / "config.json")) files.push_back(source_ / "config.json");
        return files;
    }

    /// Answers them by their aliases.
    Value writeLevels() {
        Value levels = Value::object();
        for (const std::string extension : {".level", ".json"})
            for (const fs::path& file : filesBelow(source_ / "levels", extension))
                guarded([&] {
                    // The alias is the bare file name, so it must be unique across folders and
                    // both endings; otherwise the later file replaces the earlier, with .json
                    // coming after .level.
                    const std::string alias = file.stem().string();
                    const Value level =
                        extension == ".json" ? readJson(file, source_) : readLevel(file, source_);
                    levels.set(alias, level);
                    put("levels/" + alias + ".json", platform::toJson(level));
                });
        put("levels.amf", packed(levels));
        return levels;
    }

    void put(const std::string& path, std::string_view bytes) {
        writeFile(output_ / path, bytes);
        outputs_.push_back(path);
    }

    void putJson(const std::string& path, const Value& value) {
        put(path, platform::toJson(value));
        addToBundle(path, value);
    }

    /// The bundle is a tree of folders.
    void addToBundle(const std::string& path, const Value& value) {
        Value* at = &bundle_;
        // settings/windows/a.json ends at the member "a.json" inside "windows" inside "settings";
        // what stood there before is replaced.
        for (const auto& folder : split(path, '/')) at = &at->edit(folder);
        *at = value;
    }

    void guarded(const std::function<void()>& work) {
        try {
            work();
        } catch (const std::exception& error) {
            mistakes_.emplace_back(error.what());
        }
    }

    const fs::path& source_;
    const fs::path& output_;
    std::vector<std::string>& outputs_;
    std::vector<std::string>& mistakes_;
    Value bundle_ = Value::object();
};

}  // namespace

void buildData(const fs::path& source, const fs::path& output, const std::vector<std::string>& windows,
               std::vector<std::string>& outputs, std::vector<std::string>& mistakes) {
    DataWriter(source, output, outputs, mistakes).run(windows);
}

// Line comments starting with // are allowed. They are overwritten with spaces rather than cut
// out, so the line and column in a parser error still fit the file.
Value readJson(const fs::path& file, const fs::path& source) {
    std::string text = readFile(file);
    bool quoted = false;
    for (std::size_t i = 0; i < text.size(); ++i) {
        // Skips the escaped character, so an escaped quote does not end a string and a // inside
        // one is kept.
        if (text[i] == '\\')
            ++i;
        else if (text[i] == '"')
            quoted = !quoted;
        else if (!quoted && text.compare(i, 2, "//") == 0)
            while (i < text.size() && text[i] != '\n') text[i++] = ' ';
    }
    std::string error;
    Value value = platform::parseJson(text, &error);
    if (value.isAbsent())
        throw SourceError(file.lexically_relative(source.parent_path()).string() + placeOf(error) + ": " +
                          error);
    return value;
}

// A file that is not there gives a default Value, while a broken one throws.
Value SettingsCheck::settings(const std::string& file) const {
    return fs::exists(source_ / file) ? readJson(source_ / file, source_) : Value();
}

void SettingsCheck::complain(const std::string& file, const std::string& name, const std::string& what,
                             const std::string& after) {
    const std::string text = readFile(source_ / file), quoted = '"' + name + '"';
    const std::size_t from = after.empty() ? 0 : text.find('"' + after + '"');
    const std::size_t at = text.find(quoted, from);
    const std::string_view before = std::string_view(text).substr(0, at == std::string::npos ? from : at);
    const std::string line = std::to_string(std::ranges::count(before, '\n') + 1);
    mistakes_.push_back("content/" + file + ":" + line + ": " + quoted + " " + what);
}

}  // namespace content
