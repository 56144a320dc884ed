/*
 * Draws small scenes through the GPU renderer, reads the result back into a Bitmap and compares
 * single pixels with values worked out by hand. A test builds a Scene, hangs objects under its
 * root and calls picture() after each change, so what the renderer keeps from one drawing to the
 * next is tested as well. Other checks set two pictures of the same stage against each other, or
 * count draw calls and GPU memory. The setting gpu::texturesInACall is shared by the whole
 * program, so the tests that raise it put it back to 1.
 */
#include <doctest/doctest.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <iterator>
#include <string>
#include <utility>
#include <vector>

#include "platform/scene/filter.h"
#include "platform/scene/gpu.h"
#include "platform/scene/mesh.h"
#include "platform/scene/offscreen.h"
#include "platform/scene/particles.h"
#include "platform/scene/renderer.h"
#include "platform/scene/text.h"

using namespace platform;

namespace {

/// A stage of 100 × 100 points on as many pixels.
struct Scene {
    // Stands before the renderer because members are built in this order and destroyed in reverse:
    // the context is there for the renderer's whole life.
    OffscreenContext context;
    Ref<Renderer> renderer = make<Renderer>(nullptr, Rect{0, 0, 100, 100}, Renderer::Gpu::current);
    // Bound through the renderer, so it has to stay below it; further up it would read a Ref that
    // is not yet built.
    Container& root = *renderer->root();

    Scene() {
        renderer->start();
        renderer->setErrorChecking(true);
    }

    // Draws the stage anew into a fresh bitmap on each call, so a test may change something and
    // simply ask again.
    Bitmap picture() const {
        Bitmap canvas(100, 100);
        renderer->drawInto(canvas);
        return canvas;
    }

    // The place is in the coordinates of the parent, or of the root if none is given. It is const
    // because it changes only what the members refer to, which lets the tests hold a const Scene.
    Ref<Quad> add(const Rect& place, Rgb color, Container* parent = nullptr) const {
        const auto quad = make<Quad>(place.width, place.height, color);
        quad->setPosition({place.x, place.y});
        (parent ? *parent : root).addChild(quad);
        return quad;
    }
};

// Compares the four bytes one by one, as a difference of 1 in the top channel alone would be 1 <<
// 24 for the whole word. With a tolerance of 3, 0x80000080 and 0x7F00007F are near, each differing
// by 1 in two channels.
bool near(std::uint32_t a, std::uint32_t b, int tolerance = 3) {
    for (int shift = 0; shift < 32; shift += 8) {
        if (std::abs(int(a >> shift & 255U) - int(b >> shift & 255U)) > tolerance) return false;
    }
    return true;
}

// Red is in the lowest byte, blue at bit 16 and alpha at bit 24, as the shifts in the tests below
// rely on. Colours are multiplied by their alpha, so half transparent blue is (0, 0, 128, 128).
constexpr std::uint32_t red = Bitmap::pixel(255, 0, 0), blue = Bitmap::pixel(0, 0, 255), none = 0;

/// A disc of radius 20 with a soft edge on 48 × 48 pixels.
Ref<Texture> disc() {
    Bitmap bitmap(48, 48);
    for (int y = 0; y < 48; ++y) {
        for (int x = 0; x < 48; ++x) {
            // Pixels run from 0 to 47, so the middle is at 23.5. Up to a distance of 19.5 the
            // value is 1 or more and is cut to full alpha; from there it falls to 0 at 20.5. Pixel
            // (4, 23) is 19.506 away, which gives 0.994 and an alpha of 253.
            const double inside = 20.5 - std::hypot(x - 23.5, y - 23.5);
            const int alpha = static_cast<int>(255 * std::min(1.0, std::max(0.0, inside)));
            // White multiplied by its alpha, hence the same number four times.
            bitmap.row(y)[x] = Bitmap::pixel(alpha, alpha, alpha, alpha);
        }
    }
    return Texture::fromBitmap(bitmap);
}

}  // namespace

