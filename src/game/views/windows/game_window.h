#pragma once

#include <string>
#include <string_view>

#include "game/sounds/sounds.h"
#include "game/views/kits.h"
#include "game/views/widgets/texts.h"
#include "platform/core/guard.h"
#include "tarvex/framework/windows/window_base_mediator.h"

namespace game {

/// The base of the game's windows (docs/windows.md). It holds the kits that the layout takes its pictures
/// from, plays the opening with its sound, lets all texts shrink to fit, gives the buttons their sound and
/// starts what the layout calls `live`. It closes by playing backwards, and takes no taps from then on.
class GameWindow : public tarvex::WindowBaseMediator {
public:
    /// What a window does beside showing itself: `commands<Buttons, Texts>()`, or one of the two. By default
    /// every button closes it, and its texts follow their keys.
    struct Commands {
        const platform::Class* buttons;
        const platform::Class* texts;
    };

    /// Plays backwards, then acts, then leaves. Nothing happens when it is closing already.
    void closeThen(platform::Callback<> action);
    bool isClosing() const { return leaving_; }

    /// A child by its path, "panel.btnBuy". One that is missing is logged, and a stand-in is given.
    template <class View = tarvex::Composition2D>
    View& part(std::string_view path) const {
        return display()->child<View>(path);
    }
    void setText(std::string_view path, std::string text) const;
    void setVisible(std::string_view path, bool visible) const;

    void dispose() override;

protected:
    using Priority = tarvex::WindowsPriority;
    template <class... Its>
    static Commands commands() {
        Commands its{};
        (((isButtons<Its> ? its.buttons : its.texts) = &platform::classOf<Its>()), ...);
        return its;
    }
    GameWindow(std::string_view name, std::string_view priority, Commands its = {});

    /// The layout is built: put in what it shows. The texts command runs after it.
    virtual void fill() {}
    /// The opening has played to its end.
    virtual void opened() {}
    /// It begins to play backwards, whoever closed it.
    virtual void leaving() {}
    /// A touch on the night around the panel ("backImg"), as far as `backdrop` lets it count.
    virtual void backdropTouched() { close(); }
    /// Whether its birds wear their helmets ("air_mask"): by default, on the moon and in its levels.
    virtual bool onMoon() const;

    /// For a button that the buttons command does not hear of: in a row of a list, or made by code.
    void onTap(platform::DisplayObject& button, const platform::Callback<>& action);

    /// From when on the night closes the window. No touch counts in the first 0.4 s.
    enum class Backdrop { never, soon, whenOpen };
    Backdrop backdrop = Backdrop::soon;
    /// Its opening is a ceremony: a chest trembles before it opens, and a tap hurries it.
    bool ceremonious = false;
    /// Paper unfolds; a prize is greeted. Empty: none, or that of the chest or parcel which opens in it.
    std::string_view openingSound = Sounds::SOUND_MAP_WINDOW_OPEN;
    static constexpr std::string_view PRIZE_APPEARS = Sounds::SOUND_INGAME_TITLEGREAT;
    bool closingSound = true;
    /// False: it goes at once.
    bool closingMotion = true;

private:
    template <class T>
    static constexpr bool isButtons = std::is_base_of_v<tarvex::ButtonsBaseCommand, T>;

    void loadContent(const platform::Callback<>& then) final;
    void ready(tarvex::Composition2D& layout) final;
    void addedToStage() final;
    void closing(const platform::Callback<>& canClose) final;
    void onOpened();
    void onBackdrop(const platform::Event& event);

    Kits kits_;
    platform::Switch::Guard opening_;
    bool hasTextsCommand_;
    platform::Callback<> beforeLeaving_;
    bool open_ = false;
    bool leaving_ = false;
};

/// What the buttons of a window do: override `pressed(name)`.
template <class Window>
class WindowButtons : public tarvex::ButtonsBaseCommand {
protected:
    Window& window() const { return ButtonsBaseCommand::window<Window>(); }
};

/// Writes the words of a window, when it opens and after each change of the language: override `write`. The
/// texts that have a `key` in the layout have been set from it just before.
template <class Window>
class WindowTexts : public tarvex::TextUpdateBaseCommand {
protected:
    virtual void write(Window& window) = 0;

private:
    tarvex::WindowBaseMediator* mediator() const final { return view().template get<Window>(); }
    void updated() final { write(*view().template get<Window>()); }
};

/// False without a network, and then the window that says so opens.
bool isOnlineOrTell();

/// Opens a window, unless one of its class is there already.
template <class Window, class... Args>
void openWindow(Args&&... args) {
    auto& windows = platform::Facade::instance().view;
    if (!windows.has<Window>()) windows.reg<Window>(std::forward<Args>(args)...);
}

/// The same for a window that needs the network: without one, the player is told so instead.
template <class Window, class... Args>
void openWindowIfOnline(Args&&... args) {
    if (isOnlineOrTell()) openWindow<Window>(std::forward<Args>(args)...);
}

}  // namespace game
