/*
 * Sends notifications through the one shared facade and follows what commands and mediators do
 * with them. The small classes write marks into a common trace, so one string comparison checks
 * both which of them ran and in what order. Fresh resets the facade and empties the trace before
 * each case, since both outlive a single test.
 */
#include <doctest/doctest.h>

#include "platform/facade/facade.h"
#include "support/folder.h"

using namespace platform;

namespace {

std::string trace;

class Greeting : public Object {
public:
    explicit Greeting(std::string words) : text(std::move(words)) {}
    std::string text;
};

class Greet : public SimpleCommand {
public:
    // Writes the greeting from the body or the plain value, then takes itself off the
    // notification, so that a later send doesn't run it. dispose() adds the full stop that marks
    // its end.
    void execute(const Notification& notification) override {
        if (const auto* greeting = notification.body<Greeting>()) trace += greeting->text;
        trace += notification.value().asText();
        control().del<Greet>(notification.name());
        complete();
    }
    void dispose() override {
        SimpleCommand::dispose();
        trace += ".";
    }
};

class Fail : public SimpleCommand {
public:
    void execute(const Notification&) override { throw ThrowError("no greeting"); }
};

class Wait : public SimpleCommand {
public:
    // Returns without completing, so the command goes on running until "go" is sent.
    void execute(const Notification&) override {
        trace += "w";
        Facade::instance().addListener("go", {this, [this] { complete(); }});
    }
};

class Walk : public MacroCommand {
    void initialize() override {
        addSubCommand<Wait>();
        addSubCommand<Greet>();
    }
};

class Stumble : public MacroCommand {
    void initialize() override {
        addSubCommand<Fail>();
        addSubCommand<Greet>();
    }
};

class Journey : public MacroCommand {
    void initialize() override {
        addSubCommand<Stumble>();
        addSubCommand<Greet>();
    }
};

class Door : public Mediator {
public:
    void onRegister() override { addNotificationListener("knock", {this, &Door::onKnock}); }
    void onKnock() { trace += "k"; }
};

class Passer : public Mediator {
public:
    // Leaves the view while reg() is still at work on it.
    void onRegister() override { view().del(*this); }
};

struct Fresh {
    Fresh() {
        Facade::instance().reset();
        trace.clear();
    }
    Facade& facade = Facade::instance();
};

}  // namespace

TEST_CASE_FIXTURE(Fresh, "a notification reaches its commands, in order, then its listeners") {
    const test::QuietLog log;
    facade.view.reg<Door>();
    facade.control.reg<Fail>("knock");
    facade.control.reg<Greet>("knock");
    // Greet is registered twice, yet "hello." appears once.
    facade.control.reg<Greet>("knock");
    facade.send("knock", make<Greeting>("hello"));
    // Fail throws first, but the error is logged and neither Greet nor the door's listener is held
    // up.
    CHECK(trace == "hello.k");
    CHECK(log.has("Fail on \"knock\": no greeting"));
    facade.send("knock", "again");
    CHECK(trace == "hello.kk");
    facade.view.del<Door>();
    facade.send("knock");
    CHECK(trace == "hello.kk");
    CHECK(facade.control.running() == 0);
}

TEST_CASE_FIXTURE(Fresh, "a macro command takes its steps one after the other") {
    facade.control.reg<Walk>("walk");
    facade.send("walk", "a");
    // Greet has to wait for the first step, so only "w" is there until "go" arrives. It then gets
    // the value sent with "walk".
    CHECK(trace == "w");
    facade.send("go");
    CHECK(trace == "wa.");
    CHECK(facade.control.running() == 0);
    facade.send("walk", "b");
    // Ends the macro while its first step is still waiting for "go".
    facade.control.endRunning();
    CHECK(facade.control.running() == 0);
}

TEST_CASE_FIXTURE(Fresh, "who waits for a mediator is called once, when it comes") {
    const Ref<Greeting> owner = make<Greeting>("");
    facade.view.callWith<Door>({owner.get(), [](Door&) { trace += "d"; }});
    facade.addPackReadyCallback({&classOf<Door>()}, {owner.get(), [] { trace += "p"; }});
    // Both waiting callbacks fire at this first registration, "d" before "p". The second
    // registration below adds nothing.
    facade.view.reg<Door>();
    facade.view.del<Door>();
    facade.view.reg<Door>();
    CHECK(trace == "dp");
    CHECK(facade.view.get<Door>()->facade() == &facade);
}

TEST_CASE_FIXTURE(Fresh, "an error in a step ends the macro command, and the one around it") {
    const test::QuietLog log;
    facade.control.reg<Journey>("walk");
    facade.send("walk", "a");
    // Fail ends Stumble, and that ends Journey around it, so neither of the two Greet steps writes
    // a word.
    CHECK(trace.empty());
    CHECK(facade.control.running() == 0);
}

TEST_CASE_FIXTURE(Fresh, "a mediator that leaves while it is registered is still there for its caller") {
    // The returned Ref keeps the mediator alive although the view has already let it go.
    const Ref<Passer> passer = facade.view.reg<Passer>();
    CHECK_FALSE(facade.view.has<Passer>());
    CHECK_FALSE(passer->facade());
}