TEST_CASE("Pictures, colours and alpha come out right side up") {
    const Scene s;
    Bitmap bitmap(2, 2);
    bitmap.row(0)[0] = red;
    bitmap.row(1)[1] = blue;
    const auto image = make<Image>(Texture::fromBitmap(bitmap));
    image->setSmoothing(Smoothing::none);
    // Each texel becomes 20 × 20 points: (5, 5) shows texel (0, 0), (25, 5) the clear texel (1, 0)
    // and (25, 25) texel (1, 1). Turned upside down, red would be at (5, 25) instead. Without
    // smoothing the texels keep hard borders.
    image->setScale(20);
    s.root.addChild(image);
    const auto half = s.add({50, 50, 20, 20}, 0x0000FF);
    half->setAlpha(0.5);

    const Bitmap shot = s.picture();
    CHECK(shot.at(5, 5) == red);
    CHECK(shot.at(25, 5) == none);
    CHECK(shot.at(25, 25) == blue);
    // Half of 255 is 127.5, in the blue as in the alpha; the tolerance leaves the rounding open.
    CHECK(near(shot.at(55, 55), Bitmap::pixel(0, 0, 128, 128)));
}

TEST_CASE("A mask cuts by its alpha, in its parent's coordinates, at its own place") {
    const Scene s;
    const auto panel = make<Container>();
    panel->setPosition({10, 10});
    s.root.addChild(panel);
    const auto list = make<Container>();
    // On the stage the list starts at 10 - 30 = -20, so blue begins at -20 + 40 = 20 and red shows
    // to the left of it. The mask does not share this shift, as it is placed in the panel's
    // coordinates: 10 + 24 = 34 is its middle.
    list->setPosition({-30, 0});
    panel->addChild(list);
    s.add({0, 0, 200, 200}, 0xFF0000, list.get());
    s.add({40, 0, 200, 200}, 0x0000FF, list.get());

    const auto round = make<Image>(disc());
    list->setMask(round);  // its middle is at (34, 34)
    Bitmap shot = s.picture();
    CHECK(shot.at(34, 34) == blue);
    CHECK(near(shot.at(16, 34), red));
    CHECK(shot.at(12, 12) == none);
    CHECK(shot.at(70, 34) == none);

    // Blue now begins at 19 instead of 20, while the disc stays where it was. A cut picture kept
    // from before would still show red at (19, 34).
    list->setX(-31);  // what moves under the mask is cut anew
    CHECK(s.picture().at(19, 34) == blue);
    // The disc turns into a hole: its middle is empty, and (80, 80), far outside it, shows the
    // blue quad.
    list->setMaskInverted(true);
    shot = s.picture();
    CHECK(shot.at(34, 34) == none);
    CHECK(shot.at(80, 80) == blue);

    // A plain rectangle needs no picture, but cuts alike.
    list->setMaskInverted(false);
    const auto window = make<Quad>(20, 20);
    // In the panel's coordinates again, so the window covers 15 to 35 on the stage: 16 is red, 30
    // is blue and 36 is cut off.
    window->setPosition({5, 5});
    list->setMask(window);
    shot = s.picture();
    CHECK(shot.at(16, 16) == red);
    CHECK(shot.at(30, 16) == blue);
    CHECK(shot.at(36, 16) == none);
    // A mask that lies wholly off the stage leaves nothing, rather than being ignored.
    window->setX(500);
    CHECK(s.picture().at(30, 16) == none);
    // Setting another mask must not dispose of the former one.
    CHECK(round->alive());
}

TEST_CASE("Filters recolour, blur and light what they are on, parts and all") {
    const Scene s;
    const auto box = make<Container>();
    s.root.addChild(box);
    s.add({40, 40, 20, 20}, 0xFF0000, box.get());
    const auto recolor = make<ColorMatrixFilter>();
    recolor->tint(0x0000FF, 0.5);
    box->setFilter(recolor);
    box->setAlpha(0.5);
    // The tint leaves half of the red and brings in half of the blue, 128 each; the box's own
    // alpha of 0.5 then halves both to 64.
    CHECK(near(s.picture().at(50, 50), Bitmap::pixel(64, 0, 64, 128)));
    // Clears the tint, so that the grey below comes from pure red.
    recolor->reset();
    recolor->adjustSaturation(-1);
    box->setAlpha(1);
    const std::uint32_t grey = s.picture().at(50, 50);
    // Red counts for about 0.21 in the grey, and 0.21 × 255 is about 54.
    CHECK(near(grey, Bitmap::pixel(54, 54, 54)));

    // Blurs sideways only. The quad's left edge at 40 becomes about half transparent, some of it
    // spills out to 37, nothing rises above the top edge at 40, and the middle, 10 points from the
    // edges, stays almost opaque.
    box->setFilter(make<BlurFilter>(4, 0));
    Bitmap shot = s.picture();
    CHECK(near(shot.at(40, 50), Bitmap::pixel(128, 0, 0, 128), 20));
    CHECK((shot.at(37, 50) >> 24) > 20);
    CHECK(shot.at(50, 37) == none);
    CHECK((shot.at(50, 50) >> 24) > 250);

    const auto glow = make<GlowFilter>(0x0000FF, 3, 3);
    // The object itself lies unchanged over its glow. Two points outside the quad there must be
    // blue but no red at all, so the glow takes only the shape of the object and not its colour.
    box->setFilter(glow);
    shot = s.picture();
    CHECK(shot.at(50, 50) == red);
    CHECK((shot.at(38, 50) >> 16 & 255U) > 100);
    CHECK((shot.at(38, 50) & 255U) == 0);
    glow->setAlpha(0);
    CHECK(s.picture().at(38, 50) == none);
}

