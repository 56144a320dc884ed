/*
 * Shows one tutorial step as an overlay: a dark cover with a hole around the thing in question, a
 * pointer, and a card with words and a picture. The command at the entrance leaves the options
 * with the proxy and opens the overlay, or waits until the present one has closed. Once open, a
 * timer looks for the thing and moves hole, card and pointer after it. Taps and the card's button
 * lead to goOn(), which turns to the second page or closes, and finish() then does what the lesson
 * asks for.
 */
#include "game/views/tutorial/tutorial_window.h"

#include <numbers>

#include "game/game_notifications.h"
#include "game/mechanics/names.h"
#include "game/proxies.h"
#include "game/views/stage.h"
#include "game/views/tutorial/lessons.h"
#include "game/views/widgets/clips.h"
#include "platform/app/timers.h"
#include "platform/scene/renderer.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::DisplayObject;
using platform::Notification;
using platform::Point;
using platform::Rect;
using platform::Ref;
using tarvex::Composition2D;
using tarvex::WindowsCommands;
using Card = Lesson::Card;

namespace {

constexpr double cornerRadius = 60, haloMargin = 15;  // as they are drawn
constexpr double lobbyCardHeight = 300;

Point middleOf(const Rect& area) { return {area.x + area.width / 2, area.y + area.height / 2}; }

/// The topmost visible thing of this path below `view`.
DisplayObject* findByPath(DisplayObject& view, std::string_view path, const DisplayObject* except) {
    // An invisible view hides its whole subtree from the search. The overlay passes itself as the
    // exception, or it could find a thing of the same name on its own card.
    if (!view.visible() || &view == except) return nullptr;
    const auto dot = path.find('.');
    // With "map.tucan", a view called "map" passes only "tucan" on to its children, while any
    // other view passes on the whole path. The path is a copy, so siblings still search for the
    // full one.
    if (view.name() == path.substr(0, dot)) {
        if (dot == std::string_view::npos) return &view;
        path.remove_prefix(dot + 1);
    }
    const auto* const container = dynamic_cast<platform::Container*>(&view);
    if (!container) return nullptr;
    const auto& children = container->children();
    // Later children are drawn above earlier ones, so going backwards meets the topmost first.
    for (auto child = children.rbegin(); child != children.rend(); ++child) {
        if (DisplayObject* found = findByPath(**child, path, except)) return found;
    }
    return nullptr;
}

/// In every round it rests before the shot, so that the eye can find the new thing while it is still there.
void playFilm(Composition2D& film) {
    constexpr double fps = 30, restMs = 1300;
    constexpr int aimedFrame = 13;
    const auto rest = [&film] {
        film.stop();
        platform::Timers::after(restMs, {&film, [&film] { film.play(); }});
    };
    // The listener is set before the film starts, so the first round rests too. At 30 frames a
    // second, frame 13 comes after about 0.4 s, and the film then stands still for 1.3 s. The
    // timer belongs to the film and does not outlive it.
    film.addFrameListener(aimedFrame, {&film, rest});
    playAt(film, fps);
}

void showPrepared() {
    const Ref<TutorialOptions> options = proxy<TutorialProxy>().options();
    // Time may pass between preparing and opening, so whether the step is due is asked again here.
    if (options && TutorialProxy::isDue(options->alias)) openWindow<TutorialMediator>(options);
}

class ShowTutorialAfter final : public platform::Command {
    void execute(const Notification&) override {
        // Other windows' closings arrive here too. While the overlay is still registered the
        // command stays and waits for the next one; once it has gone, the command removes itself,
        // so that it opens one overlay and no more.
        if (!view().has<TutorialMediator>()) {
            control().del<ShowTutorialAfter>();
            // The windows' manager has yet to hear of the end, and would take the next overlay for the old
            // one.
            platform::Timers::after(0, {model().get<TutorialProxy>(), [] { showPrepared(); }});
        }
        complete();
    }
};

class TutorialButtonsCommand final : public WindowButtons<TutorialMediator> {
    void pressed(const std::string&) override { window().goOn(); }
};

void writeSentence(const TutorialMediator& window) {
    // The number is worked out at each writing. A lesson without one passes 0.
    const auto number = lessonOf(window.step()).number;
    window.setText("card.body.txt", localized("tutorial_" + window.page(), {number ? number() : 0}));
}

class TutorialTextUpdateCommand final : public WindowTexts<TutorialMediator> {
    void write(TutorialMediator& window) override { writeSentence(window); }
};

}  // namespace

