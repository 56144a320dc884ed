/*
 * Leads a window from its name to a built view and back out again. Opening goes through
 * waitForContent, start, onConfig, onBlueprint and build, and many of these steps are callbacks
 * that may come at once or later. A step that fails ends in giveUp, which closes the window.
 * Sending a notification can close the window too, so the code asks facade() before it goes on.
 * The commands at the end tie the settings to the texts, buttons and clips of the finished view.
 */
#include "tarvex/framework/windows/window_base_mediator.h"

#include <algorithm>
#include <cstdlib>

#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/framework/common/callers.h"
#include "tarvex/framework/common/missing_part.h"
#include "tarvex/framework/data/loading/types/data_types.h"
#include "tarvex/framework/layers/layers_mediator.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/render/textures_proxy.h"
#include "tarvex/framework/sample.h"
#include "tarvex/utils/components/button_component.h"
#include "tarvex/utils/log.h"

namespace tarvex {

using platform::Notification;
using platform::Ref;
using platform::Value;

namespace {

/// A window that is half made may have no button that closes it: an error in a step of its opening ends it.
template <class Step>
void openingStep(WindowBaseMediator& window, Step&& step) {
    if (!platform::guarded(window.name(), step)) window.giveUp("an error has stopped its opening");
}

bool anyKitIsMissing(const std::vector<std::string>& kits) {
    const auto* textures = platform::Facade::instance().model.get<TexturesProxy>();
    return std::ranges::any_of(kits, [&](const std::string& kit) {
        const ContentGroup* group = textures->getGroup(kit);
        // A kit that the proxy does not know is not counted as missing.
        return group && group->givenUp();
    });
}

bool lacksPictures(const CompositionDefinition& blueprint) {
    std::vector<std::string> kits;
    blueprint.fillAllRequiredGroups(kits);
    return blueprint.lacksKits || anyKitIsMissing(kits);
}

}  // namespace

void LocalizationComponent::init() {
    if (!textField())
        throw platform::ThrowError("Владельцем компонента LocalizationComponent должен быть Text2D.");
    updateText();
}

void LocalizationComponent::updateText() {
    // The text is gone once the component has ended, while the window may still list it.
    if (textField()) textField()->setText(texts_->getText(key_));
}

// Without an initCommand, WindowReadyCommand takes its place, so initCommand_ is never null. The
// commands for buttons and texts may be null and are tested before use.
WindowBaseMediator::WindowBaseMediator(std::string_view name, std::string_view priority,
                                       const platform::Class* buttonsCommand,
                                       const platform::Class* textsCommand,
                                       const platform::Class* initCommand, std::vector<std::string> content)
    : name_(name),
      priority_(priority),
      buttonsCommand_(buttonsCommand),
      textCommand_(textsCommand),
      initCommand_(initCommand ? initCommand : &platform::classOf<WindowReadyCommand>()),
      content_(std::move(content)) {}

// ---- Opening ----

void WindowBaseMediator::onRegister() {
    // Registered first, since waitForContent can run on to build(), which sends this name, within
    // the same call.
    control().reg(readyName(), *initCommand_);
    waitForContent();
}

void WindowBaseMediator::waitForContent() {
    std::vector<std::string> missing;
    for (const std::string& group : content_) {
        // Asked afresh at each call: a group that went inactive during the wait is waited for
        // again.
        if (!Render::isGroupActive(group)) missing.push_back(group);
    }
    if (missing.empty()) return openingStep(*this, [this] { start(); });
    const auto all = Progress::get({this, [this] { waitForContent(); }}, {}, name_);
    // Held back while the children are added. If the first of two groups were ready inside
    // waitFor, the progress would otherwise finish before the second had joined.
    all->setFinishWithChildren(false);
    for (const std::string& group : missing) Render::waitFor(group, {}, all->concat());
    all->setFinishWithChildren(true);
}

void WindowBaseMediator::start() {
    if (anyKitIsMissing(content_)) return giveUp("a kit that it needs cannot be had");
    const Value& windows = model().get<AppProxy>()->getTypeConfig(WINDOWS_REFERRER);
    const std::string link = windows.text(name_);
    // A loaded file is answered inside this call, so the window may be built or given up before
    // the next line; hence the question to facade().
    if (!link.empty()) Sample::requestContent(link, {this, &WindowBaseMediator::onConfig});
    if (!facade()) return;
    send(WindowsCommands::OPEN,
         platform::make<OpenWindowVO>(Ref<WindowBaseMediator>(this), hideLower, openImmediately));
    // Told only after OPEN, so that the closing of a window without a link follows its opening.
    if (link.empty()) {
        giveUp("Для окна \"" + name_ + "\" не указанна ссылка на файл конфигурации, или она не корректна.");
    }
}

void WindowBaseMediator::onConfig(const Result& result) {
    config_ = loadedData(result.data());
    // From here on giveUp reports the composition as the missing part instead of the window,
    // provided that this is not empty.
    urn_ = config_.text("composition");
    if (urn_.empty()) return giveUp("its settings name no composition");
    const auto request = [this] {
        Render::getView(compositionLinkage(urn_), {this, &WindowBaseMediator::onBlueprint});
    };
    // The request gets a step of its own, because loadContent may call back after the outer step
    // has returned, where its guard no longer reaches.
    openingStep(*this, [&] { loadContent({this, [this, request] { openingStep(*this, request); }}); });
}

void WindowBaseMediator::onBlueprint(const Result& result) {
    auto* blueprint = result.data().object<CompositionDefinition>();
    // Null when the result is an error text or an object of another kind.
    if (!blueprint) return giveUp("its composition \"" + urn_ + "\" cannot be had");
    if (lacksPictures(*blueprint)) return giveUp("a kit of its composition \"" + urn_ + "\" cannot be had");
    const Ref<Composition2D> display = blueprint->getNew<Composition2D>();
    // The lambda holds the display until the localization is there, as display_ is not set before
    // build().
    model().callWith<LocalizationProxy>(
        {this, [this, display] { openingStep(*this, [&] { build(display); }); }});
}

void WindowBaseMediator::build(const Ref<Composition2D>& display) {
    // Must be set before readyName() is sent: WindowReadyCommand does nothing with a window that
    // has no display.
    display_ = display;
    if (textCommand_) {
        control().reg(TextCommands::LANGUAGE_CHANGED, *textCommand_);
        control().reg(WindowsCommands::FILL_TEXTS, *textCommand_);
    }
    addNotificationListener(LayersNotifications::SCREEN_ADDED, {this, &WindowBaseMediator::onScreenAdded});
    send(readyName(), Ref<WindowBaseMediator>(this));
    if (!facade()) return;
    // Runs after the command has bound the settings and before the texts are filled, so ready()
    // can still add to what FILL_TEXTS will reach.
    ready(*display_);
    if (!facade() || !textCommand_) return;
    send(WindowsCommands::FILL_TEXTS);
    // The name FILL_TEXTS is the same for all windows, so a command left on it would run again
    // when the next window opens. The one on LANGUAGE_CHANGED stays.
    if (facade()) control().del(WindowsCommands::FILL_TEXTS, *textCommand_);
}

void WindowBaseMediator::onScreenAdded(const Notification& notification) {
    // The notification comes for other screens too; the name tells whether it is this window's.
    if (notification.value().asText() != name_) return;
    send(WindowsCommands::WINDOW_OPENED, Ref<WindowBaseMediator>(this));
    if (facade()) addedToStage();
}

void WindowBaseMediator::initText(Text2D& text, const Value& value) {
    // The value is either the key itself or an object that holds the key and the font. With an
    // empty key the text gets no localizer and keeps its content.
    const std::string key = value.isText() ? value.asText() : value.text(CONFIG_LOCALIZATION);
    if (!key.empty()) {
        // Kept by the window as well as the text, so that TextUpdateBaseCommand can go through
        // them when the language changes.
        localizers_.push_back(platform::make<LocalizationComponent>(model().get<LocalizationProxy>(), key));
        text.addComponent(localizers_.back());
    }
    if (const std::string font = value.text(CONFIG_BITMAP_FONT); !font.empty()) {
        platform::TextFormat format = text.format();
        format.font = font;
        text.setFormat(format);
    }
}

void WindowBaseMediator::initButton(Composition2D& composition) {
    if (buttonsCommand_) {
        // Window "shop" and button "buy" give the prefix followed by "shopbuy"; onPress puts the
        // same name together, so the two must change alike.
        presses_.push_back(std::string(WindowsCommands::PRESS_BUTTON) + name_ + composition.name());
        control().reg(presses_.back(), *buttonsCommand_);
    }
    // Added without a buttonsCommand_ too: the press is then still sent for others to hear. The
    // button is held weakly, as this listener belongs to one of its own components and would
    // otherwise keep it alive.
    composition.addComponent<ButtonComponent>().addDownListener(
        {this, [this, button = platform::Weak<Composition2D>(&composition)] { onPress(button.lock()); }});
}

void WindowBaseMediator::onPress(const Ref<Composition2D>& button) {
    if (!button) return;
    send(std::string(WindowsCommands::PRESS_BUTTON) + name_ + button->name(),
         platform::make<ButtonPressVO>(Ref<WindowBaseMediator>(this), button->name(), button));
}

/// Only its own: another window may have the same command.
void WindowBaseMediator::silenceButtons() {
    // The list is emptied first, so a second call does nothing. It has entries only if
    // buttonsCommand_ is set, which makes the dereference valid.
    for (const std::string& press : std::exchange(presses_, {})) control().del(press, *buttonsCommand_);
}

// ---- Closing, hiding, showing ----

void WindowBaseMediator::close(const Ref<Progress>& progress) {
    // Already off the facade: nothing is left to close, and the caller's progress ends at once.
    if (!facade()) return endHandle(progress);
    if (progress) closingProgress_.push_back(progress);
    // A second call leaves its progress in the list and shares the closing that is under way.
    if (std::exchange(closing_, true)) return;  // it is on its way
    // Before closing(), so that presses during it no longer run the window's command.
    silenceButtons();
    closing({this, &WindowBaseMediator::finishClosing});
}

void WindowBaseMediator::finishClosing() {
    if (!facade()) return;
    // Keeps the window alive after view().del() and for the listeners of WINDOW_CLOSED.
    const Ref<WindowBaseMediator> held(this);
    ending_ = true;
    // Taken out before the removal, because dispose() ends whatever is still in the list; these
    // are to end after WINDOW_CLOSED.
    const auto waiting = std::exchange(closingProgress_, {});
    leaveLayer();
    view().del(*this);
    send(WindowsCommands::WINDOW_CLOSED, held);
    for (const auto& progress : waiting) endHandle(progress);
}

void WindowBaseMediator::leaveLayer() {
    // The flag falls with the first call, so finishClosing and dispose together send one
    // CLOSE_SCREEN at most.
    if (std::exchange(placed, false)) {
        send(LayersNotifications::CLOSE_SCREEN, platform::make<CloseLayerWithNameVO>(name_, true));
    }
}

void WindowBaseMediator::giveUp(std::string_view reason) {
    log::warning("Окно \"", name_, "\": ", reason);
    // Goes past closing(), since display_ may still be null at this point.
    finishClosing();
    tellOfMissingPart(urn_.empty() ? name_ : urn_);
}

void WindowBaseMediator::startHidingProcess() {
    hidden = true;
    hiding({this, [this] {
                if (!hidden) return;  // it has been shown again meanwhile
                if (display_) display_->setVisible(false);
                send(WindowsCommands::WINDOW_HIDED, Ref<WindowBaseMediator>(this));
            }});
}

void WindowBaseMediator::show() {
    // Also calls off a hiding that is under way: its callback sees the flag and leaves the display
    // visible.
    hidden = false;
    if (display_) display_->setVisible(true);
    if (facade()) send(WindowsCommands::WINDOW_SHOWED, Ref<WindowBaseMediator>(this));
}

void WindowBaseMediator::dispose() {
    Mediator::dispose();
    if (name_.empty()) return;
    if (textCommand_) control().del({}, *textCommand_);
    silenceButtons();
    control().del(readyName(), *initCommand_);
    leaveLayer();
    send(WindowsCommands::WINDOW_REMOVED, name_);
    // display_ is null before the display is disposed, so code that runs during it does not find a
    // half ended view.
    if (const auto display = std::exchange(display_, nullptr)) display->dispose();
    localizers_.clear();
    config_ = {};
    // Holds entries when the window is removed without finishClosing; whoever waits for the
    // closing is released here.
    for (const auto& progress : std::exchange(closingProgress_, {})) endHandle(progress);
}

// ---- The commands of windows ----

void WindowReadyCommand::execute(const Notification& notification) {
    window_ = notification.body<WindowBaseMediator>();
    if (window_ && window_->display()) {
        openingStep(*window_, [this] {
            // Settings that are no object leave the view unbound, but init() still runs.
            if (window_->config().isObject()) bind(contentRoot(*window_->display()), {});
            init(*window_);
        });
    }
    complete();
}

void WindowReadyCommand::open() { send(WindowsCommands::WINDOW_READY, window_); }

void WindowReadyCommand::bind(Composition2D& composition, const std::string& path) {
    const Value& content = window_->config()["content"];
    for (const auto& child : composition.generateExemplarList()) {
        // Keys are paths from the root: a child "close" inside "header" is looked up as
        // "header.close".
        const std::string key = path.empty() ? child->name() : path + "." + child->name();
        const Value& value = content[key];
        if (auto* text = dynamic_cast<Text2D*>(child.get())) {
            // A text without an entry keeps what its blueprint gave it.
            if (value.isSet()) window_->initText(*text, value);
            continue;
        }
        if (auto* inner = dynamic_cast<Composition2D*>(child.get())) {
            if (value.asText() == BUTTON) window_->initButton(*inner);
            // Goes down into buttons too, so texts inside a button can have entries of their own.
            bind(*inner, key);
        }
        // A composition may come by here as well, if it is a clip.
        auto* clip = dynamic_cast<IClip*>(child.get());
        if (!clip || !value.isText()) continue;
        const std::string& wish = value.asText();
        const auto sign = wish.find('=');
        if (wish == STOP) {
            clip->stop();
        } else if (wish.find(FPS) != std::string::npos && sign != std::string::npos &&
                   wish.find('=', sign + 1) == std::string::npos) {
            // Needs exactly one "=": a wish ending in "=24" sets 24 frames a second. Without
            // digits atoi gives 0, which is an error for a Sequence.
            clip->setFps(std::atoi(wish.c_str() + sign + 1));
        }
    }
}

void ButtonsBaseCommand::execute(const Notification& notification) {
    if (const auto* press = notification.body<ButtonPressVO>()) {
        // Window and button are set before pressed(), whose overrides may call closeWindow().
        window_ = press->window;
        buttonView_ = press->buttonView;
        pressed(press->buttonName);
    }
    // With completes_ false the command stays open, and the derived class has to call complete()
    // itself.
    if (completes_) complete();
}

void ButtonsBaseCommand::closeWindow() {
    if (window_) window_->close();
}

void ButtonsBaseCommand::dispose() {
    Command::dispose();
    // Lets go of the window, which a command that is kept would otherwise hold.
    window_.reset();
    buttonView_.reset();
}

void TextUpdateBaseCommand::execute(const Notification&) {
    if (const Ref<WindowBaseMediator> window = mediator()) {
        // A copy, so that an update() which changes the window's list does not disturb the loop.
        const auto localizers = window->getLocalizers();
        for (const auto& localizer : localizers) {
            localizer->updateText();
            // After updateText, so update() works on the new words, for instance to fit their
            // size.
            if (Text2D* text = localizer->textField()) update(*text);
        }
        // The display may be missing before build() or after the end of the window; updated() is
        // then left out.
        if (window->display()) updated();
    } else {
        log::warning(
            StringUtility::format("Необходимо разширить геттер mediator или поправить его в вашей реализации "
                                  "{0}, так как он не возвращает объект WindowsBaseMediator.",
                                  exactClass().name));
    }
    complete();
}

}  // namespace tarvex