TEST_CASE("What a mask leaves of an object is blurred, and glows") {
    const Scene s;
    const auto box = s.add({20, 20, 60, 60}, 0xFF0000);
    // Takes the top byte, which is the alpha, from a new drawing at each call, so it sees the mask
    // and filter set just before.
    const auto alphaAt = [&](int x) { return s.picture().at(x, 50) >> 24; };
    // Both leave the left half: a rectangle is cut without a picture of its own, any other mask with one.
    const Ref<DisplayObject> masks[]{make<Quad>(30, 60), make<Image>(Texture::fromColor(30, 60, 0))};
    for (const Ref<DisplayObject>& mask : masks) {
        // In the box's own space the mask starts at stage x = 20 and ends at 50, so 48 is kept and
        // 52 is cut. The second mask is black: its alpha decides, not its colour.
        box->setMask(mask, MaskSpace::own);
        // Needed in the second round, when the glow of the first is still set.
        box->setFilter(nullptr);
        CHECK(alphaAt(48) == 255);
        CHECK(alphaAt(52) == 0);
        for (const Ref<Filter>& filter :
             {Ref<Filter>(make<BlurFilter>(4, 0)), Ref<Filter>(make<GlowFilter>(0x0000FF, 3, 3))}) {
            box->setFilter(filter);
            // At 52 the blur or glow spreads from the cut edge. At 70 the uncut box would be
            // solid, so an empty pixel there shows that the mask cuts first and the filter works
            // on what is left.
            CHECK(alphaAt(52) > 50);
            CHECK(alphaAt(70) == 0);
        }
    }
}