void TryShowTutorialCommand::execute(const Notification& notification) {
    auto* const options = notification.body<TutorialOptions>();
    // An empty body is allowed and means that whatever was prepared earlier should be shown. A
    // body of another type is an error of the caller.
    if (!options && !notification.body().empty()) {
        throw platform::ThrowError(
            "Тело оповещения ShowTutorialCommand должно быть объектом TutorialOptions или NULL.");
    }
    TutorialProxy& tutorial = *model().get<TutorialProxy>();
    if (const Ref<TutorialOptions> prepared = tutorial.options()) {
        if (options)
            tarvex::log::warning(
                "Внимание! Подготовленные ранее настройки для вывода туториала были заменены.");
        // A prepared step that is no longer due is closed here, before new options can take its
        // place.
        if (!TutorialProxy::isDue(prepared->alias)) tutorial.closeStep(prepared->alias);
    }
    // An unknown step is not prepared, but the command goes on, so options that were waiting
    // already can still be shown.
    if (options && !tutorial.getStepData(options->alias)) {
        tarvex::log::warning("The tutorial has no step \"", options->alias, "\".");
    } else if (options) {
        tutorial.prepare(options);
    }
    // The new options stay with the proxy until the open overlay has closed; showPrepared() reads
    // them from there.
    if (view().has<TutorialMediator>()) {
        control().reg<ShowTutorialAfter>(WindowsCommands::WINDOW_CLOSED);
    } else {
        showPrepared();
    }
    complete();
}

// The lesson is looked up through options_, because the parameter has been moved from. Members are
// initialised in the order of their declaration, so options_ has to be declared before lesson_.
TutorialMediator::TutorialMediator(Ref<TutorialOptions> options)
    : GameWindow(NAME, Priority::PRIORITY_HIGH,
                 commands<TutorialButtonsCommand, TutorialTextUpdateCommand>()),
      options_(std::move(options)),
      lesson_(lessonOf(options_->alias)) {
    closingSound = false;
}

std::string TutorialMediator::compositionLinkage(const std::string& baseLinkage) {
    if (lesson_.card == Card::level) return baseLinkage;
    // The ending is cut at the last dot: "a/b.json" becomes "a/b_lobby.json" for a lobby card and
    // "a/b_init.json" for the first one.
    return baseLinkage.substr(0, baseLinkage.rfind('.')) +
           (lesson_.card == Card::first ? "_init.json" : "_lobby.json");
}

void TutorialMediator::fill() {
    send(GameNotifications::TUTORIAL_OPENED, platform::Value::list({step()}));
    // Closing still goes through finish(), so those who heard TUTORIAL_OPENED also hear
    // TUTORIAL_CLOSED.
    if (!part("card.body.picture").hasLabel(step())) {
        tarvex::log::warning("The tutorial has no picture for the step \"", step(), "\".");
        return closeThen({this, &TutorialMediator::finish});
    }
    showPage();
    setPriority(options_->winPriority);

    auto& night = part<DisplayObject>("spot.back");
    night.setMask(&part<DisplayObject>("spot.hole"));
    // Inverted, the mask cuts its shape out: the cover is drawn everywhere except in the hole.
    night.setMaskInverted(true);
    // Until the thing is found, the hole lies off the stage and the cover is whole.
    viewTargetRegion({});
    part<DisplayObject>("glass").addEventListener(platform::Event::touched,
                                                  {this, &TutorialMediator::onTouch});
    part("card.body").addEventListener(platform::Event::touched, {this, &TutorialMediator::onCardTouch});
    // The thing may still be on its way: a window opens, a booster arrives, the map moves.
    constexpr double lookEveryMs = 50;
    platform::Timers::every(lookEveryMs, {this, &TutorialMediator::followTarget});
}

