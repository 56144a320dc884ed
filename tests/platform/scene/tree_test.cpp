/*
 * Builds small scene trees and compares what they report with values worked out by hand. The first
 * cases need no drawing: they look at matrices, bounds, stage events and disposal. The later ones
 * rely on draw() telling whether it drew, and on drawCount() for how many calls that took, so the
 * order of steps inside a case matters: each check sees what has changed since the draw before it.
 */
#include <doctest/doctest.h>

#include <cmath>
#include <numbers>

#include "platform/scene/calm.h"
#include "platform/scene/mesh.h"
#include "platform/scene/renderer.h"

using namespace platform;

namespace {

struct Scene {
    // The stage is set to twice the size of this rectangle in both directions, 650 by 1156 on 325
    // by 578.
    Ref<Renderer> renderer = make<Renderer>(nullptr, Rect{0, 0, 325, 578});
    Container& root = *renderer->root();
    Scene() {
        renderer->setStageSize(650, 1156);
        renderer->start();
    }
};

struct Diary : Object {
    std::string text;
    // The diary is the owner of the callback and is captured by it, so it has to stay alive for as
    // long as words are to be written. Each word is followed by a space.
    auto writes(std::string word) {
        return Callback<const Event&>{this, [this, word] { text += word + " "; }};
    }
};

void check(const Rect& a, const Rect& b) {
    CHECK(a.x == doctest::Approx(b.x));
    CHECK(a.y == doctest::Approx(b.y));
    CHECK(a.width == doctest::Approx(b.width));
    CHECK(a.height == doctest::Approx(b.height));
}

}  // namespace

TEST_CASE("A matrix and its parts say the same") {
    const auto quad = make<Quad>(10, 10);
    quad->setRotation(7);
    // An angle is kept within one turn: 7 is more than half a turn, so it reads as about 0.717.
    CHECK(quad->rotation() == doctest::Approx(7 - 2 * std::numbers::pi));

    // The first and last matrices mirror (their determinants are -6 and -1.03), the second is a
    // quarter turn with scales 2 and 1, and the third is skewed.
    for (const Matrix& m : {Matrix{2, 0, 0, -3, 5, 6}, Matrix{0, 2, -1, 0, 1, 1},
                            Matrix{1, 0.5, 0.2, 2, 0, 3}, Matrix{-1, 0.1, 0.3, 1, 9, 9}}) {
        quad->setTransformationMatrix(m);
        quad->setScaleX(quad->scaleX());
        quad->setRotation(quad->rotation() + 1);  // forces the way there and back
        quad->setRotation(quad->rotation() - 1);
        const Matrix& back = quad->transformationMatrix();
        CHECK(back.a == doctest::Approx(m.a));
        CHECK(back.b == doctest::Approx(m.b));
        CHECK(back.c == doctest::Approx(m.c));
        CHECK(back.d == doctest::Approx(m.d));
        CHECK(quad->x() == m.tx);
    }
}

TEST_CASE("Bounds, sizes and points in other coordinates") {
    Scene scene;
    const auto box = make<Container>();
    const auto quad = make<Quad>(10, 20);
    scene.root.addChild(box);
    box->addChild(quad);
    box->setPosition({100, 50});
    box->setScale(2);
    quad->setPivot({5, 10});
    quad->setRotation(std::numbers::pi / 2);

    // Around its pivot the quad reaches from -5 to 5 and from -10 to 10. The quarter turn swaps
    // the two, and the box then doubles them and adds 100 and 50: -10 * 2 + 100 = 80 and -5 * 2 +
    // 50 = 40.
    check(quad->bounds(), {-10, -5, 20, 10});
    check(quad->getBounds(&scene.root), {80, 40, 40, 20});
    check(box->getBounds(box.get()), {-10, -5, 20, 10});
    check(box->getBounds(quad.get()), {0, 0, 10, 20});
    // The pivot lies on the quad's position, 0 in the box, so it lands where the box itself
    // stands.
    CHECK(quad->localToGlobal({5, 10}).x == doctest::Approx(100));
    CHECK(quad->globalToLocal({100, 50}).y == doctest::Approx(10));
    quad->setRotation(0);
    quad->setWidth(40);
    CHECK(quad->width() == doctest::Approx(40));
    // A hidden child adds nothing to the size of its parent, yet still knows its own bounds.
    quad->setVisible(false);
    CHECK(box->width() == 0);
    CHECK(quad->bounds().width == doctest::Approx(40));
}