TEST_CASE("Each kind of picture comes out right, and beside all others as it does alone") {
    const Scene s;
    // As channels these are (128, 64, 32) and (32, 64, 128); the expected values in the table are
    // worked out from them.
    constexpr Rgb ground = 0x804020, paint = 0x204080;
    constexpr int cell = 16, cellsInARow = 6;
    // The quad covers 3 to 13 of a cell of 16, which leaves a margin of 3 for a glow or a soft
    // edge. The holder around it is free to be moved to its cell.
    const auto box = [&] {
        const auto holder = make<Container>();
        s.add({3, 3, 10, 10}, paint, holder.get());
        return holder;
    };
    const auto blended = [&](BlendMode mode, double alpha = 1) {
        const auto picture = box();
        picture->setBlendMode(mode);
        picture->setAlpha(alpha);
        return picture;
    };
    const auto holding = [](const Ref<DisplayObject>& inner) {
        const auto outer = make<Container>();
        outer->addChild(inner);
        return outer;
    };
    // Puts the change on a new container around the given one, so calls can be nested and the
    // innermost effect comes first.
    const auto inside = [&](const Ref<Container>& inner, auto change) {
        const auto outer = holding(inner);
        change(*outer);
        return outer;
    };
    const auto greyed = [](DisplayObject& picture) {
        const auto grey = make<ColorMatrixFilter>();
        grey->adjustSaturation(-1);
        picture.setFilter(grey);
    };
    const auto reddened = [](DisplayObject& picture) {
        const auto red = make<ColorMatrixFilter>();
        red->tint(0xFF0000, 1);
        picture.setFilter(red);
    };
    const auto cutTo = [](double left) {
        // Takes left by copy, because the function returned here runs after cutTo has ended.
        return [left](DisplayObject& picture) {
            const auto window = make<Quad>(6, 16);
            window->setX(left);
            picture.setMask(window, MaskSpace::own);
        };
    };
    // Shrunk from 48 to 12 points, the disc has a radius of 5 around (8, 8). The corner of the
    // quad at (3, 3) is more than 6 away and so is cut. With left at 100 the mask misses the quad
    // altogether.
    const auto masked = [&](bool inverted, double left = 2) {
        return inside(box(), [&](DisplayObject& picture) {
            const auto round = make<Image>(disc());
            round->setSize(12, 12);
            round->setPosition({left, 2});
            picture.setMask(round, MaskSpace::own);
            picture.setMaskInverted(inverted);
        });
    };
    const auto filtered = [&](const Ref<Filter>& filter) {
        return inside(box(), [&](DisplayObject& picture) { picture.setFilter(filter); });
    };
    // Red on one diagonal, clear on the other. Drawn 10 wide from 3, a texel is 5 points, so (6,
    // 6) is pure red only without smoothing; with it, only the outer corner near (3, 3) is sure to
    // be.
    Bitmap corners(2, 2);
    corners.row(0)[0] = corners.row(1)[1] = red;
    const auto sheet = Texture::fromBitmap(corners);
    const auto image = [&](Smoothing smoothing) {
        const auto picture = make<Image>(sheet);
        picture->setSmoothing(smoothing);
        picture->setSize(10, 10);
        picture->setPosition({3, 3});
        return holding(picture);
    };
    // One particle that does not move, so its place and colour are known. With a destination
    // factor of one it adds to the ground, and must give the same value as the added box.
    const auto sparks = [&] {
        ParticleSettings settings;
        settings.capacity = 1;
        settings.lifespan = 100;
        settings.speed = 0;
        settings.blendFactorDestination = BlendFactor::one;
        const auto effect = make<ParticleSystem>(settings, Texture::fromColor(8, 8, paint));
        effect->setPosition({8, 8});
        effect->start();
        effect->advanceTime(0.1);
        return holding(effect);
    };

    // A pointer to a function loses default arguments, so the calls through it have to spell out
    // the alpha.
    constexpr auto pixel = &Bitmap::pixel;
    constexpr std::uint32_t soil = Bitmap::pixel(128, 64, 32), color = Bitmap::pixel(32, 64, 128);
    struct Kind {
        const char* name;
        Ref<Container> picture;
        // Counted from the corner of the cell, not of the stage.
        int x, y;  // where it shows what it is
        std::uint32_t expected;
    };
    std::vector<Kind> kinds;
    for (int twice = 0; twice < 2; ++twice) {
        // Built inside the loop so that each round has objects of its own. Per channel, adding
        // gives 128 + 32 = 160, multiplying 128 × 32 / 255 = 16, and a screen 128 + 32 - 16 = 144.
        // Cut twice, only 7 to 10 remains of 4 to 10 and 7 to 13, so the ground shows at 5.
        std::vector<Kind> all{
            {"masked away", masked(false, 100), 8, 8, soil},
            {"plain", box(), 8, 8, color},
            {"added", blended(BlendMode::add), 8, 8, pixel(160, 128, 160, 255)},
            {"multiplied", blended(BlendMode::multiply), 8, 8, pixel(16, 16, 16, 255)},
            {"a screen", blended(BlendMode::screen), 8, 8, pixel(144, 112, 144, 255)},
            {"an eraser", blended(BlendMode::erase), 8, 8, none},
            {"in place of all", blended(BlendMode::none, 0.5), 8, 8, pixel(16, 32, 64, 128)},
            {"reddened", inside(box(), reddened), 8, 8, red},
            {"reddened, then greyed", inside(inside(box(), reddened), greyed), 8, 8, pixel(54, 54, 54, 255)},
            {"cut", inside(box(), cutTo(4)), 5, 8, color},
            {"cut twice", inside(inside(box(), cutTo(4)), cutTo(7)), 5, 8, soil},
            {"masked", masked(false), 3, 3, soil},
            {"masked the other way", masked(true), 8, 8, soil},
            {"lit", filtered(make<GlowFilter>(0xFF0000, 1, 1)), 8, 8, color},
            {"lit more", filtered(make<GlowFilter>(0xFF0000, 3, 1)), 8, 8, color},
            {"a sharp picture", image(Smoothing::none), 6, 6, red},
            {"a smooth picture", image(Smoothing::bilinear), 3, 3, red},
            {"sparks", sparks(), 8, 8, pixel(160, 128, 160, 255)},
        };
        // The second round runs backwards, so two kinds that follow each other are drawn in both
        // orders. State left over from one kind would show in the next.
        if (twice) std::reverse(all.begin(), all.end());
        std::move(all.begin(), all.end(), std::back_inserter(kinds));
    }
    // 18 kinds, twice, fill 6 × 6 cells of 16, which is 96 of the stage's 100 points. Another kind
    // breaks this, and 7 cells in a row would need 112.
    REQUIRE(kinds.size() == cellsInARow * cellsInARow);
    // Number 8, for example, is in column 2 of row 1, at (32, 16).
    const auto cornerOf = [&](std::size_t i) {
        return std::pair(cell * (static_cast<int>(i) % cellsInARow),
                         cell * (static_cast<int>(i) / cellsInARow));
    };
    // Added first, so it lies under all kinds, and opaque, so the blend modes have something to
    // work on.
    s.add({0, 0, 100, 100}, ground);
    for (std::size_t i = 0; i < kinds.size(); ++i) {
        const auto [left, top] = cornerOf(i);
        kinds[i].picture->setPosition({double(left), double(top)});
        s.root.addChild(kinds[i].picture);
    }
    gpu::texturesInACall = GpuBatch::mostTextures;
    const Bitmap inFewCalls = s.picture();
    gpu::texturesInACall = 1;
    const Bitmap together = s.picture();
    // Exactly equal, without tolerance: how many textures share a call must not change a single
    // bit.
    CHECK(inFewCalls.pixels == together.pixels);
    // From here on one kind at a time is shown, over the ground, which stays visible. Its cell
    // must look as it did among the others, give or take 1 in a channel.
    for (const Kind& kind : kinds) kind.picture->setVisible(false);
    for (std::size_t i = 0; i < kinds.size(); ++i) {
        CAPTURE(kinds[i].name);
        const auto [left, top] = cornerOf(i);
        CHECK(near(together.at(left + kinds[i].x, top + kinds[i].y), kinds[i].expected));
        kinds[i].picture->setVisible(true);
        const Bitmap alone = s.picture();
        kinds[i].picture->setVisible(false);
        int others = 0;
        for (int y = 0; y < cell; ++y) {
            for (int x = 0; x < cell; ++x)
                others += !near(together.at(left + x, top + y), alone.at(left + x, top + y), 1);
        }
        CHECK(others == 0);
    }
}

