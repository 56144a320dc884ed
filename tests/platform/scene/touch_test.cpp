/*
 * Checks who hears of a touch, in which order and with which phase, and how quick taps and several
 * fingers are told apart. Scene writes what its listeners hear into one string, and after() sends
 * a single touch and returns just what that caused. Touches are only gathered by touch();
 * listeners run in deliverTouches(), so several can be put into one step. Time passes only where a
 * test moves the clock.
 */
#include <doctest/doctest.h>

#include "platform/core/clock.h"
#include "platform/scene/mesh.h"
#include "platform/scene/renderer.h"

using namespace platform;

namespace {

/// Two buttons side by side in a window; what is heard is written down as "who:phase".
struct Scene : Object {
    Ref<Renderer> renderer = make<Renderer>(nullptr, Rect{0, 0, 100, 100});
    Ref<Container> window = make<Container>();
    Ref<Quad> left = make<Quad>(50, 100), right = make<Quad>(50, 100);
    std::string heard;

    Scene() {
        right->setX(50);
        renderer->root()->addChild(window);
        window->addChild(left);
        window->addChild(right);
        listen(*left, "left");
        listen(*right, "right");
        listen(*window, "window");
        renderer->start();
    }
    // Takes the object by reference, for the listener sits on that same object and asks the event
    // for the touch that concerns it.
    void listen(DisplayObject& object, const std::string& name) {
        object.addEventListener(Event::touched,
                                {this, [this, name, &object](const Event& event) {
                                     // Indexed by the value of the phase, so the words must keep
                                     // the order of TouchPhase.
                                     static const char* phases[] = {"hover", "began", "moved", "stationary",
                                                                    "ended"};
                                     // Null when the event has no touch for this object any more,
                                     // as when the pointer has left it; this is written as "none".
                                     const Touch* touch = event.touch(object);
                                     heard += name + ":" + (touch ? phases[int(touch->phase)] : "none") + " ";
                                 }});
    }
    std::string after(int id, TouchPhase phase, Point at) {
        // Without this the result would also hold what earlier steps caused.
        heard.clear();
        renderer->touch(id, phase, at);
        renderer->deliverTouches();
        return heard;
    }
};

}  // namespace

TEST_CASE("A touch belongs to the object on which it began") {
    const auto s = make<Scene>();
    CHECK(s->after(1, TouchPhase::began, {10, 10}) == "left:began window:began ");
    // At x = 80 the finger is over the right button, yet the left one hears of it, because the
    // touch began there.
    CHECK(s->after(1, TouchPhase::moved, {80, 10}) == "left:moved window:moved ");
    // The window holds both touches. For it the event gives that of the first finger, which has
    // not moved in this step.
    CHECK(s->after(2, TouchPhase::began, {90, 10}) == "right:began window:stationary ");
    CHECK(s->after(2, TouchPhase::ended, {90, 10}) == "right:ended window:stationary ");

    // The picture that was hit may be swapped by a timeline meanwhile: the end still reaches what held it.
    s->window->removeChild(s->left);
    CHECK(s->after(1, TouchPhase::ended, {80, 10}) == "window:ended ");
    // The touch has ended, so a further move without a new beginning reaches no one.
    CHECK(s->after(1, TouchPhase::moved, {80, 10}).empty());
}

TEST_CASE("The pointer hovers, and what it leaves hears of it") {
    const auto s = make<Scene>();
    CHECK(s->after(0, TouchPhase::hover, {10, 10}) == "left:hover window:hover ");
    // The left button is told that the pointer is gone, while the window, which holds both, sees
    // it go on hovering.
    CHECK(s->after(0, TouchPhase::hover, {60, 10}) == "left:none right:hover window:hover ");
    s->heard.clear();
    s->renderer->pointerLeft();
    s->renderer->deliverTouches();
    CHECK(s->heard == "right:none window:none ");
    CHECK(s->after(0, TouchPhase::began, {10, 10}) == "left:began window:began ");
    // Pressed, the pointer stays with the left button even over the right one. Only the next hover
    // moves it across.
    CHECK(s->after(0, TouchPhase::ended, {60, 10}) == "left:ended window:ended ");
    CHECK(s->after(0, TouchPhase::hover, {61, 10}) == "left:none right:hover window:hover ");
}

