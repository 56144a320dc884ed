#pragma once

#include <initializer_list>
#include <string>
#include <vector>

#include "platform/core/value.h"
#include "platform/tween/tween.h"
#include "tarvex/framework/render/views/view.h"

namespace tarvex {

// What scripts may do to a view. Both answer false where it has no such member.
/// One of: play, stop, pause, reverseFrames, goTo, playLabel, gotoLabel, setInnerFPS, syncInnerClips,
/// removeFromParent, dispose.
bool callByName(platform::DisplayObject& target, std::string_view method, const platform::Value& argument);
/// Whatever a tween can move, and "color".
bool setByName(platform::DisplayObject& target, std::string_view field, const platform::Value& value);

/// Plays a small script on its view, over and over for as long as it is attached:
///
///     icon.addComponent<TweenComponent>().value("alpha", .7).loopStart().to(1, {{"alpha", 1}}).to(1,
///     {{"alpha", .7}}).play();
///
/// `to`, `delay` and `tint` take their time, all others take effect at once. The news bring such scripts as
/// data.
class TweenComponent final : public ComponentBase {
public:
    TweenComponent() = default;
    /// A list of commands, each a list of its name and arguments: [["delay", 5], ["to", 3,
    /// {"rotation": 6.28}]].
    explicit TweenComponent(const platform::Value& commands);

    TweenComponent& to(double seconds, std::vector<platform::Goal> goals = {});
    TweenComponent& delay(double seconds) { return to(seconds); }
    /// Shapes the `to` before it.
    TweenComponent& easing(platform::Ease ease);
    /// Of a picture or a text.
    TweenComponent& tint(double seconds, platform::Rgb color);
    /// The commands after it act on a child of the composition; an empty path means the view again.
    TweenComponent& chain(std::string path = {});
    TweenComponent& call(std::string method, platform::Value argument = {});
    TweenComponent& value(std::string field, platform::Value value);
    TweenComponent& tag(std::string name);
    /// The commands before it run once only.
    TweenComponent& loopStart();
    /// Takes the component off the view.
    TweenComponent& end();

    using TagListener = platform::Callback<platform::DisplayObject&>;
    /// False when the script has no such tag.
    bool addTagListener(const TagListener& listener, std::string_view tag);
    void removeTagListener(const TagListener& listener, std::string_view tag);
    void removeAllTagListeners();

    /// Attached with commands, the script runs already.
    void play();
    void pause(bool stopTween = true);
    /// The next `play` begins with the first command.
    void stop(bool stopTween = false);

    void dispose() override;

protected:
    void init() override;

private:
    enum class Kind { tween, easing, tint, chain, call, value, tag, loopStart, end };
    struct Command {
        Kind kind;
        std::string name{};
        double seconds = 0;
        std::vector<platform::Goal> goals{};
        platform::Ease ease = platform::ease::standard;
        platform::Value argument{};
        platform::Rgb color = 0;
        platform::ListenerList<platform::DisplayObject&> listeners{};
    };

    TweenComponent& add(Command command);
    Command* findTag(std::string_view name);
    void step();
    /// Whether the script has to wait for the tween that the command has started.
    bool run(const Command& command);
    bool startTint(const Command& command);
    void onTint();

    std::vector<Command> commands_;
    std::size_t index_ = 0;
    platform::Weak<platform::DisplayObject> target_;
    platform::Ref<platform::Tween> tween_;
    bool playing_ = true;
    struct {
        int red = 0, green = 0, blue = 0;
    } tint_;
};

}  // namespace tarvex
