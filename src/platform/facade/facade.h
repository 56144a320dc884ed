#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "platform/core/callback.h"
#include "platform/core/errors.h"
#include "platform/facade/notification.h"

namespace platform {

class Facade;
class Model;
class View;
class Control;

/// What commands, proxies and mediators have in common: the way to all others.
class Participant : public Object {
public:
    /// Null once the object was taken out of the facade, or the command has ended.
    Facade* facade() const;
    Model& model() const;
    View& view() const;
    Control& control() const;
    void send(std::string_view name, Body body = {}, std::string_view type = {}) const;

private:
    template <class T>
    friend class Registry;
    friend class Control;
    friend class Command;
    bool registered_ = false;
};

/// Holds data that several screens share.
class Proxy : public Participant {
public:
    virtual void onRegister() {}
};

/// Holds a view, or a service that listens.
class Mediator : public Participant {
public:
    virtual void onRegister() {}
    virtual void beforeRemoval() {}

    /// `addNotificationListener("OpenMap", {this, &Map::onOpen})`; the listener goes with its owner.
    void addNotificationListener(std::string_view name, Callback<const Notification&> listener);
    void removeNotificationListener(std::string_view name, const Callback<const Notification&>& listener);
};

/// One action. A fresh instance runs for each notification, and lives until it calls `complete()`.
class Command : public Participant {
public:
    virtual void execute(const Notification& notification) = 0;
    /// Called when the command has been running for long; overrides say in the log what they wait for.
    virtual void checkDispose() {}
    /// A reload of the game ends what runs, but for purchases and requests under way.
    virtual bool survivesReload() const { return false; }

    /// The end. `dispose()` runs once; late callbacks of this command fall silent.
    void complete() { end(true); }

private:
    friend class Control;
    friend class MacroCommand;
    void end(bool succeeded);

    Callback<bool> onComplete_;
    std::int64_t startedMs_ = 0;
    bool checked_ = false;
};

using SimpleCommand = Command;

/// Runs its sub-commands one after the other, each with the notification that started it all. An error in one
/// of them ends it.
class MacroCommand : public Command {
public:
    void execute(const Notification& notification) final;

protected:
    /// Lists the steps with `addSubCommand<T>()`.
    virtual void initialize() = 0;
    template <class T>
    void addSubCommand() {
        steps_.push_back(&classOf<T>());
    }

private:
    void next(bool succeeded);

    std::vector<const Class*> steps_;
    std::size_t done_ = 0;
    std::vector<Notification> notification_;
};

/// The proxies or mediators, one of each class.
template <class T>
class Registry {
public:
    template <class U>
    U* get() const {
        return static_cast<U*>(get(classOf<U>()));
    }
    T* get(const Class& its) const {
        for (const auto& entry : entries_) {
            if (&entry->exactClass() == &its) return entry.get();
        }
        return nullptr;
    }
    template <class U>
    bool has() const {
        return get(classOf<U>()) != nullptr;
    }
    bool has(const T& entry) const { return get(entry.exactClass()) == &entry; }

    /// Registers a new `U`, or answers the one that is there. The new one may have left again by then: a
    /// window that cannot open does.
    template <class U, class... Args>
    Ref<U> reg(Args&&... args) {
        if (U* present = get<U>()) {
            Log::warning(std::string(classOf<U>().name) + " is registered already.");
            return present;
        }
        const Ref<U> made = make<U>(std::forward<Args>(args)...);
        reg(Ref<T>(made));
        return made;
    }
    /// A second one of a class that is registered is dropped.
    void reg(const Ref<T>& entry);

    template <class U>
    void del() {
        del(classOf<U>());
    }
    void del(const Class& its);
    void del(const T& entry) {
        if (has(entry)) del(entry.exactClass());
    }

    /// In order of registration.
    const std::vector<Ref<T>>& all() const { return entries_; }

    /// Calls `f` with the entry: now when it is registered, else as soon as it is. Once.
    template <class U>
    void callWith(const Callback<U&>& f) {
        if (U* present = get<U>()) {
            f(*present);
        } else {
            waiting_.push_back({&classOf<U>(), [f](T& entry) { f(static_cast<U&>(entry)); }});
        }
    }

private:
    struct Waiting {
        const Class* its;
        std::function<void(T&)> call;
    };
    std::vector<Ref<T>> entries_;
    std::vector<Waiting> waiting_;
};

class Model : public Registry<Proxy> {};
class View : public Registry<Mediator> {
public:
    /// Sent with the mediator that has come or gone.
    static constexpr std::string_view REGISTERED = "onMediatorRegistered";
    static constexpr std::string_view DELETED = "onMediatorDeleted";
};

/// The commands by notification name, and those that run.
class Control {
public:
    /// Many classes may stand on one name; the same pair again changes nothing.
    template <class T>
    void reg(std::string_view name) {
        reg(name, classOf<T>());
    }
    void reg(std::string_view name, const Class& command);
    template <class T>
    void del(std::string_view name) {
        del(name, classOf<T>());
    }
    void del(std::string_view name, const Class& command);
    /// Takes the class off every name.
    template <class T>
    void del() {
        del({}, classOf<T>());
    }
    bool has(std::string_view name) const;

    /// Starts a command by itself; `onComplete` is called when it has ended, with false when an error ended
    /// it.
    void run(const Class& command, const Notification& notification, Callback<bool> onComplete = {});

    /// Once a second: commands that have run for ten say what they wait for.
    void checkRunning();
    /// At a reload: ends every running command but those that survive it and those that are executing right
    /// now.
    void endRunning();
    std::size_t running() const { return running_.size(); }

private:
    friend class Command;
    friend class Facade;
    std::unordered_map<std::string, std::vector<const Class*>> commands_;
    std::vector<Ref<Command>> running_;
    std::vector<const Command*> executing_;
};

/// Joins all parts of the game: names to commands and listeners, classes to proxies and mediators.
class Facade {
public:
    static Facade& instance();

    Model model;
    View view;
    Control control;

    /// Runs every command registered on the name, in order of registration, then calls its listeners. An
    /// error in one is logged, and the next goes on. Commands have started when this returns; they may end
    /// later.
    void send(std::string_view name, Body body = {}, std::string_view type = {});

    void addListener(std::string_view name, Callback<const Notification&> listener);
    void removeListener(std::string_view name, const Callback<const Notification&>& listener);

    /// Calls `f` once, as soon as all these classes are registered (proxies and mediators alike).
    void addPackReadyCallback(std::vector<const Class*> classes, Callback<> f);

    /// Tests begin with an empty facade.
    void reset();

private:
    template <class T>
    friend class Registry;
    struct Pack {
        std::vector<const Class*> classes;
        Callback<> ready;
    };
    void checkPacks();

    std::unordered_map<std::string, ListenerList<const Notification&>> listeners_;
    std::vector<Pack> packs_;
};

}  // namespace platform