TEST_CASE("What takes no touches lets them through") {
    const auto s = make<Scene>();
    const auto cover = make<Quad>(100, 100);
    s->renderer->root()->addChild(cover);
    s->listen(*cover, "cover");
    // Even invisible, the cover lies on top and takes the touch.
    cover->setAlpha(0);
    CHECK(s->after(1, TouchPhase::began, {10, 10}) == "cover:began ");
    // Ends the finger's touch, so that the next one begins afresh and is hit against the changed
    // stage.
    s->after(1, TouchPhase::ended, {10, 10});
    cover->setTouchable(false);
    CHECK(s->after(1, TouchPhase::began, {10, 10}) == "left:began window:began ");
    s->after(1, TouchPhase::ended, {10, 10});
    // The window answers for its children, which hear nothing themselves.
    s->window->setTouchGroup(true);
    CHECK(s->after(1, TouchPhase::began, {10, 10}) == "window:began ");
}

TEST_CASE("A listener may dispose everything, and a tap within one step is told whole") {
    const auto s = make<Scene>();
    // Comes after the listener from listen(), so "left:ended" is written down before the window is
    // disposed of. After that the window must hear no more.
    s->left->addEventListener(Event::touched, {s.get(), [&](const Event& event) {
                                                   if (event.touch(*s->left, TouchPhase::ended))
                                                       s->window->dispose();
                                               }});
    s->renderer->touch(3, TouchPhase::began, {10, 10});
    // Both phases wait for the same delivery, and neither may swallow the other.
    s->renderer->touch(3, TouchPhase::ended, {10, 10});
    s->renderer->deliverTouches();
    CHECK(s->heard == "left:began window:began left:ended ");
}

TEST_CASE("Of two quick taps the second presses nothing, and shoots nothing for a little longer") {
    // Either enough time or enough distance makes a tap count anew. To press, the limits lie
    // between 400 and 500 milliseconds and between 40 and 60 points; to shoot, between 600 and 800
    // and between 100 and 130.
    const struct {
        double after;  // milliseconds
        double beside;
        bool presses, shoots;
    } taps[]{{0, 0, false, false},    {400, 40, false, false}, {500, 0, true, false}, {0, 60, true, false},
             {600, 100, true, false}, {800, 0, true, true},    {0, 130, true, true}};
    for (const auto& tap : taps) {
        CAPTURE(tap.after);
        CAPTURE(tap.beside);
        // A new renderer for each row, so no row sees the taps of the one before.
        const auto s = make<Scene>();
        Touch touch;
        CHECK(s->renderer->press(touch));
        Clock::advance(tap.after);
        touch.position = {tap.beside, 0};
        // A second tap is one that must not shoot, hence the negation; in the rows {500, 0} and
        // {0, 60} it may press all the same.
        CHECK(s->renderer->isSecondTap(touch) == !tap.shoots);
        CHECK(s->renderer->press(touch) == tap.presses);
    }
}

TEST_CASE("Of several fingers the first one points") {
    const auto s = make<Scene>();
    const auto pointer = [&] { return s->renderer->pointerOnStage(); };
    s->after(1, TouchPhase::began, {10, 10});
    s->after(1, TouchPhase::moved, {10, 60});
    // This finger has moved, and keeps the pointer in spite of the long wait. The one further down
    // rests for as long without moving, and loses it.
    Clock::advance(5000);
    s->after(2, TouchPhase::began, {60, 10});
    CHECK(pointer() == Point{10, 60});
    s->after(1, TouchPhase::ended, {10, 70});
    s->after(2, TouchPhase::moved, {70, 10});
    // The second finger does not take over by moving once the first is gone: the pointer stays
    // where the first ended, until a new touch begins.
    CHECK(pointer() == Point{10, 70});
    s->after(2, TouchPhase::ended, {70, 10});
    s->after(2, TouchPhase::began, {60, 10});
    CHECK(pointer() == Point{60, 10});
    // A thumb that holds the device gives way.
    Clock::advance(5000);
    s->after(3, TouchPhase::began, {20, 20});
    CHECK(pointer() == Point{20, 20});
    s->after(2, TouchPhase::ended, {60, 10});
    // The finger that gave way no longer matters, so its end leaves the pointer alone.
    CHECK(pointer() == Point{20, 20});
}
