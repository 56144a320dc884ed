#pragma once
#include <array>
#include <filesystem>
#include <functional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

// The text files that people write: words, indentation, comments.
namespace content {

namespace fs = std::filesystem;

/// A mistake in a source file; its text names the file and the line.
struct SourceError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

struct Word {
    std::string text;
    bool quoted = false;

    bool operator==(std::string_view other) const { return !quoted && text == other; }
};

/// One line with the lines that are indented below it. Lines that begin with "~" have joined the one above.
struct Line {
    std::string file;
    int number = 0;
    std::vector<Word> words;
    std::vector<Line> children;

    [[noreturn]] void fail(const std::string& message) const;
    /// The word at `index`, or a complaint that says what is missing there.
    const std::string& word(std::size_t index, const char* what) const;
    /// Complains about the words from `index` on and the lines below, since nobody reads them.
    void endsAt(std::size_t index) const;
    void endsHere() const { endsAt(words.size()); }
    /// Changes every word, also those of the lines below.
    void rewrite(const std::function<std::string(std::string)>& change);
};

/// Sorted; none when there is no such folder.
std::vector<fs::path> filesBelow(const fs::path& folder, const std::string& extension);
std::string readFile(const fs::path& path);
/// Writes beside and renames, so that a reader never sees half a file. Unchanged files keep their time.
void writeFile(const fs::path& path, std::string_view bytes);

std::vector<Line> parseLines(const std::string& text, const std::string& file);
std::vector<Line> readLines(const fs::path& path, const fs::path& root);

std::vector<std::string> split(std::string_view text, char separator);
std::string replaceAll(std::string text, std::string_view from, std::string_view to);

/// For a message: "é" (U+00E9).
std::string describeLetter(char32_t letter);
/// Red, green and blue of "#rrggbb", from 0 to 255.
std::array<double, 3> readColor(const std::string& text, const Line& line);

/// "a{x,y}b" gives "axb", "ayb"; "{1..3}" counts; a later "{1}" repeats the first word chosen. Every result
/// comes with the words chosen for its braces.
struct Expansion {
    std::string text;
    std::vector<std::string> chosen;
};
std::vector<Expansion> expandBraces(const std::string& pattern);
/// Puts the words chosen on the left of a line into the "{1}", "{2}" of its right side.
std::string insertChosen(std::string text, const std::vector<std::string>& chosen);

/// A number or a small sum: "650/2+12*3".
double evaluate(std::string_view expression, const Line& line);

uint64_t hashOf(std::string_view bytes, uint64_t seed = 1469598103934665603ull);

}  // namespace content