TEST_CASE("A subtree hears that it enters and leaves the stage, whatever its listeners do") {
    Scene scene;
    const auto diary = make<Diary>();
    const auto outer = make<Container>();
    const auto inner = make<Quad>(1, 1), gone = make<Quad>(1, 1);
    outer->addChild(inner);
    outer->addChild(gone);
    inner->addEventListener(Event::addedToStage, diary->writes("in"));
    // Takes the sibling away while the news is still going round, so that it must not hear of a
    // stage it is no longer on.
    inner->addEventListener(Event::addedToStage, {outer.get(), [&] { outer->removeChild(gone); }});
    gone->addEventListener(Event::addedToStage, diary->writes("WRONG"));
    inner->addEventListener(
        Event::removedFromStage,
        {diary.get(), [&] { diary->text += inner->parent() && inner->stage() ? "out" : "late"; }});
    scene.root.addChild(outer);
    // The index lies beyond the last child. Moving a child within its parent must not count as
    // leaving and entering, or the diary would hold more words.
    outer->setChildIndex(inner, 5);
    scene.root.removeChild(outer);
    CHECK(diary->text == "in out");
    CHECK(!inner->stage());

    outer->dispose();
    outer->dispose();
    // Disposing reaches the children a container still has; the one removed earlier lives on.
    CHECK(!inner->alive());
    CHECK(gone->alive());
    CHECK_THROWS(outer->addChild(outer));
}

TEST_CASE("Nothing is drawn again while nothing that shows has changed") {
    Scene scene;
    const auto box = make<Container>();
    const auto quad = make<Quad>(10, 10);
    scene.root.addChild(box);
    box->addChild(quad);
    CHECK(scene.renderer->draw());
    CHECK(!scene.renderer->draw());
    quad->setX(3);
    CHECK(scene.renderer->draw());
    quad->setX(3);
    CHECK(!scene.renderer->draw());
    box->setVisible(false);
    CHECK(scene.renderer->draw());
    // A move below a hidden parent shows nowhere, so it asks for no new picture.
    quad->setX(4);
    CHECK(!scene.renderer->draw());
    box->setVisible(true);
    CHECK(scene.renderer->draw());
    CHECK(scene.renderer->drawCount() == 1);

    // Frames of a clip that share a place on their sheet.
    const auto sheet = Texture::empty(64, 64);
    const auto picture = make<Image>(Texture::region(sheet, {0, 0, 8, 8}));
    scene.root.addChild(picture);
    CHECK(scene.renderer->draw());
    // A different texture object, but the same part of the same sheet: the pixels stay as they
    // are.
    picture->setTexture(Texture::region(sheet, {0, 0, 8, 8}));
    CHECK(!scene.renderer->draw());
    picture->setTexture(Texture::region(sheet, {8, 0, 8, 8}));
    CHECK(scene.renderer->draw());
}

TEST_CASE("What moves calmly is drawn with every other step") {
    Scene scene;
    const auto calm = make<Quad>(10, 10), quick = make<Quad>(10, 10);
    scene.root.addChild(calm);
    scene.root.addChild(quick);
    const auto isDrawn = [&](double x, double quickX) {
        scene.renderer->advance(1.0 / 60);
        {
            // Changes made during the life of this object count as calm, so the block has to close
            // before the quick quad is moved.
            const Calm soon;
            calm->setX(x);
        }
        quick->setX(quickX);
        return scene.renderer->draw();
    };
    CHECK(isDrawn(0, 0));
    CHECK(!isDrawn(1, 0));
    CHECK(isDrawn(2, 0));
    CHECK(!isDrawn(3, 0));
    CHECK(isDrawn(3, 0));  // the last change, too
    CHECK(!isDrawn(3, 0));
    CHECK(isDrawn(4, 0));
    // The quick quad moves here and in the next step, which forces a picture each time and takes
    // the calm one along. The step after that has calm movement alone and is skipped again.
    CHECK(isDrawn(5, 1));
    CHECK(isDrawn(6, 2));
    CHECK(!isDrawn(7, 2));
}

TEST_CASE("Neighbours of one sheet are drawn together") {
    Scene scene;
    const auto sheet = Texture::empty(64, 64), other = Texture::empty(64, 64);
    const auto add = [&](const Ref<Texture>& texture) {
        const auto batch = make<MeshBatch>();
        batch->addMesh(make<Image>(texture));
        scene.root.addChild(batch);
        return batch;
    };
    for (int i = 0; i < 10; ++i) add(Texture::region(sheet, {i * 5.0, 0, 5, 5}));
    CHECK(scene.renderer->draw());
    CHECK(scene.renderer->drawCount() == 1);
    add(other);
    // The other sheet lies between two runs of the first one, which makes three calls. Once it is
    // disposed the runs touch and become one, so the red colour does not part them, while a
    // different blend mode does.
    add(sheet)->setColor(0xFF0000);
    scene.renderer->draw();
    CHECK(scene.renderer->drawCount() == 3);
    other->dispose();
    scene.renderer->draw();
    CHECK(scene.renderer->drawCount() == 1);
    for (int i = 0; i < 10; ++i) add(sheet)->setBlendMode(BlendMode::add);
    scene.renderer->draw();
    CHECK(scene.renderer->drawCount() == 2);
}
