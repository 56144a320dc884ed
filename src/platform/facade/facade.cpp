/*
 * Joins named notifications to the commands and listeners that stand on them, and keeps one proxy
 * or mediator per exact class. A send runs the commands through Control::run, then walks the
 * listeners. A command stays in running_ from its start until Command::end, which also calls back
 * whoever started it. Registering an entry sets off its own hook, then the calls waiting for its
 * class, then the packs that are now complete. Almost every step may call code that changes these
 * same containers, so loops work on copies or start over after a call.
 */
#include "platform/facade/facade.h"

#include <algorithm>

#include "platform/core/clock.h"

namespace platform {

namespace {
constexpr std::int64_t longRunMs = 10000;

std::string place(const Class& its, std::string_view name) {
    return std::string(its.name) + " on \"" + std::string(name) + "\"";
}
}  // namespace

Facade& Facade::instance() {
    static Facade facade;
    return facade;
}

void Facade::send(std::string_view name, Body body, std::string_view type) {
    const Notification notification(name, std::move(body), type);
    if (const auto found = control.commands_.find(notification.name()); found != control.commands_.end()) {
        // Commands may add or remove commands while this runs. One added now is not in the copy
        // and waits for the next send; one removed by an earlier command is caught by the second
        // lookup and skipped.
        const std::vector<const Class*> snapshot = found->second;
        for (const Class* command : snapshot) {
            const auto now = control.commands_.find(notification.name());
            if (now == control.commands_.end()) break;
            if (std::ranges::find(now->second, command) != now->second.end())
                control.run(*command, notification);
        }
    }
    // Looked up only after the commands have started, so a listener that a command has just added
    // hears this notification too.
    if (const auto found = listeners_.find(notification.name()); found != listeners_.end()) {
        const ListenerList<const Notification&> list = found->second;
        list.walk([&](const Callback<const Notification&>& listener) {
            guarded("a listener of \"" + notification.name() + "\"", [&] { listener(notification); });
        });
    }
}

void Facade::addListener(std::string_view name, Callback<const Notification&> listener) {
    listeners_[std::string(name)].add(std::move(listener));
}

void Facade::removeListener(std::string_view name, const Callback<const Notification&>& listener) {
    if (const auto found = listeners_.find(std::string(name)); found != listeners_.end()) {
        found->second.remove(listener);
    }
}

void Facade::addPackReadyCallback(std::vector<const Class*> classes, Callback<> f) {
    packs_.push_back({std::move(classes), std::move(f)});
    // If all classes are there already, `f` is called before this returns; an empty list of
    // classes counts as complete.
    checkPacks();
}

void Facade::checkPacks() {
    const auto isReady = [this](const Pack& pack) {
        return std::ranges::all_of(pack.classes,
                                   [this](const Class* its) { return model.get(*its) || view.get(*its); });
    };
    for (std::size_t i = 0; i < packs_.size();) {
        if (!isReady(packs_[i])) {
            ++i;
            continue;
        }
        // The pack is copied and erased before the call, since `ready` may register more and come
        // back here; it could otherwise fire twice. The indices may be stale afterwards, so the
        // scan begins again at 0.
        const Callback<> ready = packs_[i].ready;
        packs_.erase(packs_.begin() + static_cast<std::ptrdiff_t>(i));
        ready();
        i = 0;
    }
}

void Facade::reset() {
    // The commands go first, so that the notices of leaving mediators start none. Mediators leave
    // before proxies, the newest first. Listeners are dropped last and still hear those notices.
    control.commands_.clear();
    control.endRunning();
    while (!view.all().empty()) view.del(view.all().back()->exactClass());
    while (!model.all().empty()) model.del(model.all().back()->exactClass());
    *this = Facade();
}

Facade* Participant::facade() const { return registered_ ? &Facade::instance() : nullptr; }
// These three do not look at `registered_`; they still work in dispose(), when facade() is null
// already.
Model& Participant::model() const { return Facade::instance().model; }
View& Participant::view() const { return Facade::instance().view; }
Control& Participant::control() const { return Facade::instance().control; }
void Participant::send(std::string_view name, Body body, std::string_view type) const {
    Facade::instance().send(name, std::move(body), type);
}

template <class T>
void Registry<T>::reg(const Ref<T>& entry) {
    if (get(entry->exactClass())) {
        Log::warning(std::string(entry->exactClass().name) + " is registered already.");
        return;
    }
    // The entry is alive, marked and in the list before onRegister(), so that the hook can already
    // find it through get().
    if (!entry->alive()) entry->beginLife();
    entry->registered_ = true;
    entries_.push_back(entry);
    entry->onRegister();
    if constexpr (std::is_same_v<T, Mediator>) Facade::instance().send(View::REGISTERED, Ref<T>(entry));
    for (std::size_t i = 0; i < waiting_.size();) {
        if (waiting_[i].its != &entry->exactClass()) {
            ++i;
            continue;
        }
        // Copied and erased first, because the call may itself add to `waiting_` or register
        // something; hence also the new start at 0.
        const auto call = waiting_[i].call;
        waiting_.erase(waiting_.begin() + static_cast<std::ptrdiff_t>(i));
        call(*entry);
        i = 0;
    }
    Facade::instance().checkPacks();
}

template <class T>
void Registry<T>::del(const Class& its) {
    const auto found =
        std::ranges::find_if(entries_, [&](const Ref<T>& entry) { return &entry->exactClass() == &its; });
    if (found == entries_.end()) return;
    // Keeps the entry alive to the last line, as the list may have held the only other reference.
    // It is out of the list from here on, yet beforeRemoval() still has its facade(); dispose() no
    // longer does.
    const Ref<T> entry = *found;
    entries_.erase(found);
    const std::string name(its.name);
    if constexpr (std::is_same_v<T, Mediator>) {
        guarded(name + " before its removal", [&] { entry->beforeRemoval(); });
    }
    entry->registered_ = false;
    entry->endLife();
    guarded(name + " at its end", [&] { entry->dispose(); });
    if constexpr (std::is_same_v<T, Mediator>) Facade::instance().send(View::DELETED, Ref<T>(entry));
}

// The bodies of reg() and del() are in this source alone, so both kinds have to be instantiated
// here for the others to link.
template class Registry<Proxy>;
template class Registry<Mediator>;

void Mediator::addNotificationListener(std::string_view name, Callback<const Notification&> listener) {
    Facade::instance().addListener(name, std::move(listener));
}

void Mediator::removeNotificationListener(std::string_view name,
                                          const Callback<const Notification&>& listener) {
    Facade::instance().removeListener(name, listener);
}

void Control::reg(std::string_view name, const Class& command) {
    auto& list = commands_[std::string(name)];
    if (std::ranges::find(list, &command) == list.end()) list.push_back(&command);
}

void Control::del(std::string_view name, const Class& command) {
    for (auto& [known, list] : commands_) {
        // An empty name stands for all names. A list that becomes empty stays in the map, which is
        // why has() looks at its size too.
        if (name.empty() || known == name) std::erase(list, &command);
    }
}

bool Control::has(std::string_view name) const {
    const auto found = commands_.find(std::string(name));
    return found != commands_.end() && !found->second.empty();
}

void Control::run(const Class& its, const Notification& notification, Callback<bool> onComplete) {
    // Both checks throw to the caller before the command is entered anywhere, so nothing has to be
    // undone.
    if (!its.create) throw ThrowError(std::string(its.name) + " cannot be made without arguments.");
    const Ref<Command> command = refCast<Command>(its.create());
    if (!command) throw ThrowError(std::string(its.name) + " is no command.");
    command->registered_ = true;
    command->onComplete_ = std::move(onComplete);
    command->startedMs_ = Clock::now();
    // Entered before execute(), since a command may complete within it. `executing_` holds those
    // whose execute() is still on the stack; endRunning() must not end them.
    running_.push_back(command);
    executing_.push_back(command.get());
    const bool ran = guarded(place(its, notification.name()), [&] { command->execute(notification); });
    std::erase(executing_, command.get());
    // Does nothing if the command had completed before the error.
    if (!ran) command->end(false);
}

void Command::end(bool succeeded) {
    if (!facade()) return;
    // Erasing from `running_` may drop the last reference while this method still runs.
    // `registered_` is cleared before dispose(), so a complete() called from there returns at once
    // and the end happens only once.
    const Ref<Command> held(this);
    registered_ = false;
    endLife();
    guarded(std::string(exactClass().name) + " at its end", [&] { dispose(); });
    std::erase(control().running_, held);
    std::exchange(onComplete_, {})(succeeded);
}

void Control::checkRunning() {
    // checkDispose() may end commands and so change `running_`; those ended meanwhile have no
    // facade() and are skipped. A command started at 5000 is passed over at 14999 and asked at
    // 15000, once.
    const std::vector<Ref<Command>> snapshot = running_;
    for (const auto& command : snapshot) {
        if (command->checked_ || !command->facade() || Clock::now() - command->startedMs_ < longRunMs)
            continue;
        command->checked_ = true;
        guarded(command->exactClass().name, [&] { command->checkDispose(); });
    }
}

void Control::endRunning() {
    const std::vector<Ref<Command>> snapshot = running_;
    for (const auto& command : snapshot) {
        if (command->survivesReload() || std::ranges::find(executing_, command.get()) != executing_.end())
            continue;
        // Without this, ending a step would call MacroCommand::next and start the following step
        // in the middle of the reload.
        command->onComplete_ = {};
        command->complete();
    }
}

void MacroCommand::execute(const Notification& notification) {
    // Kept as a copy, for later steps may start long after the sender's notification is gone.
    notification_.push_back(notification);
    initialize();
    next(true);
}

void MacroCommand::next(bool succeeded) {
    // With two steps, next(true) starts the first and then the second as each ends, and the third
    // call finds `done_` at 2 and ends the macro. No steps means success at once; a failed step
    // skips the rest.
    if (!succeeded || done_ == steps_.size()) return end(succeeded);
    const Class& step = *steps_[done_++];
    control().run(step, notification_.front(), {this, &MacroCommand::next});
}

}  // namespace platform
