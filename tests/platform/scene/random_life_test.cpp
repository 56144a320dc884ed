/*
 * Plays thousands of random changes on a scene tree and checks that its links hold and that no
 * object outlives it. The free function live() makes one RandomLife for each seed; its steps call
 * act(), which picks objects and a change by chance, and listeners added on the way call act()
 * again from within events. Objects are held by the list objects_, by the tree, or by both, so
 * they can vanish from either side first. A failing run can be repeated from its seed.
 */
#include <doctest/doctest.h>

#include <vector>

#include "platform/core/clock.h"
#include "platform/core/errors.h"
#include "platform/scene/filter.h"
#include "platform/scene/mesh.h"
#include "platform/scene/particles.h"
#include "platform/scene/renderer.h"
#include "platform/scene/text.h"
#include "support/living.h"

using namespace platform;

namespace {

/// Objects come, go, mask, change and answer events in any order. Whatever happens, the tree holds together
/// and nothing stays behind.
class RandomLife {
public:
    // The choices in this class all go through chance(), so seeding the shared generator here
    // fixes the whole course of a run.
    explicit RandomLife(std::uint64_t seed) {
        Random::seed(seed);
        renderer_->start();
    }

    void live(int steps) {
        for (int i = 0; i < steps; ++i) {
            act(0);
            // Steps 0, 20, 40 and so on also deliver touches, advance time and draw, so that up to
            // 20 changes pile up in between as they would within a frame.
            if (i % 20 != 0) continue;
            renderer_->deliverTouches();
            renderer_->advance(1 / 60.0);
            renderer_->draw();
        }
        // Has to come before the clearing below, while there is still a tree to check.
        checkLinks(*renderer_->stage());
        // First the list lets go, then the tree is emptied down to the root. Touches still under
        // way are cancelled and delivered last, so that their end is told before the renderer
        // goes.
        objects_.clear();
        renderer_->root()->removeChildren(0, -1, true);
        renderer_->cancelTouches();
        renderer_->deliverTouches();
    }

private:
    // The result must lie from 0 to count - 1, since it serves as an index into objects_ and
    // types.
    static int chance(int count) { return Random::below(count); }
    // Never null: while the list is empty, the root is returned. The caller gets a Ref of its own,
    // so the object survives being struck from the list in the middle of an act.
    Ref<DisplayObject> any() {
        return objects_.empty()
                   ? Ref<DisplayObject>(renderer_->root())
                   : objects_[static_cast<std::size_t>(chance(static_cast<int>(objects_.size())))];
    }
    // The cast gives null for anything that is not a container, and then the root steps in. It
    // also does so one time in four otherwise, so that enough lands on the stage itself.
    Ref<Container> anyContainer() {
        const auto container = refCast<Container>(any());
        return container && chance(4) > 0 ? container : Ref<Container>(renderer_->root());
    }

    Ref<DisplayObject> anyNew() {
        switch (chance(5)) {
            case 0:
                // From 0 to 49 each way, so empty quads occur as well.
                return make<Quad>(chance(50), chance(50));
            case 1: {
                const auto batch = make<MeshBatch>();
                batch->addMesh(make<Image>(texture_));
                return batch;
            }
            case 2:
                return make<TextField>("A text", chance(99), chance(99));
            case 3: {
                const auto effect = make<ParticleSystem>(ParticleSettings{}, texture_);
                renderer_->clock().add(effect.get());
                effect->start(chance(3));
                return effect;
            }
            default:
                return make<Container>();
        }
    }

    Ref<Filter> anyFilter() {
        switch (chance(4)) {
            case 0:
                return make<BlurFilter>(chance(4), chance(4));
            case 1:
                return make<GlowFilter>(0xFF0000, chance(3), chance(5));
            case 2:
                return make<ColorMatrixFilter>(ColorMatrix::hue(0.5));
            default:
                // An empty Ref, which takes a filter away again.
                return {};
        }
    }

