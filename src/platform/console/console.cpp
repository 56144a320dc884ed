/*
 * Shows a log with a prompt over the game and runs the commands typed there. `print`, key presses
 * and `setVisible` only change the stored text and set `changed_`; `onFrame` then redraws at most
 * once a frame, and only while the console is visible. A typed line goes from `onKeyDown` to
 * `run`, which splits it into commands and calls each under `guarded`.
 */
#include "platform/console/console.h"

#include <algorithm>

#include "platform/core/errors.h"
#include "platform/core/utf8.h"
#include "platform/scene/container.h"
#include "platform/scene/mesh.h"
#include "platform/scene/renderer.h"
#include "platform/scene/text.h"

namespace platform {

namespace {

constexpr std::size_t mostLines = 3000;
constexpr std::size_t mostFormer = 50;
constexpr double textSize = 17;
constexpr double margin = 10;
constexpr std::string_view font = "Text_30";

std::string_view trimmed(std::string_view text) {
    constexpr std::string_view blanks = " \t\r\n";
    const std::size_t first = text.find_first_not_of(blanks);
    if (first == text.npos) return {};
    return text.substr(first, text.find_last_not_of(blanks) - first + 1);
}

// In UTF-8 each byte after a character's first has the form 10xxxxxx. For "é" (c3 a9) the loop
// drops a9 and the last line c3, so no half character is left.
void removeLastCharacter(std::string& text) {
    while (!text.empty() && (text.back() & 0xc0) == 0x80) text.pop_back();
    if (!text.empty()) text.pop_back();
}

}  // namespace

Console::Console(NativeStage& stage) : stage_(&stage) {
    stage.keyDown.add({this, &Console::onKeyDown});
    stage.frame.add({this, &Console::onFrame});
    addSlashCommand("help", {this, &Console::help}, "lists the commands");
}

Console::~Console() = default;

void Console::dispose() {
    if (panel_) panel_->removeFromParent(true);
    panel_.reset();
    Object::dispose();
}

void Console::setVisible(bool visible) {
    visible_ = visible;
    typed_.clear();  // of the word that has closed it
    changed_ = true;
    // The panel is built by the first `show`, so there may be none yet.
    if (panel_) panel_->setVisible(visible);
}

void Console::print(Log::Level level, std::string_view channel, std::string_view text) {
    std::string line =
        channel.empty() ? std::string(text) : "[" + std::string(channel) + "] " + std::string(text);
    lines_.push_back({level, std::move(line)});
    if (lines_.size() > mostLines) lines_.pop_front();
    changed_ = true;
}

std::string Console::allText() const {
    std::string text;
    for (const Line& line : lines_) text += line.text + "\n";
    return text;
}

void Console::addSlashCommand(std::string_view name, Command command, std::string_view description,
                              bool alwaysAvailable, std::string_view endOfArguments) {
    const auto existing = commands_.find(name);
    // The first command under a name stays. Only an entry whose command is empty is replaced.
    if (existing != commands_.end() && existing->second.command) return;
    commands_.insert_or_assign(std::string(name), Entry{std::move(command), std::string(description),
                                                        alwaysAvailable, std::string(endOfArguments)});
}

// Runs the commands of a line one after another. If the first one's `endOfArguments` is ";", then
// "/a 1; /b 2" calls "a" with "1" and goes on with "/b 2". The slash may be left out. An unknown
// name gives up the rest of the line, as nothing tells where its arguments end, but a command that
// is not allowed is only skipped.
void Console::run(std::string_view line) {
    for (line = trimmed(line); !line.empty(); line = trimmed(line)) {
        if (line.front() == '/') line.remove_prefix(1);
        const std::string_view name = line.substr(0, line.find_first_of(" ;"));
        const auto found = commands_.find(name);
        if (found == commands_.end()) {
            return print(Log::Level::warning, {},
                         "There is no command \"" + std::string(name) + "\". See /help");
        }
        // A copy, because the command may itself add commands or change the table.
        const Entry entry = found->second;
        line.remove_prefix(name.size());
        const std::size_t end = line.find(entry.endOfArguments);
        const std::string arguments(trimmed(line.substr(0, end)));
        // Without the end mark, everything that is left was arguments and the loop ends.
        line = end == line.npos ? std::string_view() : line.substr(end + entry.endOfArguments.size());
        if (!entry.alwaysAvailable && !allowed_) {
            print(Log::Level::warning, {}, "\"" + found->first + "\" needs the debug mode");
        } else {
            guarded("command", [&] { entry.command(arguments); });
        }
    }
}

void Console::help() {
    for (const auto& [name, entry] : commands_)
        print(Log::Level::info, {}, "/" + name + "  " + entry.description);
}

void Console::onKeyDown(const KeyPress& key) {
    if (!visible_) return;
    changed_ = true;
    // Place 0 is the empty prompt and 1 the newest line. After "a" and "b", the up key gives "b",
    // then "a", and after that changes nothing.
    const auto recall = [&](std::size_t place) {
        if (place > former_.size()) return;
        recalled_ = place;
        typed_ = place == 0 ? std::string() : former_[former_.size() - place];
    };
    // Characters below 32 are control codes, so such keys are told apart by their key code
    // instead.
    if (key.character >= 32) {
        typed_ += encodeUtf8(std::u32string(1, key.character));
    } else if (key.keyCode == 8) {
        removeLastCharacter(typed_);
    } else if (key.keyCode == 27) {
        typed_.clear();
    } else if (key.keyCode == 38) {
        recall(recalled_ + 1);
    } else if (key.keyCode == 40 && recalled_ > 0) {
        recall(recalled_ - 1);
    } else if (key.keyCode == 13 && !trimmed(typed_).empty()) {
        // The prompt is emptied and the line kept in a local string before `run`, since a command
        // may change the console's own state.
        const std::string line = std::exchange(typed_, {});
        recalled_ = 0;
        former_.push_back(line);
        if (former_.size() > mostFormer) former_.pop_front();
        print(Log::Level::log, {}, "> " + line);
        run(line);
    }
}

void Console::onFrame() {
    if (visible_ && changed_) show();
}

void Console::show() {
    Renderer* const renderer = Renderer::current();
    // `changed_` is still set here, so the next frame tries again.
    if (!renderer) return;
    changed_ = false;
    const double width = renderer->stageWidth();
    const double height = std::floor(renderer->stageHeight() * 0.6);
    if (!panel_) {
        TextFormat format{.font = std::string(font), .size = textSize, .color = 0xfff4da};
        format.horizontalAlign = HorizontalAlign::left;
        format.verticalAlign = VerticalAlign::bottom;
        panel_ = make<Container>();
        backdrop_ = make<Quad>(width, height, 0x2a1c2cu);
        backdrop_->setAlpha(0.88);
        log_ = make<TextField>(std::string(), width - 2 * margin, height - 4 * margin, format);
        log_->setPosition({margin, 0});
        format.color = 0xffcb3d;
        prompt_ = make<TextField>(std::string(), width - 2 * margin, 3 * margin, format);
        prompt_->setPosition({margin, height - 4 * margin});
        for (const Ref<DisplayObject>& part :
             {Ref<DisplayObject>(backdrop_), Ref<DisplayObject>(log_), Ref<DisplayObject>(prompt_)}) {
            panel_->addChild(part);
        }
    }
    // Above everything that the game shows.
    renderer->stage()->addChild(panel_);

    // As many of the last lines as surely fill the panel; what does not fit is cut at the top.
    const auto rows = static_cast<std::size_t>((height - 4 * margin) / textSize);
    std::string text;
    // With a height of 360 there are (360 - 40) / 17, so 18 rows, and of 3000 lines the loop
    // starts at 2982. The `min` keeps the unsigned difference from wrapping when there are fewer
    // lines than rows.
    for (std::size_t i = lines_.size() - std::min(rows, lines_.size()); i < lines_.size(); ++i) {
        text += (text.empty() ? "" : "\n") + lines_[i].text.substr(0, 300);
    }
    log_->setText(text);
    prompt_->setText("> " + typed_ + "_");
}

}  // namespace platform
