/*
 * Reads and writes content files, turns indented text into a tree of lines, and helps with texts,
 * colours, brace patterns and sums. readLines() loads a file and hands it to parseLines(), which
 * cuts each row into words and hangs deeper rows below shallower ones. Each line keeps its file
 * and number, so that whoever reads its words later can raise an error that points at the right
 * place.
 */
#include "content/source.h"

#include <unistd.h>
#include <algorithm>

#include <atomic>
#include <charconv>
#include <fstream>
#include <sstream>

#include "platform/core/utf8.h"

namespace content {

// Throws in all cases, so callers need no return behind it. The text reads like "content/a.txt:12:
// missing: name".
void Line::fail(const std::string& message) const {
    throw SourceError(file + ":" + std::to_string(number) + ": " + message);
}

const std::string& Line::word(std::size_t index, const char* what) const {
    if (index >= words.size()) fail(std::string("missing: ") + what);
    return words[index].text;
}

// Called with the number of words a reader has used, so that surplus words and child lines are
// reported instead of being silently ignored.
void Line::endsAt(std::size_t index) const {
    if (index < words.size()) fail("nothing reads \"" + words[index].text + "\"");
    if (!children.empty()) fail("nothing reads the lines below \"" + words[0].text + "\"");
}

void Line::rewrite(const std::function<std::string(std::string)>& change) {
    for (Word& one : words) one.text = change(std::move(one.text));
    for (Line& child : children) child.rewrite(change);
}

// A missing folder counts as empty. `extension` includes its dot, as path::extension() does.
std::vector<fs::path> filesBelow(const fs::path& folder, const std::string& extension) {
    std::vector<fs::path> files;
    if (!fs::exists(folder)) return files;
    for (const auto& entry : fs::recursive_directory_iterator(folder))
        if (entry.is_regular_file() && entry.path().extension() == extension) files.push_back(entry.path());
    // The order of a directory walk is unspecified; sorting makes it the same on each run.
    std::ranges::sort(files);
    return files;
}

std::string readFile(const fs::path& path) {
    std::ifstream in(path, std::ios::binary);
    if (!in) throw SourceError(path.string() + ": cannot be read");
    std::ostringstream text;
    text << in.rdbuf();
    return std::move(text).str();
}

void writeFile(const fs::path& path, std::string_view bytes) {
    std::error_code none;
    // An unchanged file is left alone and keeps its time of change. The sizes are compared first,
    // which spares reading the file when they differ; a missing file sets the error and is
    // written.
    if (fs::file_size(path, none) == bytes.size() && !none && readFile(path) == bytes) return;
    fs::create_directories(path.parent_path());
    static std::atomic<int> serial = 0;
    // The process number and the counter keep apart the part files of processes and threads that
    // write at the same time.
    const fs::path part = path.string() + ".part" + std::to_string(getpid()) + "_" + std::to_string(++serial);
    {
        // The inner block closes the stream before the rename. The part file lies beside its
        // target, so on a POSIX system the rename swaps it in at once and readers see the old file
        // or the whole new one.
        std::ofstream out(part, std::ios::binary);
        out.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
        if (!out.flush()) throw SourceError(path.string() + ": cannot be written");
    }
    fs::rename(part, path);
}

namespace {

std::vector<Word> parseWords(const std::string& text, const Line& line) {
    std::vector<Word> words;
    // The carriage return counts as blank because getline() leaves it at the end of rows with
    // Windows line ends.
    const auto blank = [](char c) { return c == ' ' || c == '\t' || c == '\r'; };
    for (std::size_t i = 0; i < text.size();) {
        if (blank(text[i])) {
            ++i;
        } else if (text[i] == '#' && (i + 1 == text.size() || blank(text[i + 1]))) {
            // Only a "#" with a blank or nothing behind it starts a remark, so the colour
            // "#ff8000" stays a word.
            break;
        } else if (text[i] == '"') {
            Word word{"", true};
            for (++i; i < text.size() && text[i] != '"'; ++i) {
                // A backslash takes the next character as it is, which allows quotes and
                // backslashes inside a text; only "n" becomes a line break.
                const bool escaped = text[i] == '\\' && i + 1 < text.size();
                if (escaped) ++i;
                word.text += escaped && text[i] == 'n' ? '\n' : text[i];
            }
            if (i == text.size()) line.fail("a text without its closing quote");
            ++i;
            words.push_back(std::move(word));
        } else {
            // A quote ends a bare word even without a blank: a"b" gives two words.
            std::size_t end = i;
            while (end < text.size() && !blank(text[end]) && text[end] != '"') ++end;
            words.push_back({text.substr(i, end - i)});
            i = end;
        }
    }
    return words;
}

}  // namespace

std::vector<Line> parseLines(const std::string& text, const std::string& file) {
    struct Flat {
        std::size_t indent;
        Line line;
    };
    std::vector<Flat> flat;
    std::istringstream in(text);
    std::string row;
    for (int number = 1; std::getline(in, row); ++number) {
        // A tab counts as one character, just like a space.
        const std::size_t indent = row.find_first_not_of(" \t");
        if (indent == std::string::npos) continue;
        Line line{file, number, {}, {}};
        line.words = parseWords(row, line);
        if (line.words.empty()) continue;
        if (line.words[0] == "~") {
            // Looks for the nearest line with a smaller indent, past any deeper ones. After rows
            // indented 0, 4, 4, a "~" at 4 adds its words to the row at 0, and a "~" at 6 to the
            // last row.
            std::size_t above = flat.size();
            while (above > 0 && flat[above - 1].indent >= indent) --above;
            if (above == 0) line.fail("\"~\" goes on with a line above it, but there is none");
            auto& words = flat[above - 1].line.words;
            words.insert(words.end(), line.words.begin() + 1, line.words.end());
            continue;
        }
        flat.push_back({indent, std::move(line)});
    }
    // From the last line to the first, each takes the deeper ones that follow it.
    std::vector<Flat> open;
    // `open` holds the lines that still lack a parent, the nearest on top. For indents 0, 2, 2, 0
    // the first row takes both rows at 2, in reading order, and stops at the last row, which has
    // the same indent as itself.
    for (std::size_t i = flat.size(); i-- > 0;) {
        Flat& current = flat[i];
        while (!open.empty() && open.back().indent > current.indent) {
            current.line.children.push_back(std::move(open.back().line));
            open.pop_back();
        }
        open.push_back(std::move(current));
    }
    std::vector<Line> lines;
    // The stack was filled from the end of the file, so it is emptied backwards to restore the
    // reading order.
    for (std::size_t i = open.size(); i-- > 0;) lines.push_back(std::move(open[i].line));
    return lines;
}

std::vector<Line> readLines(const fs::path& path, const fs::path& root) {
    // Taken relative to the parent of the root, so names in error messages begin with the root
    // folder's own name.
    return parseLines(readFile(path), path.lexically_relative(root.parent_path()).string());
}

// Empty parts are kept: "a,,b" gives three, and an empty text gives one empty part.
std::vector<std::string> split(std::string_view text, char separator) {
    std::vector<std::string> parts;
    for (std::size_t start = 0;;) {
        const std::size_t end = text.find(separator, start);
        parts.emplace_back(text.substr(start, end == std::string_view::npos ? end : end - start));
        if (end == std::string_view::npos) return parts;
        start = end + 1;
    }
}

std::string replaceAll(std::string text, std::string_view from, std::string_view to) {
    // Goes on behind the inserted text, so turning "a" into "aa" comes to an end. `from` must not
    // be empty, as it would match again without end.
    for (std::size_t at = 0; (at = text.find(from, at)) != std::string::npos; at += to.size())
        text.replace(at, from.size(), to);
    return text;
}

std::string describeLetter(char32_t letter) {
    char code[16];
    std::snprintf(code, sizeof code, "U+%04X", static_cast<unsigned>(letter));
    return '"' + platform::encodeUtf8({&letter, 1}) + "\" (" + code + ")";
}

std::array<double, 3> readColor(const std::string& text, const Line& line) {
    if (text.size() != 7 || text[0] != '#' ||
        text.find_first_not_of("0123456789abcdefABCDEF", 1) != std::string::npos)
        line.fail("a colour is written as #rrggbb");
    // The test above leaves only six hex digits, so this cannot fail. The channels run from 0 to
    // 255: "#ff8000" gives 255, 128, 0.
    const long rgb = std::strtol(text.c_str() + 1, nullptr, 16);
    return {static_cast<double>(rgb >> 16), static_cast<double>(rgb >> 8 & 255),
            static_cast<double>(rgb & 255)};
}

namespace {

std::vector<Expansion> chooseWords(const std::string& pattern) {
    std::size_t open = pattern.find('{');
    while (open != std::string::npos) {
        const std::size_t close = pattern.find('}', open);
        if (close == std::string::npos) break;
        const std::string inside = pattern.substr(open + 1, close - open - 1);
        const std::size_t dots = inside.find("..");
        if (dots == std::string::npos && inside.find(',') == std::string::npos) {
            // Braces without ".." or "," are no choice. They stay in the text, so that
            // insertChosen() can fill a "{1}" later.
            open = pattern.find('{', close);
            continue;
        }
        std::vector<std::string> choices;
        if (dots != std::string::npos) {
            // Both ends belong to the range. "3..1" offers no choice, and the whole pattern then
            // expands to nothing.
            for (int i = std::atoi(inside.c_str()), last = std::atoi(inside.c_str() + dots + 2); i <= last;
                 ++i)
                choices.push_back(std::to_string(i));
        } else {
            choices = split(inside, ',');
        }
        std::vector<Expansion> all;
        for (const auto& choice : choices) {
            // The rest of the pattern is expanded for each choice, so the first group changes
            // slowest: "{1..2}{x,y}" gives 1x, 1y, 2x, 2y.
            for (auto& rest : chooseWords(pattern.substr(close + 1))) {
                rest.text = pattern.substr(0, open) + choice + rest.text;
                rest.chosen.insert(rest.chosen.begin(), choice);
                all.push_back(std::move(rest));
            }
        }
        return all;
    }
    return {{pattern, {}}};
}

}  // namespace

// Placeholders are filled after all choices are made: "{a,b}_{1}" gives "a_a" and "b_b".
std::vector<Expansion> expandBraces(const std::string& pattern) {
    auto all = chooseWords(pattern);
    for (auto& [text, chosen] : all) text = insertChosen(std::move(text), chosen);
    return all;
}

std::string insertChosen(std::string text, const std::vector<std::string>& chosen) {
    for (std::size_t i = 0; i < chosen.size(); ++i)
        text = replaceAll(std::move(text), "{" + std::to_string(i + 1) + "}", chosen[i]);
    return text;
}

namespace {

// Each level of precedence has its own method: sum() calls product(), which calls factor(), which
// returns to sum() for brackets. All move the same `at`, and blanks are not skipped.
struct Calculator {
    std::string_view text;
    const Line& line;
    std::size_t at = 0;

