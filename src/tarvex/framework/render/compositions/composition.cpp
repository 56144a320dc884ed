/*
 * Plays a timeline of frames, each of which says which children are shown, where and how. init
 * creates one slot per child of the blueprint, and show brings the display list in line with the
 * current frame; children that code adds get slots behind those. advanceTime drives everything:
 * inner clips first, then the playhead, the new frame, the listeners and at last the clips that
 * follow this timeline. Slots hold children also while they are off the display list. Listeners
 * may change or dispose the composition, so references are held and alive() is asked again after
 * they ran.
 */
#include "tarvex/framework/render/compositions/composition.h"

#include <algorithm>

#include "platform/core/errors.h"
#include "platform/scene/calm.h"
#include "platform/scene/filter.h"
#include "platform/scene/mesh.h"

namespace tarvex {

using platform::DisplayObject;
using platform::Ref;
using platform::ThrowError;

namespace {

// Methods that return a reference need a string that outlives the call when there is no blueprint
// or label.
const std::string nothing;

// A mesh batch takes the colour directly; other views get a colour matrix filter. An existing
// matrix is changed only if it differs, so an unchanged tint costs nothing.
void tint(DisplayObject& view, const ViewConfig& state) {
    if (auto* picture = dynamic_cast<platform::MeshBatch*>(&view)) return picture->setColor(state.tint());
    auto* filter = dynamic_cast<platform::ColorMatrixFilter*>(view.filter().get());
    if (!filter && view.filter()) return;  // one that code has given it
    if (state.tintAmount == 0) return view.setFilter(nullptr);
    const auto matrix = platform::ColorMatrix::tint(state.tintColor, state.tintAmount);
    if (!filter) {
        view.setFilter(platform::make<platform::ColorMatrixFilter>(matrix));
    } else if (!(filter->matrix() == matrix)) {
        filter->setMatrix(matrix);
    }
}

}  // namespace

void Composition2D::init(const Ref<CompositionDefinition>& blueprint) {
    blueprint_ = blueprint;
    playhead_ = Playhead(static_cast<int>(blueprint->frames().size()));
    // Slots stand in the order of the exemplars, and frame states and masks refer to them by that
    // index. A child without a definition therefore still gets an empty slot.
    slots_.reserve(blueprint->exemplars().size());
    for (const ChildConfig& child : blueprint->exemplars()) {
        Slot& slot = slots_.emplace_back();
        slot.key = child.instanceName;
        slot.maskedBy = child.maskedBy;
        slot.isMask = child.maskFor >= 0;
        slot.layerIndex = child.layerIndex;
        setView(slot, child.definition ? child.definition->getNew() : nullptr);
        if (!slot.view) continue;
        slot.view->setName(child.instanceName);
        if (auto* inner = dynamic_cast<Composition2D*>(slot.view.get()))
            inner->description_ = child.accDescription;
    }
    for (std::size_t i = 0; i < slots_.size(); ++i) {
        Slot& slot = slots_[i];
        if (slot.maskedBy < 0) continue;
        const ChildConfig& mask = blueprint->exemplars()[static_cast<std::size_t>(slot.maskedBy)];
        // The mask's own view serves the one child that its maskFor names. If exemplar 2 has
        // maskFor 3 but child 4 is masked by it too, child 4 gets a separate instance.
        if (mask.maskFor != static_cast<int>(i) && mask.definition) slot.ownMask = mask.definition->getNew();
    }
    show();
}

const std::string& Composition2D::urn() const { return blueprint_ ? blueprint_->urn : nothing; }

// ---- Children ----

void Composition2D::setView(Slot& slot, const Ref<DisplayObject>& view) {
    slot.view = view;
    // clip points into the view and owns nothing, so both are always set together. Once an inner
    // rate was set, clips that come later take it over as well.
    slot.clip = dynamic_cast<IClip*>(view.get());
    if (slot.clip && innerFps_) slot.clip->setFps(fps());
}

int Composition2D::slotOf(const DisplayObject* view) const {
    const auto found =
        std::find_if(slots_.begin(), slots_.end(), [&](const Slot& slot) { return slot.view == view; });
    // Null is ruled out here because emptied slots have a null view and would match it.
    return view && found != slots_.end() ? static_cast<int>(found - slots_.begin()) : -1;
}

int Composition2D::slotOf(std::string_view key) const {
    const auto found = std::find_if(slots_.begin(), slots_.end(),
                                    [&](const Slot& slot) { return slot.view && slot.key == key; });
    return found != slots_.end() ? static_cast<int>(found - slots_.begin()) : -1;
}

// Follows a path of names parted by dots. For "door.knob" it finds "door" here, then looks for
// "knob" inside it. Each step before the last must be a composition, otherwise the answer is null.
DisplayObject* Composition2D::getExemplarByName(std::string_view name) const {
    const Composition2D* inside = this;
    for (;;) {
        const std::size_t dot = name.find('.');
        const int slot = inside->slotOf(name.substr(0, dot));
        if (slot < 0) return nullptr;
        DisplayObject* const found = inside->slots_[static_cast<std::size_t>(slot)].view.get();
        if (dot == name.npos) return found;
        inside = dynamic_cast<const Composition2D*>(found);
        if (!inside) return nullptr;
        name.remove_prefix(dot + 1);
    }
}

// Gives callers a view even where the name is missing. It is kept by name and class, so the
// warning comes once and the reference stays good until dispose. It is not put on the display
// list.
DisplayObject& Composition2D::standIn(std::string_view name, const platform::Class& its) {
    for (const auto& [missing, view] : standIns_) {
        if (missing == name && view->exactClass() == its) return *view;
    }
    platform::Log::warning("The composition \"" + urn() + "\" has no " + std::string(its.name) + " \"" +
                           std::string(name) + "\".");
    return *standIns_.emplace_back(name, platform::refCast<DisplayObject>(its.create())).second;
}

std::vector<Ref<DisplayObject>> Composition2D::generateExemplarList() const {
    std::vector<Ref<DisplayObject>> views;
    for (const Slot& slot : slots_) {
        if (slot.view) views.push_back(slot.view);
    }
    return views;
}

int Composition2D::exemplarsCount() const {
    return static_cast<int>(
        std::count_if(slots_.begin(), slots_.end(), [](const Slot& slot) { return slot.view; }));
}

const ViewConfig* Composition2D::getOption(std::string_view key, int frame) const {
    const int slot = slotOf(key);
    if (slot < 0 || !blueprint_) return nullptr;
    const auto& frames = blueprint_->frames();
    if (frame >= 0) {
        // A frame from 0 up is looked up exactly. A negative one asks for any state of the child,
        // searched from the last frame backwards.
        return frame < totalFrames() ? frames[static_cast<std::size_t>(inFile(frame))].getConfig(slot)
                                     : nullptr;
    }
    for (int i = totalFrames() - 1; i >= 0; --i) {
        if (const ViewConfig* found = frames[static_cast<std::size_t>(inFile(i))].getConfig(slot))
            return found;
    }
    return nullptr;
}

Ref<DisplayObject> Composition2D::addChildAt(const Ref<DisplayObject>& child, int index) {
    // A child that is here already only changes its position; any other is registered for the
    // current frame, with the index brought into range.
    if (child && child->parent() == this) return Container::addChildAt(child, index);
    return addChildToFrame(child, currentFrame(), std::clamp(index, 0, numChildren()));
}

// Takes a frame as the blueprint counts it, whereas most callers hold a frame of the playhead and
// convert it with inFile.
bool Composition2D::showsOn(int slot, int fileFrame) const {
    if (std::ranges::count(slots_[static_cast<std::size_t>(slot)].addedTo, fileFrame) > 0) return true;
    return blueprint_ && fileFrame >= 0 && fileFrame < totalFrames() &&
           blueprint_->frames()[static_cast<std::size_t>(fileFrame)].getConfig(slot);
}

std::string Composition2D::keyToAdd(const DisplayObject& child, int frame) {
    std::string key = child.name();
    for (std::size_t i = 0; i < slots_.size(); ++i) {
        // Two slots may share a name as long as they are not shown on the same frame.
        if (slots_[i].view && slots_[i].key == key && showsOn(static_cast<int>(i), inFile(frame)))
            throw ThrowError("Экземпляр с названием " + key + " уже существует.");
    }
    while (key.empty()) {
        const std::string next = "added" + std::to_string(addedCounter_++);
        // The counter runs on until it meets a name that no slot with a view uses.
        if (slotOf(next) < 0) key = next;
    }
    const int present = slotOf(&child);
    if (present >= 0 && slots_[static_cast<std::size_t>(present)].key != key) {
        throw ThrowError("Графический объект который пытались зарегистрировать под названием \"" + key +
                         "\" уже был добавлен как \"" + slots_[static_cast<std::size_t>(present)].key + "\"");
    }
    return key;
}

Ref<DisplayObject> Composition2D::addChildToFrame(const Ref<DisplayObject>& child, int frame,
                                                  int layerIndex) {
    if (!child) return child;
    const bool isShown = frame == currentFrame();
    if (layerIndex < 0) layerIndex = numChildren();
    std::string key = keyToAdd(*child, frame);
    if (const int present = slotOf(child.get()); present >= 0) {
        // The child has its slot, so only one more frame is noted; the frame is stored in the
        // blueprint's count and so survives a reversal.
        slots_[static_cast<std::size_t>(present)].addedTo.push_back(inFile(frame));
        return isShown ? Container::addChildAt(child, layerIndex) : child;
    }
    // It lies right above its neighbour below, also when the frame is shown again.
    const int below = layerIndex > 0 && isShown ? slotOf(getChildAt(layerIndex - 1)) : -1;
    const int bottom = numChildren() > 0 ? slotOf(getChildAt(0)) : -1;
    Slot slot;
    slot.key = std::move(key);
    slot.addedTo = {inFile(frame)};
    // A higher layerIndex lies deeper. Above a neighbour with 3 the child takes 3 as well, since
    // show inserts after equals; put beneath a bottom child with 5 it takes 6. For a frame that is
    // not on screen it takes 0.
    slot.layerIndex = below >= 0               ? slots_[static_cast<std::size_t>(below)].layerIndex
                      : bottom >= 0 && isShown ? slots_[static_cast<std::size_t>(bottom)].layerIndex + 1
                                               : 0;
    setView(slot, child);
    if (isShown) Container::addChildAt(child, layerIndex);  // leaves its former parent first
    slots_.push_back(std::move(slot));
    return child;
}

// Slots of the blueprint are only emptied, because frame states and maskedBy refer to them by
// index. Slots behind them belong to children added by code and can be erased.
void Composition2D::forget(int index) {
    Slot& slot = slots_[static_cast<std::size_t>(index)];
    if (slot.maskedBy >= 0 && slot.view) slot.view->setMask(nullptr);
    if (index >= (blueprint_ ? static_cast<int>(blueprint_->exemplars().size()) : 0)) {
        slots_.erase(slots_.begin() + index);
    } else {
        slot.view.reset();  // the places of the blueprint's children stay
        slot.clip = nullptr;
        slot.addedTo.clear();
    }
}

Ref<DisplayObject> Composition2D::removeChild(const Ref<DisplayObject>& child, bool dispose) {
    // Holds the child, since the argument may be the very reference in the slot that forget
    // resets.
    const Ref<DisplayObject> removed = child;
    if (removed && removed->parent() == this) return Container::removeChild(removed, dispose);
    // A child of another frame is not on the display list, so giving up its slot is enough.
    if (const int slot = slotOf(removed.get()); slot >= 0) forget(slot);
    return removed;
}

Ref<DisplayObject> Composition2D::removeChildAt(int index, bool dispose) {
    if (index < 0 || index >= numChildren()) throw ThrowError("Индекс выходит за пределы.");
    // The slot has to go as well, or show would bring the child back on its next frame.
    if (const int slot = slotOf(getChildAt(index)); slot >= 0) forget(slot);
    return Container::removeChildAt(index, dispose);
}

// Puts another view into the child's slot. Key, layer, mask and frames stay with the slot, so the
// substitute is still found under the former key.
Ref<DisplayObject> Composition2D::replace(DisplayObject* child, const Ref<DisplayObject>& substitute) {
    const int index = slotOf(child);
    if (index < 0 || !substitute) throw ThrowError("Only a child of the composition can be replaced.");
    if (substitute == child) return substitute;
    // The slot is about to drop its reference, but the former view is needed until the end.
    const Ref<DisplayObject> former = child;
    if (substitute->parent()) substitute->removeFromParent();
    if (substitute->name().empty()) substitute->setName(former->name());
    former->setMask(nullptr);

    Slot& slot = slots_[static_cast<std::size_t>(index)];
    setView(slot, substitute);
    // show places only children with a state in the frame, so one added by code would lose its
    // position without this.
    substitute->setTransformationMatrix(former->transformationMatrix());
    if (const int shownAt = getChildIndex(former); shownAt >= 0) {
        Container::removeChildAt(shownAt);
        Container::addChildAt(substitute, shownAt);
    }
    // Applies the frame's state to the substitute and gives it the mask that was taken from the
    // former view.
    show();
    return substitute;
}

// ---- Showing a frame ----

void Composition2D::show() {
    if (!blueprint_ || totalFrames() == 0) return;
    const int fileFrame = inFile(currentFrame());
    const CompositionFrame& frame = blueprint_->frames()[static_cast<std::size_t>(fileFrame)];

    static std::vector<const Slot*> scratch;  // frames change all the time
    // The buffer is shared by all compositions to spare an allocation per frame. It is taken out
    // while in use, so a show nested in this one starts with an empty vector of its own.
    std::vector<const Slot*> shown = std::exchange(scratch, {});
    shown.clear();
    for (const ViewConfig& state : frame.configs) {
        const Slot& slot = slots_[static_cast<std::size_t>(state.exemplar)];
        if (!slot.view) continue;
        place(slot, state);
        // Masks are placed but stay off the display list; they reach the screen through the child
        // they mask.
        if (!slot.isMask) shown.push_back(&slot);
    }
    const auto isDeeper = [](const Slot* a, const Slot* b) { return a->layerIndex > b->layerIndex; };
    for (const Slot& slot : slots_) {
        if (slot.maskedBy >= 0 && slot.view) wireMask(slot, frame);
        if (std::ranges::count(slot.addedTo, fileFrame) > 0) {
            // The list has to run from deep to high. With layers 5, 3, 1 an added child of layer 3
            // gives 5, 3, 3, 1, the new one right above its equal.
            shown.insert(std::upper_bound(shown.begin(), shown.end(), &slot, isDeeper), &slot);
        }
    }
    arrange(shown);
    scratch = std::move(shown);
}

void Composition2D::place(const Slot& slot, const ViewConfig& state) {
    DisplayObject& view = *slot.view;
    view.setTransformationMatrix(state.matrix());
    view.setAlpha(static_cast<double>(state.alpha));
    // Without a tint in the state, the view keeps its colour and filter.
    if (state.tinted()) tint(view, state);
}

void Composition2D::wireMask(const Slot& slot, const CompositionFrame& frame) {
    const Slot& its = slots_[static_cast<std::size_t>(slot.maskedBy)];
    const Ref<DisplayObject>& mask = slot.ownMask ? slot.ownMask : its.view;
    const ViewConfig* state = frame.getConfig(slot.maskedBy);
    // An own mask gets its position only here, because place knows just the slot's view. If the
    // mask is absent from the frame, the child is shown without one.
    if (mask && state) mask->setTransformationMatrix(state->matrix());
    slot.view->setMask(state ? mask : nullptr);
}

// Changes as little as possible: children at the bottom that are right already are not touched,
// and an unchanged list returns without any event.
void Composition2D::arrange(const std::vector<const Slot*>& shown) {
    std::size_t same = 0;
    while (same < shown.size() && getChildAt(static_cast<int>(same)) == shown[same]->view.get()) ++same;
    if (same == shown.size() && numChildren() == static_cast<int>(same)) return;

    // Coming and going tells listeners, who may change the composition: from here on its children are held.
    std::vector<Ref<DisplayObject>> wanted;
    for (const Slot* slot : shown) wanted.push_back(slot->view);
    // From the top down, so that a removal does not shift the indices still to come. The
    // container's own method is called, since the one of this class would also forget the slot and
    // the child could not return.
    for (int i = numChildren() - 1; i >= static_cast<int>(same); --i) {
        const DisplayObject* view = getChildAt(i);
        if (view && std::find(wanted.begin(), wanted.end(), view) == wanted.end())
            Container::removeChildAt(i);
    }
    // Positions are filled from the bottom up, so everything beneath index i is in order when its
    // turn comes.
    for (std::size_t i = same; i < wanted.size(); ++i) {
        if (hasChild(wanted[i].get())) Container::addChildAt(wanted[i], static_cast<int>(i));
    }
}

// ---- The timeline ----

void Composition2D::goTo(int frame) {
    if (playhead_.goTo(frame)) show();
}

int Composition2D::labelAt(int frame) const {
    return blueprint_ && totalFrames() > 0
               ? blueprint_->frames()[static_cast<std::size_t>(inFile(frame))].label
               : -1;
}

const std::string& Composition2D::currentLabel() const {
    const int label = labelAt(currentFrame());
    return label < 0 ? nothing : blueprint_->labels()[static_cast<std::size_t>(label)].name;
}

// Callers check blueprint_ first, as it is used here without a test.
int Composition2D::requireLabel(std::string_view label) const {
    const int found = blueprint_->findLabel(label);
    if (found < 0) {
        throw ThrowError("В композиции \"" + urn() + "\" не существует флажка с названием \"" +
                         std::string(label) + "\"");
    }
    return found;
}

void Composition2D::play() {
    playing_ = true;
    // Without a target label the whole timeline plays.
    targetLabel_ = -1;
    if (playhead_.atEnd()) tellComplete();
}

void Composition2D::playToEnd(platform::Callback<> then) {
    loop_ = false;
    // Stored before play, which may report completion at once if the playhead is at the end
    // already.
    atEnd_ = std::move(then);
    // advanceTime does nothing without frames, so the callback would otherwise wait forever.
    if (totalFrames() == 0) return tellComplete();
    play();
}

void Composition2D::playLabel(std::string_view label) {
    if (!blueprint_) return;
    const int target = requireLabel(label);
    // Repeated calls with the same label do not start it over; play clears the target.
    if (target == targetLabel_) return;
    playing_ = true;
    targetLabel_ = target;
    goTo(blueprint_->labels()[static_cast<std::size_t>(target)].frameAs(reversed_));
}

void Composition2D::gotoLabel(std::string_view label) {
    if (blueprint_)
        goTo(blueprint_->labels()[static_cast<std::size_t>(requireLabel(label))].frameAs(reversed_));
}

void Composition2D::setPlaying(bool playing) {
    playing_ = playing;
    // A clip that is told to play runs by its own time and no longer follows the frames of its
    // parent.
    if (playing) syncFrames_ = false;
}

void Composition2D::reverseFrames() {
    playhead_.reverse();
    // Label starts are asked for with reversed_, so it has to turn together with the playhead.
    reversed_ = !reversed_;
}

void Composition2D::setInnerFPS(double value) {
    // Written this way round, the test also turns away NaN.
    if (!(value > 0)) return;
    setFps(value);
    innerFps_ = true;
    for (const Slot& slot : slots_) {
        if (slot.clip) slot.clip->setFps(value);
        // Inner compositions get the mark too, so that views they are given later run at their
        // rate.
        if (auto* inner = dynamic_cast<Composition2D*>(slot.clip)) inner->innerFps_ = true;
    }
}

void Composition2D::syncInnerClips(bool sync) {
    for (const Slot& slot : slots_) {
        if (!slot.clip) continue;
        slot.clip->setSyncFrames(sync);
        // Stopping does not undo the line above, since setPlaying ends the following only when it
        // is given true.
        if (sync) slot.clip->setPlaying(false);
    }
}

// The callback is taken out first: it runs once, survives a listener that disposes the
// composition, and either of them may set a new one.
void Composition2D::tellComplete() {
    const platform::Callback<> then = std::exchange(atEnd_, {});
    dispatch(platform::Event::complete);
    then();
}

void Composition2D::advanceTime(double seconds) {
    const Ref<Composition2D> self = this;  // a listener may let go of it
    // Comes before the test of playing_, so inner clips run on while this composition is stopped.
    advanceInnerClips(seconds);
    if (!playing_ || totalFrames() == 0 || seconds <= 0) return;
    const auto isAwaited = [this] {
        return atEnd_.isSet() || frameListeners_.hasListeners() || labelListeners_.hasListeners() ||
               hasEventListener(platform::Event::complete);
    };
    // A still loop has nothing new to show, so the step is spared unless someone waits for events.
    if (loop_ && isStill() && !isAwaited()) return;
    // Listeners get label names by reference, and these belong to the definition.
    const Ref<CompositionDefinition> labels = blueprint_;  // a listener may dispose it
    playStep(seconds);
    if (alive()) dictateFrames();
}

void Composition2D::playStep(double seconds) {
    while (seconds > 0 && playing_ && alive()) {
        const int former = currentFrame();
        const bool awaited = atEnd_.isSet() || hasEventListener(platform::Event::complete);
        Playhead::Step step = playhead_.advance(seconds, loop_, awaited);
        // The step has left the target label. A loop goes back to its start and announces nothing;
        // otherwise the playhead stops on the label's last frame.
        if (targetLabel_ >= 0 && labelAt(currentFrame()) != targetLabel_) {
            const CompositionLabel& label = blueprint_->labels()[static_cast<std::size_t>(targetLabel_)];
            if (loop_) {
                playhead_.goTo(label.frameAs(reversed_));
                step.passed = 0;
            } else {
                // The start in the opposite direction, mirrored, is the end in this one. With 10
                // frames and a label on 3 to 5, that start is 4 and 10 - 4 - 1 = 5.
                playhead_.goTo(totalFrames() - label.frameAs(!reversed_) - 1);
                // Only frames up to the stop are announced: from 4 a step of 3 would reach 7, but
                // ends on 5, so 1 has passed.
                step.passed = std::clamp(currentFrame() - former, 0, step.passed);
                playing_ = false;
                step.complete = true;
            }
        }
        if (currentFrame() != former) {
            const platform::Calm calm(fps() <= platform::Calm::fps);
            show();
        }
        // After show, so that listeners find the views of the new frame.
        announce(former, step.passed);
        if (step.complete && alive()) tellComplete();
        seconds = loop_ ? step.overflow : 0;
        if (seconds > 0 && alive()) advanceInnerClips(seconds);
    }
}

void Composition2D::announce(int former, int passed) {
    if (passed == 0 || (!frameListeners_.hasListeners() && !labelListeners_.hasListeners())) return;
    for (int i = 1; i <= passed && alive(); ++i) {
        // Skipped frames are told one by one and wrap at the end: with 10 frames, 3 steps from 8
        // give 9, 0 and 1. After dispose there are no frames to divide by, hence the test of
        // alive() in the loop.
        const int frame = (former + i) % totalFrames();
        frameListeners_.dispatch(frame, frame, *this);
        const int label = labelAt(frame);
        if (label < 0) continue;
        const CompositionLabel& its = blueprint_->labels()[static_cast<std::size_t>(label)];
        // A label is told on its first frame in the playing direction, not on each frame it
        // covers.
        if (its.frameAs(reversed_) == frame) labelListeners_.dispatch(its.name, its.name, *this);
    }
}

void Composition2D::connectInnerClip(IClip& clip) {
    if (std::find(innerClips_.begin(), innerClips_.end(), &clip) == innerClips_.end())
        innerClips_.push_back(&clip);
}

void Composition2D::disconnectInnerClip(IClip& clip) {
    const auto found = std::find(innerClips_.begin(), innerClips_.end(), &clip);
    if (found == innerClips_.end()) return;
    // During a walk the entry is only set to null, so the indices of the walk stay right; the
    // outermost walk removes it afterwards.
    if (walks_ > 0) {
        *found = nullptr;
    } else {
        innerClips_.erase(found);
    }
}

void Composition2D::advanceInnerClips(double seconds) {
    if (innerClips_.empty()) return;
    ++walks_;
    // The count is fixed at the start, so clips connected on the way wait for the next walk.
    // Indices are used because connecting may move the vector's storage.
    for (std::size_t i = 0, count = innerClips_.size(); i < count; ++i) {
        IClip* const clip = innerClips_[i];
        // Clips that follow the parent's frames are left out here; dictateFrames sets their frame.
        if (clip && !clip->syncFrames()) platform::guarded("animation", [&] { clip->advanceTime(seconds); });
    }
    if (--walks_ == 0) std::erase(innerClips_, nullptr);
}

void Composition2D::dictateFrames() {
    const bool any = std::any_of(innerClips_.begin(), innerClips_.end(),
                                 [](const IClip* clip) { return clip->syncFrames(); });
    if (!any || !blueprint_ || totalFrames() == 0) return;
    const CompositionFrame& frame = blueprint_->frames()[static_cast<std::size_t>(inFile(currentFrame()))];
    for (const ViewConfig& state : frame.configs) {
        IClip* const clip = slots_[static_cast<std::size_t>(state.exemplar)].clip;
        if (!clip || !clip->syncFrames() || clip->totalFrames() == 0) continue;
        // A shorter clip repeats: frame 7 of a clip with 5 frames is its frame 2.
        const int its = state.syncFrame % clip->totalFrames();
        if (clip->currentFrame() != its) clip->setCurrentFrame(its);
    }
}

void Composition2D::dispose() {
    playing_ = false;
    blueprint_.reset();
    playhead_ = {};
    targetLabel_ = -1;
    atEnd_ = {};
    // The slots are moved out before anything is disposed, so a listener called on the way finds a
    // composition without children.
    const std::vector<Slot> slots = std::exchange(slots_, {});
    standIns_.clear();
    frameListeners_.clear();
    labelListeners_.clear();
    ExtendableViewOf::dispose();
    // Goes through the slots and not the display list, so children of other frames and separate
    // mask instances are disposed too.
    for (const Slot& slot : slots) {
        if (slot.view) slot.view->dispose();
        if (slot.ownMask) slot.ownMask->dispose();
    }
}

}  // namespace tarvex