TEST_CASE("A masked picture is kept while it only moves, and follows every change inside") {
    const Scene s;
    const auto box = make<Container>();
    s.root.addChild(box);
    const auto dot = s.add({10, 10, 20, 20}, 0xFF0000, box.get());
    const auto round = make<Image>(disc());
    box->setMask(round, MaskSpace::own);
    const auto calls = [&] {
        // An unchanged stage would not be drawn again, and there would be nothing to count.
        s.renderer->requireRedraw();
        s.renderer->draw();
        return s.renderer->drawCount();
    };
    CHECK(calls() == 3);  // the content, the mask, and both together
    CHECK(calls() == 1);
    // The mask is in the box's own space and moves along, so the kept picture still holds and is
    // drawn in one call at its new place.
    box->setX(30);
    CHECK(calls() == 1);
    CHECK(s.picture().at(50, 20) == red);
    dot->setColor(0x0000FF);
    // One call less than the first time: the content is new, but the mask has not changed and is
    // not drawn again.
    CHECK(calls() == 2);
    CHECK(s.picture().at(50, 20) == blue);
}

TEST_CASE("A call that draws from several textures gives the same picture") {
    const Scene s;
    std::vector<Ref<Texture>> textures;
    for (int i = 0; i < 10; ++i) textures.push_back(Texture::fromColor(8, 8, 0x123456 * (i + 1) & 0xFFFFFF));
    textures[3] = disc();
    for (int i = 0; i < 60; ++i) {
        // As 3 and 10 share no factor, i * 3 % 10 runs through all ten textures, and neighbours
        // never use the same one. Each seventh image has no texture at all, which must fit into a
        // shared call too.
        const auto image = make<Image>(i % 7 == 0 ? nullptr : textures[i * 3 % 10]);
        image->setSize(23, 17);
        // Fractions and rotation keep the edges off the pixel grid, and many images overlap, so a
        // changed order of drawing would show.
        image->setPosition({i * 37 % 90 + 0.3, i * 53 % 90 + 0.6});
        image->setRotation(i);
        image->setAlpha(i % 3 == 0 ? 0.6 : 1);
        if (i % 11 == 0) image->setSmoothing(Smoothing::none);
        s.root.addChild(image);
    }
    const auto drawn = [&](std::size_t texturesInACall) {
        gpu::texturesInACall = texturesInACall;
        s.renderer->requireRedraw();
        s.renderer->draw();
        return std::pair(s.renderer->drawCount(), s.picture().pixels);
    };
    const auto [calls, one] = drawn(1);
    const auto [fewerCalls, several] = drawn(GpuBatch::mostTextures);
    // The setting is global and would carry over into later tests.
    gpu::texturesInACall = 1;
    CHECK(one == several);
    CHECK(fewerCalls < calls / 3);
}

