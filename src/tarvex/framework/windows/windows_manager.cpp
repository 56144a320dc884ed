/*
 * Keeps one window in front and decides by priority what becomes of another that asks to open: it
 * waits in a queue, or displaces the front one, which is stacked to come back later. Opening runs
 * from open through displace or enqueue to place, which puts the screen on its layer once the
 * display is built. Closing runs from the notification handlers through takeOut and forget to
 * bringNext. Windows report readiness, hiding and their end by notification, so a displacement can
 * span several calls, with its state kept in displacement_. A pause holds back new turns until
 * resume.
 */
#include "tarvex/framework/windows/windows_manager.h"

#include <algorithm>
#include <array>

#include "tarvex/framework/common/callers.h"
#include "tarvex/framework/layers/layers_mediator.h"
#include "tarvex/framework/windows/window_base_mediator.h"

namespace tarvex {

using platform::Notification;
using platform::Ref;
using platform::ThrowError;

namespace {

class OpenWindowCommand final : public platform::SimpleCommand {
public:
    void execute(const Notification& notification) override {
        const auto& request = bodyOf<OpenWindowVO>(
            notification, "В теле оповещения WindowsCommands.OPEN должен находиться экземпляр OpenWindowVO.");
        const Ref<WindowBaseMediator> window = request.window;
        if (!view().has(*window)) {
            // Both wishes must be on the window before it is registered, because registering
            // already starts its opening.
            window->hideLower = request.hideLower;
            window->openImmediately = request.openImmediately;
            view().reg(Ref<platform::Mediator>(window));
        } else if (auto* manager = view().get<WindowsManager>()) {
            manager->open(window, request.hideLower, request.openImmediately);
        } else {
            throw ThrowError("В Facade не зарегистрирован менеджер окон WindowsManager.");
        }
        complete();
    }
};

// A hiding that ends during the pause is only noted in the displacement; resume completes it.
class PauseWindowsCommand final : public platform::SimpleCommand {
public:
    void execute(const Notification&) override {
        view().get<WindowsManager>()->pause();
        complete();
    }
};

class ResumeWindowsCommand final : public platform::SimpleCommand {
public:
    void execute(const Notification&) override {
        view().get<WindowsManager>()->resume();
        complete();
    }
};

int powerOf(const WindowBaseMediator& window) { return WindowsPriority::power(window.priority()); }

// Compares by identity, so two windows of the same name or class count as different.
template <class List>
bool holds(const List& list, const WindowBaseMediator& window) {
    return std::ranges::any_of(list, [&](const auto& each) { return each == &window; });
}

}  // namespace

int WindowsPriority::power(std::string_view priority) {
    constexpr std::array<std::pair<std::string_view, int>, 6> powers{
        {{PRIORITY_LOWER, LOWER},
         {PRIORITY_LOW, LOW},
         {PRIORITY_NORMAL, NORMAL},
         {PRIORITY_HIGH, HIGH},
         {PRIORITY_HIGHEST, HIGHEST},
         {PRIORITY_SUPER_HIGHEST, SUPER_HIGHEST}}};
    const auto* found = std::ranges::find(powers, priority, &std::pair<std::string_view, int>::first);
    // With -1 an unknown priority ranks below every known one: such a window queues behind the
    // others, and place gives it up when its turn comes.
    return found == powers.end() ? -1 : found->second;
}

OpenWindowVO::OpenWindowVO(Ref<WindowBaseMediator> opened, bool hide, bool atOnce)
    : window(std::move(opened)), hideLower(hide), openImmediately(atOnce) {}
// Defined here, where WindowBaseMediator is complete; the header only declares it.
OpenWindowVO::~OpenWindowVO() = default;

WindowsManager::WindowsManager() = default;
WindowsManager::~WindowsManager() = default;

void WindowsManager::onRegister() {
    control().reg<OpenWindowCommand>(WindowsCommands::OPEN);
    control().reg<PauseWindowsCommand>(WindowsCommands::PAUSE_WINDOWS);
    control().reg<ResumeWindowsCommand>(WindowsCommands::RESUME_WINDOWS);
    addNotificationListener(WindowsCommands::WINDOW_HIDED, {this, &WindowsManager::onHidden});
    addNotificationListener(WindowsCommands::WINDOW_CLOSED, {this, &WindowsManager::onClosed});
    addNotificationListener(WindowsCommands::WINDOW_READY, {this, &WindowsManager::onReady});
    addNotificationListener(WindowsCommands::WINDOW_REMOVED, {this, &WindowsManager::onRemoved});
    using P = WindowsPriority;
    // The layer numbers are the powers themselves, so place can hand the power of a window to the
    // layers as it is.
    for (const int layer : {P::LOWER, P::LOW, P::NORMAL, P::HIGH, P::HIGHEST, P::SUPER_HIGHEST}) {
        send(LayersNotifications::LAYER_RESERVE, platform::make<ReserveLayerVO>(layer, std::string(NAME)));
    }
}

void WindowsManager::dispose() {
    Mediator::dispose();
    control().del<PauseWindowsCommand>();
    control().del<ResumeWindowsCommand>();
    // Also those that still wait for their kits, and have not asked for their turn yet.
    for (const auto all = view().all(); const Ref<platform::Mediator>& each : all) {
        if (platform::refCast<WindowBaseMediator>(each)) view().del(*each);
    }
}

// False while the front window is still building its display, although isWindowExists is already
// true.
bool WindowsManager::isWindowVisible() const { return front_ && front_->display(); }

void WindowsManager::open(const Window& window, bool hideLower, bool immediately) {
    if (!active_) return enqueue(window);
    if (!front_) {
        front_ = window;
        return place(window);
    }
    if (front_->name() == window->name()) return;
    // Only a strictly higher window displaces: high (8) over normal (7) does, normal over normal
    // waits. While one displacement is under way even a higher window waits, as there is room for
    // just one.
    if (displacement_ || powerOf(*window) <= powerOf(*front_)) return enqueue(window);
    displace(window, hideLower, immediately);
}

void WindowsManager::enqueue(const Window& window) {
    if (holds(waiting_, *window)) return;
    // The highest is last. Among equals the one that came first is nearer to the end.
    const auto place = std::ranges::find_if(
        waiting_, [&](const Window& other) { return powerOf(*other) >= powerOf(*window); });
    // With powers 5, 7, 7 waiting, a new 7 goes in at index 1, before both equals, and so opens
    // after them.
    waiting_.insert(place, window);
}

// The old window stays in front_ until finishDisplacement. The displacement is stored before the
// hiding starts, because onHidden may be called from within startHidingProcess and must find it.
void WindowsManager::displace(const Window& next, bool hideLower, bool immediately) {
    const Window front = front_;
    displacement_ = Displacement{next, {}};
    if (hideLower && !immediately) {
        displacement_->hiding = front;
        front->startHidingProcess();
        return;
    }
    if (hideLower) front->startHidingProcess();
    // A window without a motion has hidden, and been displaced, already.
    if (displacement_ && displacement_->next == next) finishDisplacement(front);
}

void WindowsManager::finishDisplacement(const Window& displaced) {
    if (!active_) {
        // hiding stays set, so resume can still pass on the window that has to be stacked.
        displacement_->hidingDone = true;
        return;
    }
    // Null when the displaced window ended while it was hiding: then nothing is left to come back.
    if (displaced) hidden_.push_back(displaced);  // before the reset: it may lie in there
    const Window next = displacement_->next;
    displacement_.reset();
    front_ = next;
    place(next);
}

// A step added while another runs is only queued, and the loop of the outer call runs it
// afterwards. Callers therefore can't count on their step being done when this returns.
void WindowsManager::inTurn(std::function<void()> step) {
    steps_.push_back(std::move(step));
    if (busy_.on()) return;
    while (!steps_.empty()) {
        const auto busy = busy_.hold();
        const auto next = std::move(steps_.front());
        steps_.pop_front();
        platform::guarded("a step of the windows", next);
    }
}

void WindowsManager::place(const Window& window) {
    inTurn([this, window] {
        // Checked when the step runs, not when it was queued: by then the window may have been
        // placed or taken out of the facade.
        auto* layers = view().get<LayersMediator>();
        // Without its display yet it is placed as soon as that is ready.
        if (window->placed || !window->display() || !window->facade() || !layers) return;
        if (powerOf(*window) < 0)
            return window->giveUp("its priority \"" + window->priority() + "\" is unknown");
        window->placed = true;
        layers->open(window->display(), window->name(), powerOf(*window), NAME);
    });
    // Sent even if the window was not placed, or if its step is still queued behind a running one.
    send(WindowsCommands::MANAGER_CHANGED);
}

void WindowsManager::bringNext() {
    // During a pause front_ stays empty, which is how resume knows that a turn is due.
    front_ = nullptr;
    if (!active_) return;
    const bool waits = !waiting_.empty();
    // A tie goes to the displaced window: with normal (7) hidden, a waiting normal stays in the
    // queue, but a waiting high (8) opens first and the hidden one remains stacked.
    if (!hidden_.empty() && (!waits || powerOf(*waiting_.back()) <= powerOf(*hidden_.back()))) {
        bringBackDisplaced();
    } else if (waits) {
        front_ = waiting_.back();
        waiting_.pop_back();
        place(front_);
    }
}

void WindowsManager::bringBackDisplaced() {
    const Window shown = hidden_.back();
    hidden_.pop_back();
    front_ = shown;
    shown->show();
    // Not placed yet if its display became ready while it was hidden, since onReady passes over
    // such a window.
    if (!shown->placed) place(shown);
}

void WindowsManager::resume() {
    if (active_) return;
    active_ = true;
    // A displacement whose hiding still runs is left to onHidden. A window already in front keeps
    // its place, even if a higher one was queued during the pause.
    if (displacement_ && displacement_->hidingDone) {
        finishDisplacement(displacement_->hiding);
    } else if (!front_ && !displacement_) {
        bringNext();
    }
}

void WindowsManager::onReady(const Notification& notification) {
    const auto* window = notification.body<WindowBaseMediator>();
    // A window that still waits is ignored here; bringNext places it when its turn comes.
    if (!window) return;
    // Under a higher window that does not hide it, a displaced window is still to be seen.
    if (front_ == window || (holds(hidden_, *window) && !window->hidden))
        place(const_cast<WindowBaseMediator*>(window));
}

void WindowsManager::onHidden(const Notification& notification) {
    const Window window = notification.body<WindowBaseMediator>();
    if (displacement_ && displacement_->hiding == window) {
        finishDisplacement(window);
    } else if (front_ == window && !displacement_) {
        window->show();  // what displaced it has gone meanwhile
    }
    send(WindowsCommands::MANAGER_CHANGED);
}

// Drops the window from the queue, the stack and the displacement, but leaves a plain front_ to
// the caller.
void WindowsManager::forget(const WindowBaseMediator& window) {
    const auto isIt = [&](const Window& each) { return each == &window; };
    std::erase_if(waiting_, isIt);
    std::erase_if(hidden_, isIt);
    if (displacement_ && displacement_->next == &window) {
        const bool wasHidden = displacement_->hidingDone;
        displacement_.reset();
        // The front window had finished hiding for a successor that is now gone, so it must be
        // shown again. If it is still hiding, onHidden does this later.
        if (wasHidden && front_) front_->show();
    } else if (displacement_ && displacement_->hiding == &window) {
        displacement_->hiding = nullptr;
        front_ = nullptr;
        // The awaited hiding will not be needed any more, so the successor moves up at once, or on
        // resume if paused.
        finishDisplacement({});
    }
}

void WindowsManager::onClosed(const Notification& notification) {
    const auto* window = notification.body<WindowBaseMediator>();
    if (!window) return;
    takeOut(const_cast<WindowBaseMediator*>(window));
}

void WindowsManager::takeOut(const Window& window) {
    inTurn([this, window] {
        forget(*window);
        // Tested after forget, which may already have put the successor in front; then no further
        // window is brought.
        if (front_ == window) bringNext();
    });
    send(WindowsCommands::MANAGER_CHANGED);
}

void WindowsManager::onRemoved(const Notification& notification) {
    const std::string name = notification.value().asText();
    const auto isIt = [&](const Window& each) { return each && each->name() == name; };
    if (std::erase_if(waiting_, isIt) > 0) send(WindowsCommands::MANAGER_CHANGED);
    if (removing_.on()) return;
    // One that was taken out of the facade without being closed is gone all the same.
    std::vector<Window> gone;
    if (isIt(front_)) gone.push_back(front_);
    if (displacement_ && isIt(displacement_->next)) gone.push_back(displacement_->next);
    std::ranges::copy_if(hidden_, std::back_inserter(gone), isIt);
    for (const Window& window : gone) {
        // An ending window reports its own end, and onClosed takes it out then.
        if (!window->isEnding()) takeOut(window);
    }
}

void WindowsManager::removeWindow(const platform::Class& its, std::string_view name) {
    // The exact class counts: windows of a subclass are left alone.
    const auto isIt = [&](const Window& each) { return &each->exactClass() == &its; };
    std::vector<Window> gone;
    if (front_ && isIt(front_)) gone.push_back(front_);
    if (displacement_ && isIt(displacement_->next)) gone.push_back(displacement_->next);
    std::ranges::copy_if(waiting_, std::back_inserter(gone), isIt);
    std::ranges::copy_if(hidden_, std::back_inserter(gone), isIt);
    {
        // Deleting a window can report its removal. The switch keeps onRemoved from calling
        // takeOut, whose bringNext could open a waiting window; the loop below clears the state
        // instead.
        const auto removing = removing_.hold();
        view().del(its);
    }
    for (const Window& window : gone) {
        forget(*window);
        // Cleared without bringNext, so the queue stays as it is.
        if (front_ == window) front_ = nullptr;
    }
    if (auto* layers = view().get<LayersMediator>()) layers->closeWithName(name, true);
    // It still stands on its layer, where the next window of its rank would wait behind it, unseen.
    if (active_ && !front_ && !displacement_ && !hidden_.empty()) bringBackDisplaced();
}

}  // namespace tarvex