    bool take(char c) { return at < text.size() && text[at] == c && ++at; }
    double sum() {
        double value = product();
        while (true) {
            if (take('+'))
                value += product();
            else if (take('-'))
                value -= product();
            else
                return value;
        }
    }
    double product() {
        double value = factor();
        while (true) {
            if (take('*'))
                value *= factor();
            else if (take('/'))
                value /= factor();
            else
                return value;
        }
    }
    double factor() {
        // Signs are taken here, so "2*-3" works; from_chars() itself would refuse a leading plus.
        if (take('-')) return -factor();
        if (take('+')) return factor();
        if (take('(')) {
            const double value = sum();
            if (!take(')')) fail();
            return value;
        }
        double value = 0;
        const auto [end, error] = std::from_chars(text.data() + at, text.data() + text.size(), value);
        if (error != std::errc()) fail();
        at = static_cast<std::size_t>(end - text.data());
        return value;
    }
    [[noreturn]] void fail() const { line.fail("not a number: \"" + std::string(text) + "\""); }
};

}  // namespace

double evaluate(std::string_view expression, const Line& line) {
    Calculator calculator{expression, line};
    const double value = calculator.sum();
    // The calculator stops at the first character it cannot use, so "3px" leaves a rest and is
    // refused, while "2+3*4" is used up and gives 14.
    if (calculator.at != expression.size()) calculator.fail();
    return value;
}

uint64_t hashOf(std::string_view bytes, uint64_t seed) {
    // The cast gives the same result whether char is signed or not, and overflow wraps. A result
    // may serve as the next seed: hashing "a" and then "b" equals hashing "ab".
    for (const char c : bytes) seed = (seed ^ static_cast<unsigned char>(c)) * 1099511628211ull;
    return seed;
}

}  // namespace content