TEST_CASE("What lies still looks as before, shows each change, and gives its picture back") {
    const Scene s;
    const auto ground = make<Container>();
    s.root.addChild(ground);
    const auto pond = s.add({-20, 10, 70, 50}, 0x0000FF, ground.get());
    const auto leaf = make<Image>(disc());
    // Deliberately between pixels: if the kept picture were shifted by a fraction, the soft edge
    // would come out different.
    leaf->setPosition({20.4, 30.7});
    leaf->setAlpha(0.7);
    ground->addChild(leaf);
    const auto window = s.add({30, 30, 40, 40}, 0xFF0000);
    window->setAlpha(0.5);
    s.renderer->draw();
    const Bitmap before = s.picture();
    const auto looksAsBefore = [&] {
        const Bitmap now = s.picture();
        for (std::size_t i = 0; i < now.pixels.size(); ++i) {
            if (!near(now.pixels[i], before.pixels[i], 1)) return false;
        }
        return true;
    };
    // Measured after a first drawing, so that only what the still picture adds is seen as growth.
    const std::int64_t memory = Texture::gpuMemoryUsed();

    ground->setStill(true);
    CHECK(looksAsBefore());
    CHECK(Texture::gpuMemoryUsed() > memory);
    // The kept picture is lost with the context and has to be made anew before it can be shown.
    s.renderer->contextLost();
    s.renderer->contextRestored();
    leaf->setVisible(false);
    // The pond is blue at the start, so red comes first and both rounds are real changes. (5, 15)
    // lies in the pond, clear of leaf and window.
    for (const Rgb color : {0xFF0000, 0x0000FF}) {
        pond->setColor(color);
        for (int drawing = 0; drawing < 3; ++drawing)  // as it changes, and from its picture
            CHECK(s.picture().at(5, 15) == (color == 0x0000FF ? blue : red));
    }
    ground->setStill(false);
    // One drawing without the still picture, after which its memory must be free again.
    s.picture();
    CHECK(Texture::gpuMemoryUsed() <= memory);
}

TEST_CASE("A lost context leaves holes, not faults, until pictures are uploaded again") {
    const Scene s;
    Bitmap bitmap(10, 10);
    std::fill(bitmap.pixels.begin(), bitmap.pixels.end(), red);
    const auto texture = Texture::fromBitmap(bitmap);
    s.root.addChild(make<Image>(texture));
    s.add({20, 0, 10, 10}, 0x0000FF);
    int told = 0;
    // Added after the renderer has started, so only the context created on restoring is counted.
    s.renderer->addEventListener(Event::contextCreated, Callback<const Event&>::unowned([&] { ++told; }));
    s.renderer->contextLost();
    s.renderer->draw();
    s.renderer->contextRestored();
    CHECK(told == 1);
    Bitmap shot = s.picture();
    // The image has lost its texels and shows nothing until the upload below, while a quad without
    // a texture is back at once.
    CHECK(shot.at(5, 5) == none);
    CHECK(shot.at(25, 5) == blue);
    texture->upload(bitmap);
    CHECK(s.picture().at(5, 5) == red);
}
