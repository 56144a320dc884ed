/*
 * Turns the open, close, reserve and unlock notifications into calls on the mediator and keeps the
 * stage in line with its queues. A layer's queue says what ought to be seen, its `shown` what is
 * on the stage now. Opening and closing change the queue; refresh() then compares the two layer by
 * layer, moves the views and sends the notifications about it. Screens opened before the renderer
 * has answered wait in their queues until onStage() builds the two sprites and runs the first
 * pass.
 */
#include "tarvex/framework/layers/layers_mediator.h"

#include <algorithm>

#include "tarvex/framework/common/root_stage_mediator.h"
#include "tarvex/framework/render/render_notifications.h"
#include "tarvex/framework/render/stage_render_mediator.h"
#include "tarvex/utils/log.h"
#include "tarvex/utils/string_utility.h"

namespace tarvex {

using platform::Notification;
using platform::Ref;
using platform::ThrowError;

namespace {

// Throws instead of returning null, so the commands below can use the result unchecked.
LayersMediator& layersOf(const platform::Command& command) {
    auto* layers = command.view().get<LayersMediator>();
    if (!layers) throw ThrowError("Менеджер слоеев LayersMediator еще не готов");
    return *layers;
}

// Passes no reserve key to open(), so a layer reserved under a non-empty key refuses what comes by
// this notification. A body of another type is ignored.
class OpenLayerCommand final : public platform::SimpleCommand {
public:
    void execute(const Notification& notification) override {
        const auto* request = notification.body<OpenLayerVO>();
        if (request) layersOf(*this).open(request->view, request->screenName, request->priority);
        complete();
    }
};

// The type of the body chooses how the screen is found: by name, by layer number or by view.
// Another body, or none, throws with the class name or "null" in the message, unlike in the other
// commands, which ignore it.
class CloseLayerCommand final : public platform::SimpleCommand {
public:
    void execute(const Notification& notification) override {
        LayersMediator& layers = layersOf(*this);
        if (const auto* named = notification.body<CloseLayerWithNameVO>()) {
            layers.closeWithName(named->screenName, named->disposing());
        } else if (const auto* numbered = notification.body<CloseLayerOnPriorityVO>()) {
            layers.closeOnLayer(numbered->priority, numbered->disposing());
        } else if (const auto* seen = notification.body<CloseLayerVO>()) {
            layers.closeWithView(seen->view.get(), seen->disposing());
        } else {
            const auto* other = notification.body<platform::Object>();
            throw std::invalid_argument(StringUtility::format(
                "Тело оповещения для команды CloseLayerCommand не может быть {0}! Только CloseLayerVO, "
                "CloseLayerOnPriorityVO или CloseLayerWithNameVO.",
                other ? other->exactClass().name : "null"));
        }
        complete();
    }
};

// Answers with a notification that carries the bool of reserveLayer(); without a ReserveLayerVO
// there is no answer.
class ReserveLayerCommand final : public platform::SimpleCommand {
public:
    void execute(const Notification& notification) override {
        if (const auto* request = notification.body<ReserveLayerVO>()) {
            send(LayersNotifications::LAYER_RESERVE_RESULT,
                 layersOf(*this).reserveLayer(request->layer, request->key));
        }
        complete();
    }
};

class UnlockLayerCommand final : public platform::SimpleCommand {
public:
    void execute(const Notification& notification) override {
        if (const auto* request = notification.body<ReserveLayerVO>()) {
            send(LayersNotifications::LAYER_UNLOCK_RESULT,
                 layersOf(*this).unlockLayer(request->layer, request->key));
        }
        complete();
    }
};

}  // namespace

// The commands are registered first, so screens can be queued while the stage is still awaited.
// The renderer is asked for once its mediator can be had, and onStage() runs when the answer
// carries one.
void LayersMediator::onRegister() {
    control().reg<OpenLayerCommand>(LayersNotifications::OPEN_LAYER);
    control().reg<CloseLayerCommand>(LayersNotifications::CLOSE_SCREEN);
    control().reg<ReserveLayerCommand>(LayersNotifications::LAYER_RESERVE);
    control().reg<UnlockLayerCommand>(LayersNotifications::LAYER_UNLOCK);
    view().callWith<StageRenderMediator>(
        {this, [this](StageRenderMediator&) {
             send(RenderNotifications::REQUEST_RENDERER,
                  Progress::get({this, [this](const Result& result) {
                                     if (auto* stage = result.data().object<StageRenderMediator>())
                                         onStage(*stage);
                                 }}));
         }});
}

void LayersMediator::onStage(StageRenderMediator& stage) {
    overlay_ = platform::make<Sprite2D>();
    ground_ = platform::make<Sprite2D>();
    // The ground goes in first and so is child 0 of the overlay; placeOf() counts on that.
    overlay_->addChild(ground_);
    stage.root()->addChild(overlay_);
    // Sent before the first pass, so a listener that opens a screen here still gets it into that
    // pass.
    send(LayersNotifications::SCREEN_MEDIATOR_READY);
    refresh();
}

// Layers are numbered from 1 but stored from 0: layer 1 is slot 0, layer 20 is slot 19, while 0
// and 21 throw.
LayersMediator::Layer& LayersMediator::layer(int index) {
    if (index < 1 || index > layersCount) {
        throw ThrowError(
            StringUtility::format("Приоритет экрана не может быть \"{0}\", только 1-20.", index));
    }
    return layers_[static_cast<std::size_t>(index - 1)];
}

// A wrong key is logged and the request dropped, without an exception. The id given here tells
// this entry from an earlier one with the same name and view, so closing and reopening counts as a
// change in refresh().
void LayersMediator::open(const Ref<platform::DisplayObject>& view, const std::string& screenName,
                          int layerIndex, std::string_view reserveKey) {
    Layer& target = layer(layerIndex);
    if (target.reserved && *target.reserved != reserveKey) {
        log::error(StringUtility::format(
            "Слой {0} был зарезервирован. Укажите правельный ключ reserveKey. Неверный ключ: {1}", layerIndex,
            reserveKey.empty() ? "null" : reserveKey));
        return;
    }
    // Done before the search for the name, or a dead entry would keep a new screen of that name
    // out.
    dropDisposed(target);
    if (std::ranges::find(target.queue, screenName, &Screen::name) != target.queue.end()) return;
    target.queue.push_back({view, screenName, ++lastId_});
    refresh();
}

/// A screen whose owner gave up while it waited would block the layer: nobody is left to close it.
void LayersMediator::dropDisposed(Layer& target) {
    // The shown screen stays even when its view is disposed: it leaves by being closed, and with
    // that its removal is announced.
    std::erase_if(target.queue, [&](const Screen& screen) {
        return !screen.view->alive() && !(target.shown && target.shown->id == screen.id);
    });
}

// The queue must not be empty. A screen on the stage is not disposed here: refresh() first takes
// it off and announces it, and then reads `disposeShown`.
void LayersMediator::closeFront(Layer& target, bool dispose) {
    const Screen closed = target.queue.front();
    target.queue.pop_front();
    if (target.shown && target.shown->id == closed.id) {
        target.disposeShown = dispose;
    } else if (dispose) {
        closed.view->dispose();  // the stage is not there yet: nobody has seen it
    }
}

// Looks from the bottom layer up and closes one screen at most, where closeWithView() goes on
// through the other layers.
void LayersMediator::closeWithName(std::string_view screenName, bool dispose) {
    const auto found = std::ranges::find_if(layers_, [&](const Layer& each) {
        return !each.queue.empty() && each.queue.front().name == screenName;
    });
    if (found != layers_.end()) closeFront(*found, dispose);
    refresh();
}

void LayersMediator::closeWithView(const platform::DisplayObject* view, bool dispose) {
    for (Layer& each : layers_) {
        if (!each.queue.empty() && each.queue.front().view == view) closeFront(each, dispose);
    }
    refresh();
}

void LayersMediator::closeOnLayer(int layerIndex, bool dispose) {
    Layer& target = layer(layerIndex);
    if (!target.queue.empty()) closeFront(target, dispose);
    refresh();
}

// Fails for a layer that is reserved already, even under the same key. Screens queued before stay.
bool LayersMediator::reserveLayer(int layerIndex, const std::string& key) {
    Layer& target = layer(layerIndex);
    if (target.reserved) return false;
    target.reserved = key;
    return true;
}

// Unlocking a free layer succeeds with an empty key and fails with another; a reserved one needs
// its own key.
bool LayersMediator::unlockLayer(int layerIndex, std::string_view key) {
    Layer& target = layer(layerIndex);
    if (!target.reserved || *target.reserved != key) return !target.reserved && key.empty();
    target.reserved.reset();
    return true;
}

void LayersMediator::refresh() {
    if (!overlay_) return;
    // Whoever hears of a change may ask for the next one: all of them fold into one more pass.
    if (refreshing_.on()) {
        // Reached when a listener opens or closes something during a pass. A nested pass would
        // move views in the middle of the outer one, so it is put off to the loop below.
        refreshMore_ = true;
        return;
    }
    do {
        refreshMore_ = false;
        const auto busy = refreshing_.hold();
        for (Layer& each : layers_) refresh(each);
    } while (refreshMore_);
    const auto isShown = [](const Layer& each) { return each.shown.has_value(); };
    // The end of the range is not included, so this looks at layers 5 to 9: the ground is still
    // while one of them shows a screen.
    ground_->setStill(std::any_of(&layer(GameLayer::MAIN_4) + 1, &layer(GameLayer::TUTOR_COMICS), isShown));
}

// Compares ids, not views. The new screen is added and announced before the removal of the former
// one is, and disposal comes last, so listeners of SCREEN_REMOVED get the view before it is
// disposed here.
void LayersMediator::refresh(Layer& target) {
    dropDisposed(target);
    const std::optional<Screen> front = target.queue.empty() ? std::optional<Screen>() : target.queue.front();
    if (front && target.shown && front->id == target.shown->id) return;
    // The state is brought up to date before anything is sent, so a listener that closes the new
    // screen finds it marked as shown.
    const std::optional<Screen> former = std::exchange(target.shown, front);
    const bool dispose = std::exchange(target.disposeShown, false);
    Sprite2D& home = homeOf(target);
    // The owner may have taken the view away, or disposed it, long before.
    if (former && former->view->parent() == &home) home.removeChild(former->view);
    if (front) {
        home.addChildAt(front->view, placeOf(target));
        send(LayersNotifications::SCREEN_ADDED, front->name);
    }
    if (!former) return;
    send(LayersNotifications::SCREEN_REMOVED, former->view);
    if (dispose) former->view->dispose();
}

// Layers 1 to 4 live in the ground, the others straight in the overlay. The addresses can be
// compared because the layers lie in one array.
Sprite2D& LayersMediator::homeOf(const Layer& target) {
    return &target <= &layer(GameLayer::MAIN_4) ? *ground_ : *overlay_;
}

// Counts the lower layers whose views are really in the same sprite; a view that its owner took
// away holds no place. With layers 6 and 10 shown, layer 12 gets place 3: the ground, then those
// two.
int LayersMediator::placeOf(const Layer& target) {
    const Sprite2D& home = homeOf(target);
    int place = &home == overlay_.get() ? 1 : 0;  // above the ground
    for (const Layer& below : layers_) {
        if (&below == &target) break;
        if (below.shown && below.shown->view->parent() == &home) ++place;
    }
    return place;
}

// Squeezes one axis and shifts the overlay by half of what is left over, turned from screen pixels
// into stage units. A ratio between the two bounds changes nothing, and nothing happens before the
// stage is there.
void LayersMediator::setNormalSize() {
    const auto* screen = view().get<RootStageMediator>();
    if (!overlay_ || !screen) return;
    const double width = screen->stage().fullScreenWidth(), height = screen->stage().fullScreenHeight();
    const double ratio = height / width, tall = StageRenderMediator::SCREEN_RATIO_16x9;
    if (ratio > tall) {
        overlay_->setScaleY(tall / ratio);
        overlay_->setY((height - tall * width) / 2 * StageRenderMediator::SCREEN_HEIGHT / height);
    } else if (ratio <= StageRenderMediator::SCREEN_RATIO_4x3) {
        overlay_->setScaleX(height / tall / width);
        overlay_->setX((width - height / tall) / 2 * StageRenderMediator::SCREEN_WIDTH / width);
    }
}

// Undoes the vertical squeeze and shift; the horizontal ones stay as they are.
void LayersMediator::setLongSize() {
    if (!overlay_) return;
    overlay_->setScaleY(1);
    overlay_->setY(0);
}

}  // namespace tarvex
