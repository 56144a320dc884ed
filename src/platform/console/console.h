#pragma once

#include <deque>
#include <map>
#include <string>
#include <string_view>

#include "platform/app/native_stage.h"
#include "platform/core/log.h"

namespace platform {

class Container;
class Quad;
class TextField;

/// The developer's view into the running game, drawn over it: the log, and a line to type commands in. While
/// it is shown, nothing under it gets touches.
///
/// "/name arguments" runs a command, several are parted by their end marker. "/help" lists them, and the
/// arrow keys bring back former lines.
class Console final : public Object {
public:
    using Command = Callback<const std::string&>;

    explicit Console(NativeStage& stage);
    ~Console() override;
    void dispose() override;

    void setVisible(bool visible);
    bool visible() const { return visible_; }

    void print(Log::Level level, std::string_view channel, std::string_view text);
    /// Everything that was printed, line by line; the oldest lines go after some thousands.
    std::string allText() const;

    /// The command gets the text typed after its name up to the marker, or an empty one. The first command of
    /// a name stays.
    void addSlashCommand(std::string_view name, Command command, std::string_view description = {},
                         bool alwaysAvailable = true, std::string_view endOfArguments = ";");
    /// Commands that are not always available need this.
    void allowCommandLine(bool allow) { allowed_ = allow; }
    /// Does what a typed line does.
    void run(std::string_view line);

private:
    struct Line {
        Log::Level level;
        std::string text;
    };
    struct Entry {
        Command command;
        std::string description;
        bool alwaysAvailable;
        std::string endOfArguments;
    };

    void onKeyDown(const KeyPress& key);
    void onFrame();
    void show();
    void help();

    Weak<NativeStage> stage_;
    std::deque<Line> lines_;
    std::map<std::string, Entry, std::less<>> commands_;
    std::deque<std::string> former_;
    std::size_t recalled_ = 0;
    std::string typed_;
    bool visible_ = false;
    bool allowed_ = false;
    bool changed_ = true;
    Ref<Container> panel_;
    Ref<Quad> backdrop_;
    Ref<TextField> log_;
    Ref<TextField> prompt_;
};

}  // namespace platform