    void act(int depth) {
        static constexpr std::string_view types[] = {
            Event::added, Event::addedToStage, Event::removedFromStage, Event::touched, Event::complete};
        // Both are held for the whole act, as a listener called from within may remove them from
        // the list or the tree.
        const Ref<DisplayObject> object = any();
        const Ref<Container> container = anyContainer();
        try {
            switch (chance(16)) {
                case 0:
                case 1:
                    // Two of the 16 choices create objects. The limit of 200 keeps the list, and
                    // with it the time a run takes, from growing without end.
                    if (objects_.size() < 200) container->addChild(objects_.emplace_back(anyNew()));
                    break;
                case 2:
                    // Object and container are picked independently, so this may try to put a
                    // container into itself or into something it holds.
                    container->addChildAt(object, chance(9));
                    break;
                case 3:
                    object->removeFromParent(chance(8) == 0);
                    break;
                case 4:
                    // Only the list forgets the object. If it is in the tree it lives on there,
                    // and is merely no longer picked.
                    std::erase(objects_, object);
                    break;
                case 5:
                    // The mask may be the object itself, one of its parents, or something that
                    // masks elsewhere already.
                    object->setMask(chance(2) ? any() : nullptr,
                                    chance(2) ? MaskSpace::own : MaskSpace::parent);
                    break;
                case 6:
                    object->setFilter(anyFilter());
                    break;
                case 7:
                    // From -20 to 229 on a stage of 200, so objects also lie partly or wholly
                    // outside.
                    object->setPosition({chance(250) - 20.0, chance(250) - 20.0});
                    break;
                case 8:
                    object->setRotation(chance(7));
                    break;
                case 9:
                    // From -1 to 3: mirrored and zero sizes are included.
                    object->setScale(chance(5) - 1);
                    break;
                case 10:
                    object->setVisible(chance(3) > 0);
                    break;
                case 11:
                    // Three touches with phases in any order, so one may end or move without
                    // having begun.
                    renderer_->touch(chance(3), TouchPhase(chance(5)),
                                     {double(chance(220)), double(chance(220))});
                    break;
                case 12:
                    object->removeEventListeners();
                    break;
                case 13:
                    // Begin runs from 0 to 2 and end from -1 to 3, so empty and backward ranges
                    // come up too.
                    container->removeChildren(chance(3), chance(5) - 1, chance(2) > 0);
                    break;
                default:
                    // Listeners are added at depths 0 to 2 only, so those that add further
                    // listeners come to an end. The lambda copies just this and depth, the two
                    // things it uses; a Ref to the object in it would let the object hold itself
                    // and never go.
                    if (depth < 3)
                        object->addEventListener(types[chance(5)],
                                                 {object.get(), [=, this] { act(depth + 1); }});
            }
        } catch (const ThrowError&) {  // what would hold itself is refused
        }
    }

    // Goes down the whole tree: each child must name this container as its parent and be on the
    // same stage.
    static void checkLinks(const Container& container) {
        for (const Ref<DisplayObject>& child : container.children()) {
            CHECK(child->parent() == &container);
            CHECK(child->stage() == container.stage());
            if (const auto* inner = dynamic_cast<const Container*>(child.get())) checkLinks(*inner);
        }
    }

    // Declared first and so destroyed last, after the texture and the objects.
    Ref<Renderer> renderer_ = make<Renderer>(nullptr, Rect{0, 0, 200, 200});
    Ref<Texture> texture_ = Texture::empty(32, 32);
    std::vector<Ref<DisplayObject>> objects_;
};

void live(std::uint64_t firstSeed, int runs, int steps) {
    // Keeps the log quiet during the runs; the former receiver is put back at the end.
    const auto former = Log::redirect([](auto, auto, auto) {});
    // The state to compare with, taken before the first run. Each run must return to it, so a leak
    // is noticed in the run that caused it.
    const test::Living before;
    for (int i = 0; i < runs; ++i) {
        const std::uint64_t seed = firstSeed + static_cast<std::uint64_t>(i);
        CAPTURE(seed);
        // A temporary, destroyed at the end of this line together with its renderer. Given a name,
        // it would still be alive when the next line counts.
        RandomLife(seed).live(steps);
        CHECK(before.grown() == "");
    }
    Log::redirect(former);
}

}  // namespace

TEST_CASE("A random life leaves nothing behind") { live(1, 10, 3000); }

TEST_SUITE("long") {
    // Seeds 1000 to 1299, none of which the short test uses, with nine million steps in all.
    TEST_CASE("Many long random lives") { live(1000, 300, 30000); }
}