/// A second page without a picture of its own keeps that of the first.
void TutorialMediator::showPage() const {
    Composition2D& picture = part("card.body.picture");
    if (!picture.hasLabel(page())) return;
    picture.gotoLabel(page());
    // The film is optional: it is a composition inside the picture that bears the page's name.
    if (auto* film = picture.getExemplarByName<Composition2D>(page())) playFilm(*film);
}

// ---- Pointing ----

Rect TutorialMediator::findTarget() const {
    const Composition2D& spot = part("spot");
    // A rectangle given with the options goes before the lesson's target. It comes in stage
    // coordinates and is turned into those of "spot", in which hole_ is kept.
    if (options_->targetRectangle) return spot.matrixTo(nullptr).inverse().bounds(*options_->targetRectangle);
    // The first of two pages only tells; the pointing starts with the second.
    if (lesson_.target.empty() || (lesson_.twoPages && !secondPage_)) return {};
    const DisplayObject* const thing = findByPath(*display()->root(), lesson_.target, display());
    return thing ? thing->getBounds(&spot) : Rect{};
}

void TutorialMediator::followTarget() {
    constexpr double air = 10, sway = 14;
    if (isClosing() || !display()->stage()) return;
    const Rect thing = findTarget();
    // If the thing disappears for a while, the hole stays where it was.
    if (thing.empty()) return;
    // The hole must have room for two rounded corners: at least 2 * 60 + 8 = 128. A thing 40 wide
    // gets 128, one 200 wide gets 220.
    const double width = std::max(thing.width + 2 * air, 2 * cornerRadius + 8);
    const double height = std::max(thing.height + 2 * air, 2 * cornerRadius + 8);
    const Point middle = middleOf(thing);
    // Small movements are ignored, so that the hole does not tremble with a swaying thing: the
    // middle has moved by less than 14 and the width differs by less than 28.
    if (distance(middle, middleOf(hole_)) < sway && std::abs(width - hole_.width) < 2 * sway) return;
    viewTargetRegion({middle.x - width / 2, middle.y - height / 2, width, height});
}

void TutorialMediator::viewTargetRegion(const Rect& region) {
    constexpr double outOfSight = -2000, roomForPointer = 110;
    hole_ = region;
    for (const auto& [name, margin] : {std::pair{"spot.hole", 0.0}, {"spot.halo", haloMargin}}) {
        auto& shape = part<DisplayObject>(name);
        // An empty region only moves the shapes away and keeps their size. Otherwise the halo
        // reaches 15 further on each side: a hole 220 wide has a halo of 250.
        shape.setPosition({region.empty() ? outOfSight : region.x - margin, region.y - margin});
        if (region.empty()) continue;
        shape.setWidth(region.width + 2 * margin);
        shape.setHeight(region.height + 2 * margin);
    }
    const bool cardIsBelow = options_->arrowOptions || middleOf(region).y < stageMiddle.y;
    if (lesson_.card == Card::lobby) {
        // The pointer stands between hole and card. A hole from 200 to 328 puts the card's top at
        // 438; one from 900 to 1028 puts it above, at 490.
        const double beside =
            cardIsBelow ? region.bottom() + roomForPointer : region.top() - roomForPointer - lobbyCardHeight;
        const double top = region.empty() ? stageMiddle.y - lobbyCardHeight / 2 : beside;
        // The card stays between 40 and 1156 - 300 - 20 = 836. Without a region it stands in the
        // middle, at 428.
        part("card.body").setY(std::clamp(top, 40.0, stageSize.y - lobbyCardHeight - 20));
    }
    placePointer(cardIsBelow);
}

