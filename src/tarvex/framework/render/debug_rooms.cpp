/*
 * Two debugging tools that work on the running stage. TestAtlasMediator lays buttons for the
 * atlases in use over the screen and opens them as windows that can be dragged, zoomed and
 * searched for regions; buttons and windows share one list of handles, through which all touches
 * go. TestDrawCallsMediator freezes the scene, hides everything below the root and brings it back
 * one step per frame, logging the draw count after each step. It puts filters and visibility back
 * during the walk and the playing state at the end, then removes itself.
 */
#include "tarvex/framework/render/debug_rooms.h"

#include <cmath>

#include "platform/scene/filter.h"
#include "platform/scene/mesh.h"
#include "platform/scene/particles.h"
#include "platform/tween/tween.h"
#include "tarvex/framework/render/atlas/dynamic_atlas.h"
#include "tarvex/framework/render/stage_render_mediator.h"
#include "tarvex/framework/render/textures_proxy.h"
#include "tarvex/framework/render/views/view.h"
#include "tarvex/utils/log.h"

namespace tarvex {

using platform::Container;
using platform::DisplayObject;
using platform::Event;
using platform::make;
using platform::Point;
using platform::Quad;
using platform::Ref;
using platform::TextField;
using platform::TouchPhase;

namespace {

// Scales its text to the given box, so long names fit, and takes no touches, so that they go to
// what lies around it.
Ref<TextField> label(const std::string& text, double width, double height, platform::Rgb color) {
    platform::TextFormat format;
    format.font = "Text_30";
    format.size = 18;
    format.color = color;
    format.bold = true;
    const auto field = make<TextField>(text, width, height, format);
    field->setAutoScale(true);
    field->setTouchable(false);
    return field;
}

}  // namespace

// Stands for a button or an open window; `open` tells which. Handles are shared, so a state set
// through the copied list in onTouch() is also seen through handles_.
struct TestAtlasMediator::Handle {
    Ref<DisplayObject> view;
    Ref<DynamicAtlas> atlas;
    std::string label;
    bool open = false;
    bool held = false;
    Point grip;  // where the finger took it, in its own coordinates
};

void TestAtlasMediator::onRegister() {
    auto& stage = *view().get<StageRenderMediator>();
    layer_ = make<Container>();
    const auto plate = make<Quad>(StageRenderMediator::SCREEN_WIDTH, StageRenderMediator::SCREEN_HEIGHT);
    plate->setAlpha(0);
    layer_->addChild(plate);
    stage.root()->addChild(layer_);
    stage.nativeStage()->wheel.add({this, &TestAtlasMediator::onWheel});

    std::map<std::string, std::vector<Ref<DynamicAtlas>>> shown;
    const auto collect = [&shown](const ContentGroup& group) {
        if (!group.active() || !group.getAtlas()) return;
        auto& atlases = shown[group.name()];
        // Groups and unions go into one map by title; a union with the name of a group replaces
        // the atlases of that group.
        atlases.clear();
        for (int i = 0; i < group.atlasesCount(); ++i) atlases.push_back(group.getAtlas(i));
    };
    auto& textures = *model().get<TexturesProxy>();
    for (const auto& group : textures.getGroups()) collect(*group);
    for (const auto& contentUnion : textures.getUnions()) collect(*contentUnion);

    // The columns share 1000 units with a gap of 5: four titles give a width of 245 and columns at
    // 0, 250, 500 and 750. If there are no titles the quotient is not finite, but the loop below
    // then does not use it.
    const double width = 1000.0 / static_cast<double>(shown.size()) - 5;
    double x = 0;
    for (const auto& [title, atlases] : shown) {
        addButtons(title, atlases, x, width);
        x += width + 5;
    }
    info_ = make<Container>();
    info_->addChild(make<Quad>(400, 50, 0xFFFFFFu));
    infoText_ = label({}, 400, 50, 0);
    infoText_->setBorder(true);
    info_->addChild(infoText_);
    info_->setTouchable(false);
    info_->setVisible(false);
    layer_->addChild(info_);
    layer_->addEventListener(Event::touched, {this, &TestAtlasMediator::onTouch});
}

void TestAtlasMediator::dispose() {
    // Does nothing if onRegister() has not made the layer or it is already gone.
    if (layer_) layer_->removeFromParent(true);
    layer_.reset();
    handles_.clear();
    Mediator::dispose();
}

void TestAtlasMediator::addButtons(const std::string& title, const std::vector<Ref<DynamicAtlas>>& atlases,
                                   double x, double width) {
    for (std::size_t i = 0; i < atlases.size(); ++i) {
        if (!atlases[i]->hasTexture(DynamicAtlas::ATLAS_TEXTURE)) continue;
        const auto button = make<Container>();
        const std::string text = title + " " + std::to_string(i);
        button->addChild(make<Quad>(width, 30, 0x202020u));
        button->addChild(label(text, width, 30, 0xFFFFFF));
        // The buttons of a title are stacked upwards: atlas 0 at 615, atlas 1 at 580, atlas 2 at
        // 545. An atlas that was skipped leaves its row free, so row and number in the label
        // agree.
        button->setPosition({x, 615.0 - static_cast<double>(i) * 35});
        layer_->addChild(button);
        handles_.push_back(std::make_shared<Handle>(Handle{button, atlases[i], text, false, false, {}}));
    }
}

// Each call opens a further window, even if one for the same atlas is there already. The image
// lies at the window's origin, which pointAt() relies on when it compares places in the window
// with the areas of regions.
void TestAtlasMediator::openAtlas(const std::string& text, const Ref<DynamicAtlas>& atlas) {
    const auto texture = atlas->getTexture(DynamicAtlas::ATLAS_TEXTURE);
    if (!texture) return;
    constexpr double frame = 4;
    const double width = texture->width(), height = texture->height();
    const auto window = make<Container>();
    const auto border = make<Quad>(width + 2 * frame, height + 2 * frame, 0xFF0000u);
    border->setPosition({-frame, -frame});
    window->addChild(border);
    window->addChild(make<Quad>(width, height, 0x400000u));
    const auto image = make<platform::Image>(texture);
    image->setSmoothing(platform::Smoothing::none);
    window->addChild(image);
    window->setName(text);
    // With the pivot in the middle, zooming by the wheel keeps the centre where it is.
    window->setPivot({width / 2, height / 2});
    window->setPosition({StageRenderMediator::SCREEN_WIDTH / 2, StageRenderMediator::SCREEN_HEIGHT / 2});
    // Index 0 is the transparent plate, so a new window lies above it and older windows but below
    // the buttons and the info box.
    layer_->addChildAt(window, 1);
    handles_.push_back(std::make_shared<Handle>(Handle{window, atlas, text, true, false, {}}));
}

void TestAtlasMediator::onTouch(const Event& event) {
    // Any touch event first takes away the last highlight; a hover further down sets it again if
    // the pointer is still over a region.
    stopPointing();
    const auto handles = handles_;  // double taps change the list
    for (const auto& handle : handles) {
        const platform::Touch* touch = event.touch(*handle->view);
        if (!touch) continue;
        const Point place = touch->location(*handle->view);
        // Has to be asked before the plain `began` below, which would otherwise take a double tap
        // for the start of a drag.
        if (touch->phase == TouchPhase::began && touch->tapCount >= 2) {
            if (handle->open) {
                std::erase(handles_, handle);
                handle->view->removeFromParent(true);
            } else {
                openAtlas(handle->label, handle->atlas);
            }
        } else if (touch->phase == TouchPhase::began) {
            handle->held = true;
            handle->grip = place;
        } else if (touch->phase == TouchPhase::ended) {
            handle->held = false;
        } else if (touch->phase == TouchPhase::moved && handle->held) {
            // The way is measured in the view's own coordinates and the position in the layer's,
            // hence the scale: 10 units at scale 2 move the window by 20. As the view follows the
            // finger, the grip stays valid for the next move.
            const Point way = place - handle->grip;
            handle->view->setPosition(handle->view->position() +
                                      Point{way.x * handle->view->scaleX(), way.y * handle->view->scaleY()});
            // The wheel acts on the window dragged last; before the first drag it does nothing.
            if (handle->open) zoomTarget_ = handle->view;
        } else if (touch->phase == TouchPhase::hover && handle->open) {
            pointAt(*handle, place);
        }
    }
}

// A delta of 10 changes both scales by 0.1, so a window at 1 goes to 1.1.
void TestAtlasMediator::onWheel(double delta) {
    if (!zoomTarget_) return;
    zoomTarget_->setScaleX(zoomTarget_->scaleX() + delta / 100);
    zoomTarget_->setScaleY(zoomTarget_->scaleY() + delta / 100);
}

// Marks the first region that contains the place and names it in the info box. `place` is in the
// window's coordinates.
void TestAtlasMediator::pointAt(const Handle& handle, Point place) {
    const auto& atlas = handle.atlas->textureAtlas();
    if (!atlas) return;
    for (const auto& [name, region] : atlas->regions()) {
        const platform::Rect& area = region->area();
        // The entry for the whole sheet is passed over, as it would match wherever the pointer is.
        if (name == DynamicAtlas::ATLAS_TEXTURE || !area.contains(place)) continue;
        highlight_ = make<Quad>(area.width, area.height, 0x0000FFu);
        highlight_->setAlpha(0.5);
        // If it took touches, the highlight itself would come between the pointer and the window.
        highlight_->setTouchable(false);
        highlight_->setPosition({area.x, area.y});
        // As a child of the window the highlight moves and scales with it. The cast holds because
        // the handle's view was made as a Container.
        static_cast<Container&>(*handle.view).addChild(highlight_);
        // The box lies in the layer, not in the window, so the region's lower right corner is
        // converted; thus the text keeps its size however far the window is zoomed.
        info_->setPosition(handle.view->matrixTo(layer_.get())({area.right(), area.bottom()}) + Point{5, 5});
        infoText_->setText(name);
        info_->setVisible(true);
        return;
    }
}

void TestAtlasMediator::stopPointing() {
    if (highlight_) std::exchange(highlight_, {})->removeFromParent(true);
    info_->setVisible(false);
}

// Mirrors one display object and remembers what observe() takes from it. `list` follows the order
// of the children, so the numbers in path_ lead through it from the root.
struct TestDrawCallsMediator::Observer {
    Ref<DisplayObject> view;
    Ref<platform::Filter> filter;
    bool wasPlayed = false;
    bool wasVisible = true;
    std::vector<std::shared_ptr<Observer>> list;
};

void TestDrawCallsMediator::onRegister() {
    const auto& stage = *view().get<StageRenderMediator>();
    // Touches and tweens are held off so that the scene changes only by the steps of the walk, and
    // two draw counts can be compared.
    stage.root()->setTouchable(false);
    platform::Tween::pauseAll();
    root_ = std::make_shared<Observer>();
    root_->view = stage.root();
    observe(*root_);
    // The walk begins at the first child; the root itself is never hidden.
    path_ = {0};
    stage.root()->addEventListener(Event::enterFrame, {this, &TestDrawCallsMediator::onFrame});
}

// Goes down the whole tree. The playing state, filter and visibility of each child are stored
// before they are changed, since nothing else keeps them.
void TestDrawCallsMediator::observe(Observer& observer) {
    const auto* container = dynamic_cast<const Container*>(observer.view.get());
    if (!container) return;
    for (const Ref<DisplayObject>& child : container->children()) {
        const auto its = std::make_shared<Observer>();
        its->view = child;
        if (auto* clip = dynamic_cast<IClip*>(child.get())) {
            its->wasPlayed = clip->playing();
            clip->stop();
        } else if (auto* particles = dynamic_cast<platform::ParticleSystem*>(child.get())) {
            its->wasPlayed = particles->isEmitting();
            particles->stop();
        }
        its->filter = child->filter();
        its->wasVisible = child->visible();
        observe(*its);
        child->setFilter({});
        child->setVisible(false);
        observer.list.push_back(its);
    }
}

// Takes one step of a walk through the tree, parents before children. What was shown in the last
// call has been drawn by now, so its count is logged first. Earlier objects stay visible, so the
// difference between two log lines is what the later step added.
void TestDrawCallsMediator::onFrame() {
    if (!shown_.empty()) {
        log::logch("DC TEST", view().get<StageRenderMediator>()->drawCount(), " ", shown_);
        shown_.clear();
    }
    if (path_.empty()) {
        finish();
        return;
    }

    Observer* observer = root_.get();
    Observer* parent = nullptr;
    std::string path = "root";
    for (std::size_t& index : path_) {
        if (index >= observer->list.size()) {
            // A root without children: {0} leads nowhere, so the path is emptied and the next
            // frame finishes. The return is needed because the loop runs over the very path that
            // is changed here.
            if (observer->list.empty()) {
                path_.clear();
            } else {
                --index;
            }
            return;
        }
        parent = observer;
        observer = observer->list[index].get();
        path += "/" + (observer->view->name().empty() ? std::to_string(index) : observer->view->name());
    }
    if (filterPending_) {
        // The exchange empties the stored filter, so the choice of the next step below does not
        // come back to it but goes on to the children.
        observer->view->setFilter(std::exchange(observer->filter, {}));
        filterPending_ = false;
        shown_ = path + " +FILTER";
    } else {
        observer->view->setVisible(observer->wasVisible);
        shown_ = path + (observer->wasVisible ? "" : " [HIDDEN]");
    }

    // An object with a filter takes two frames, first without and then with it, so that the
    // filter's own cost shows. The path stays the same in between.
    if (observer->filter) {
        filterPending_ = true;
    } else if (!observer->list.empty()) {
        path_.push_back(0);
    } else {
        // Up to the next object that has a sibling left.
        while (!path_.empty() && path_.back() + 1 >= parent->list.size()) {
            path_.pop_back();
            parent = root_.get();
            // `parent` must be the holder of the last index, so it is looked up again from the
            // root after each step up, going one level less than the path is long.
            for (std::size_t i = 0; i + 1 < path_.size(); ++i) parent = parent->list[path_[i]].get();
        }
        if (!path_.empty()) ++path_.back();
    }
}

void TestDrawCallsMediator::finish() {
    log::logch("DC TEST", "COMPLETE");
    const auto& stage = *view().get<StageRenderMediator>();
    stage.root()->removeEventListener(Event::enterFrame, {this, &TestDrawCallsMediator::onFrame});
    stage.root()->setTouchable(true);
    platform::Tween::resumeAll();
    // Only the playing state is left to restore: the walk has passed every object and given back
    // its filter and visibility.
    restorePlaying(*root_);
    // Comes last, as the mediator is taken out of the view here and its members should not be
    // needed afterwards.
    view().del(*this);
}

// Tests for a clip before a particle system, as observe() does, so that each object is started
// through the interface that stopped it. What stood still before stays still.
void TestDrawCallsMediator::restorePlaying(const Observer& observer) {
    if (observer.wasPlayed) {
        if (auto* clip = dynamic_cast<IClip*>(observer.view.get())) {
            clip->play();
        } else if (auto* particles = dynamic_cast<platform::ParticleSystem*>(observer.view.get())) {
            particles->start();
        }
    }
    for (const auto& child : observer.list) restorePlaying(*child);
}

}  // namespace tarvex
