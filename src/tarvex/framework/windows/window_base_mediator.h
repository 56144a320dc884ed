#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/core/value.h"
#include "tarvex/framework/common/progress.h"
#include "tarvex/framework/data/texts/localization_proxy.h"
#include "tarvex/framework/render/compositions/composition.h"
#include "tarvex/framework/render/views/text.h"
#include "tarvex/framework/windows/windows_manager.h"

namespace tarvex {

/// Keeps a text in the player's language.
class LocalizationComponent final : public ComponentBase {
public:
    LocalizationComponent(platform::Ref<LocalizationProxy> texts, std::string key)
        : texts_(std::move(texts)), key_(std::move(key)) {}
    void updateText();
    Text2D* textField() const { return view<Text2D>(); }

protected:
    void init() override;

private:
    platform::Ref<LocalizationProxy> texts_;
    std::string key_;
};

/// The base of all windows. Registering a window opens it: `view().reg<DailyBonusMediator>()`. Its settings
/// (the typed config "windows" names the file) say which composition it shows, and what the children are:
///
///     {"composition": "compositions/windows/daily.json",
///      "content": {"btnClose": "button", "panel.title": "daily_bonus_title", "rays": "fps=20"}}
class WindowBaseMediator : public platform::Mediator {
public:
    static constexpr std::string_view READY_NOTIFICATION_PART = "_ready";
    static constexpr std::string_view WINDOWS_REFERRER = "windows";
    static constexpr std::string_view CONFIG_LOCALIZATION = "localize";
    static constexpr std::string_view CONFIG_BITMAP_FONT = "font";

    const std::string& name() const { return name_; }
    const std::string& priority() const { return priority_; }
    void setPriority(std::string_view priority) { priority_ = priority; }
    /// Null until it is built.
    Composition2D* display() const { return display_.get(); }
    const platform::Value& config() const { return config_; }
    const std::string& urn() const { return urn_; }

    /// Plays the closing motion and ends the window. `progress` ends with it.
    void close(const platform::Ref<Progress>& progress = {});

    /// When it displaces a lower window, that one hides first …
    bool hideLower = false;
    /// … and this one does not wait for it.
    bool openImmediately = false;

    // For the windows manager and the commands of windows.
    void startHidingProcess();
    void show();
    /// It tells the manager of its end by itself.
    bool isEnding() const { return ending_; }
    /// For a window that cannot be shown: the log says why, and the next one has its turn.
    void giveUp(std::string_view reason);
    const std::vector<platform::Ref<LocalizationComponent>>& getLocalizers() const { return localizers_; }
    void initButton(Composition2D& composition);
    void initText(Text2D& text, const platform::Value& value);
    /// Whether its screen stands on its layer, and whether it was asked to hide.
    bool placed = false;
    bool hidden = false;

    void onRegister() final;
    void dispose() override;

protected:
    /// The commands are subclasses of `ButtonsBaseCommand`, `TextUpdateBaseCommand` and `WindowReadyCommand`;
    /// a window without special wishes for its start needs no ready command. `content` lists the graphics
    /// libraries that somebody else loads and that the window waits for.
    WindowBaseMediator(std::string_view name, std::string_view priority = WindowsPriority::PRIORITY_NORMAL,
                       const platform::Class* buttonsCommand = nullptr,
                       const platform::Class* textsCommand = nullptr,
                       const platform::Class* initCommand = nullptr, std::vector<std::string> content = {});

    /// Its settings are read: gets what the composition needs, and calls `then`.
    virtual void loadContent(const platform::Callback<>& then) { then(); }
    /// The display is built, and is about to be shown.
    virtual void ready(Composition2D& /*view*/) {}
    virtual void addedToStage() {}
    /// Plays the closing motion, then calls `canClose`.
    virtual void closing(const platform::Callback<>& canClose) { canClose(); }
    virtual void hiding(const platform::Callback<>& canHide) { canHide(); }
    /// Which composition it shows, when that is not always the same.
    virtual std::string compositionLinkage(const std::string& baseLinkage) { return baseLinkage; }

private:
    void waitForContent();
    void start();
    void onConfig(const Result& result);
    void onBlueprint(const Result& result);
    void build(const platform::Ref<Composition2D>& display);
    void onScreenAdded(const platform::Notification& notification);
    void onPress(const platform::Ref<Composition2D>& button);
    void silenceButtons();
    void finishClosing();
    void leaveLayer();
    std::string readyName() const { return name_ + std::string(READY_NOTIFICATION_PART); }

    std::string name_;
    std::string priority_;
    const platform::Class* buttonsCommand_;
    const platform::Class* textCommand_;
    const platform::Class* initCommand_;
    std::vector<std::string> content_;
    std::vector<std::string> presses_;  // the names on which its buttons command stands
    platform::Value config_;
    std::string urn_;
    platform::Ref<Composition2D> display_;
    std::vector<platform::Ref<LocalizationComponent>> localizers_;
    std::vector<platform::Ref<Progress>> closingProgress_;
    bool closing_ = false;  // its closing motion runs
    bool ending_ = false;
};

/// Prepares a window that has been built: binds its children as the settings say, then lets the manager show
/// it.
class WindowReadyCommand : public platform::SimpleCommand {
public:
    static constexpr std::string_view BUTTON = "button";
    static constexpr std::string_view STOP = "stop";
    static constexpr std::string_view FPS = "fps";

    void execute(const platform::Notification& notification) final;

protected:
    /// Where the paths of the settings begin.
    virtual Composition2D& contentRoot(Composition2D& view) { return view; }
    /// Overrides prepare what the settings do not cover, and call `open()`.
    virtual void init(WindowBaseMediator& /*window*/) { open(); }
    void open();
    template <class Window>
    Window& window() const {
        return static_cast<Window&>(*window_);
    }

private:
    void bind(Composition2D& composition, const std::string& path);

    platform::Ref<WindowBaseMediator> window_;
};

class ButtonPressVO final : public platform::Object {
public:
    ButtonPressVO(platform::Ref<WindowBaseMediator> pressed, std::string name,
                  platform::Ref<Composition2D> button)
        : window(std::move(pressed)), buttonName(std::move(name)), buttonView(std::move(button)) {}
    platform::Ref<WindowBaseMediator> window;
    std::string buttonName;
    platform::Ref<Composition2D> buttonView;
};

/// What the buttons of a window do.
class ButtonsBaseCommand : public platform::SimpleCommand {
public:
    void execute(const platform::Notification& notification) final;
    void dispose() override;

protected:
    virtual void pressed(const std::string& /*buttonName*/) {}
    /// For work that goes on: call `complete()` when it has ended.
    void breakComplete() { completes_ = false; }
    void closeWindow();
    template <class Window>
    Window& window() const {
        return static_cast<Window&>(*window_);
    }
    Composition2D* buttonView() const { return buttonView_.get(); }

private:
    platform::Ref<WindowBaseMediator> window_;
    platform::Ref<Composition2D> buttonView_;
    bool completes_ = true;
};

/// Fills the texts of a window, at first and after each change of the language.
class TextUpdateBaseCommand : public platform::SimpleCommand {
public:
    void execute(const platform::Notification& notification) final;

protected:
    /// The window, looked up by its class.
    virtual WindowBaseMediator* mediator() const { return nullptr; }
    /// The text has just been set: puts numbers and names into it.
    virtual void update(Text2D& /*textField*/) {}
    /// All of them have been set.
    virtual void updated() {}
};

}  // namespace tarvex