/// It is drawn pointing down. It comes from the side of the card, and from the middle of the stage.
void TutorialMediator::placePointer(bool cardIsBelow) {
    Composition2D& arrow = part("pointing.arrow");
    arrow.setVisible(!hole_.empty());
    if (const auto& given = options_->arrowOptions) {
        arrow.setPosition(part("pointing").globalToLocal(given->position));
        // The given angle runs from the right, and the arrow is drawn pointing down, so an angle
        // of pi / 2 leaves it unturned.
        return arrow.setRotation(given->angle - std::numbers::pi / 2);
    }
    const Point middle = middleOf(hole_);
    const bool wide = hole_.width > stageMiddle.x;
    // A hole with its middle at x = 500 is approached from the left, one at x = 200 from the
    // right.
    const Point side{middle.x > stageMiddle.x + 40 ? -1.0 : 1.0, cardIsBelow ? 1.0 : -1.0};
    // Both directions have length 1 (0.8 and 0.6 make a unit vector), so the arrow keeps the same
    // distance from a corner as from a straight edge.
    const Point outward = wide ? Point{0, side.y} : Point{side.x * 0.8, side.y * 0.6};
    // This is the centre of the rounded corner, measured from the middle of the hole. Going 60 - 8
    // outward from it puts the arrow 8 inside the edge.
    const Point corner{wide ? 0 : side.x * (hole_.width / 2 - cornerRadius),
                       side.y * (hole_.height / 2 - cornerRadius)};
    arrow.setPosition(middle + corner + outward * (cornerRadius - 8));
    // The arrow points back against the outward direction. From below a wide hole, atan2(0, -1)
    // gives half a turn and it points up; from above it gives 0, as drawn.
    arrow.setRotation(std::atan2(outward.x, -outward.y));
}

// ---- Going on ----

void TutorialMediator::onTouch(const platform::Event& event) {
    const auto touches = event.touches(part<DisplayObject>("glass"));
    // Only a single finger that has just been lifted counts, and the renderer has to accept it as
    // a press.
    if (touches.size() != 1 || touches.front().phase != platform::TouchPhase::ended ||
        !platform::Renderer::current()->press(touches.front())) {
        return;
    }
    // The touch is read in the coordinates of "spot", like hole_. finish() uses the answer later
    // to choose between the lesson's actions.
    thingTapped_ = hole_.contains(touches.front().location(part("spot")));
    if (thingTapped_ || !lesson_.lead) goOn();
}

/// Its button goes on by itself.
void TutorialMediator::onCardTouch(const platform::Event& event) {
    const platform::Touch* const tap = event.touch(part("card.body"), platform::TouchPhase::ended);
    // The button is left out because the same tap would otherwise go on twice, and could skip the
    // second page. Where the lesson has a lead, a tap on the card does nothing.
    if (!tap || event.touch(part("card.body.btnContinue")) || lesson_.lead) return;
    if (platform::Renderer::current()->press(*tap)) goOn();
}

void TutorialMediator::goOn() {
    if (!lesson_.twoPages || secondPage_) return closeThen({this, &TutorialMediator::finish});
    secondPage_ = true;
    showPage();
    writeSentence(*this);
    // From here on findTarget() looks for the thing, and the timer started in fill() finds it as
    // soon as it is there.
    if (!lesson_.target.empty()) send(InGameNotifications::SHOW_NEW_BOOSTERS);
}

void TutorialMediator::leaving() { saveAfter(step()); }

void TutorialMediator::finish() {
    send(GameNotifications::TUTORIAL_CLOSED);
    // A tap on the thing tries open first. If there is none, or it answers false, the lead runs
    // instead. After the card's button the lead runs too, unless the lesson leads by the thing
    // only.
    const bool opens = thingTapped_ && lesson_.open && lesson_.open();
    if (!opens && lesson_.lead && (thingTapped_ || !lesson_.leadsByThingOnly)) lesson_.lead();
    const auto& press = options_->pressSimulation;
    const auto window =
        press ? platform::refCast<WindowBaseMediator>(Ref<Mediator>(view().get(*press->window))) : nullptr;
    // The press goes out last, after the lesson's own action, and is left out when the named
    // window is not there.
    if (window) {
        send(std::string(WindowsCommands::PRESS_BUTTON) + window->name() + press->button,
             platform::make<tarvex::ButtonPressVO>(window, press->button, nullptr));
    }
}

}  // namespace game
