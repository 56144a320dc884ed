#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "platform/core/geometry.h"
#include "platform/scene/bitmap.h"
#include "platform/scene/color.h"
#include "platform/scene/display_object.h"
#include "platform/scene/gpu.h"
#include "platform/scene/mesh.h"

// Inner side of the scene graph: only its own files include this.

namespace platform {

class GlowFilter;

/// When things changed, counted in drawings: what was made at drawing n still holds if nothing changed after
/// it. Each drawing takes two numbers: calm changes come before those that are to be seen at once.
struct Changes {
    static inline std::uint64_t now = 2;
    static std::uint64_t urgent() { return now + 1; }
    static bool isUrgent(std::uint64_t change) { return change % 2 == 1; }
    static void drawn() { now += 2; }
    /// The last change of a texture's pixels or a font, which any object may show.
    static inline std::uint64_t pictures = 0;
    static void picturesChanged() { pictures = urgent(); }
    /// Steps that have passed since the last drawing.
    static inline int steps = 0;
};

/// What only few objects have, and the pictures made for it: they are used again while nothing has changed.
struct DisplayObject::Effects {
    struct Picture {
        std::shared_ptr<GpuTexture> texture;
        Rect region;    // of the surface, in whole pixels
        Matrix matrix;  // at which it was drawn
        std::uint64_t at = 0;
    };

    Ref<Filter> filter;
    Ref<DisplayObject> mask;
    MaskSpace maskSpace = MaskSpace::parent;
    bool maskInverted = false;
    bool still = false;

    Picture content;
    Picture maskPicture;
    Picture blurred;
    Point blur;  // of the blurred picture, in pixels
};

/// Turns a tree into few draw calls. All coordinates below the stage are pixels of the surface; a subtree
/// that has to be drawn apart (masks, blurs) gets a pass of its own, which runs before the pass that uses its
/// picture.
class Painter {
public:
    /// Draws the stage into the window's surface, `viewport` being its part of it.
    void drawStage(Stage& stage, const Rect& viewport);
    /// The same into a picture, scaled to its size.
    void drawStage(Stage& stage, Bitmap& canvas);
    int drawCount() const { return drawCount_; }

    bool errorChecking = false;
    int windowLeft = 0;
    int windowBottom = 0;

    // For the objects that are being drawn.

    /// Each child at its place, with its alpha, filter and mask.
    void draw(const std::vector<Ref<DisplayObject>>& children);
    /// A mesh at `place` in the object that is being drawn, its colour multiplied by `tint`.
    void mesh(const Mesh& mesh, const Matrix& place, Rgb tint) {
        meshAt(mesh, place.then(*state_.matrix), tint);
    }
    void mesh(const Mesh& mesh) { meshAt(mesh, *state_.matrix, 0xFFFFFF); }
    /// A whole texture on `place`, as for letters.
    void picture(const Texture& texture, const Rect& place, Rgb color,
                 Smoothing smoothing = Smoothing::bilinear);
    void rectangle(const Rect& place, Rgb color);
    /// One turned square of a texture, drawn with its own blending. `size` is the longer side.
    void particle(const Texture& texture, Point center, double size, double rotation, const Color& color,
                  GpuBlend blend);

private:
    struct State {
        const Matrix* matrix = nullptr;  // to the surface
        double alpha = 1;
        std::uint16_t style = 0;  // in the frame's list
    };

    using Picture = DisplayObject::Effects::Picture;

    struct Mask {
        DisplayObject& shape;
        Matrix matrix;  // to the surface
    };
    struct Blurring {
        Point amount;            // in pixels
        const GlowFilter* glow;  // null for a plain blur
    };

    void drawStage(Stage& stage, const Rect& viewport, const std::shared_ptr<GpuTexture>& target);
    void draw(DisplayObject& object);
    void meshAt(const Mesh& mesh, const Matrix& m, Rgb tint);
    /// Any other mesh than a whole picture on a rectangle.
    void corners(const Mesh& mesh, const Matrix& m, Rgb tint);
    /// An object with an alpha, a blend mode or effects of its own.
    void drawBlended(DisplayObject& object, const Matrix& matrix);
    /// An object's effects follow one another: its colours change, its mask cuts it, and what is left is
    /// blurred or glows. New colours and a cut along an upright rectangle only need another style for its
    /// parts; the rest needs a picture of the whole object.
    void drawWithEffects(DisplayObject& object);
    void recolor(const ColorMatrix& matrix);
    void drawAsPicture(DisplayObject& object, const std::optional<Mask>& mask,
                       const std::optional<Blurring>& blurring);
    /// Leaves in the picture of the content only what the mask shows.
    void cutContent(DisplayObject::Effects& effects);
    /// The blurred content; for a glow, the content before it.
    void drawBlurred(DisplayObject::Effects& effects, const Blurring& blurring);
    std::optional<Mask> maskOf(const DisplayObject& object) const;
    std::optional<Blurring> blurringOf(const Filter* filter) const;
    /// Cuts along a plain upright rectangle, which needs no picture; false for any other mask.
    bool clipTo(const Mask& mask);
    /// Brings `picture` up to date: the object drawn by itself with `matrix`.
    void render(Picture& picture, DisplayObject& object, Matrix matrix, const Rect& wanted);
    /// True when it still shows the object so. One that has only moved by whole pixels is moved along.
    static bool reuse(Picture& picture, const DisplayObject& object, const Matrix& matrix,
                      const Rect& wanted);
    void blur(DisplayObject::Effects& effects, const Picture& content, Point blur);
    /// Along one axis, and larger by what that spreads.
    Picture blurredAlong(const Picture& from, bool across, double amount);
    void drawMasked(const Picture& content, const Picture& mask, bool inverted);

    void beginPass(std::shared_ptr<GpuTexture> target, const Rect& region);
    void endPass();
    /// Room for the corners of `count` quads of that colour.
    GpuVertex* quads(std::size_t count, GpuMaterial material, std::uint32_t color);
    void makeRoom();
    void joinBatch(GpuMaterial material);
    /// Of that texture, in the style of what is being drawn.
    GpuMaterial material(const GpuTexture* texture, bool smooth = true) const {
        return {texture, smooth, state_.style};
    }
    /// The number of that style after a change.
    template <class Change>
    std::uint16_t styleWith(Change change);
    std::uint16_t styleWith(GpuProgram program, const GpuExtra& extra);
    /// A picture of a pass, at its place on the surface.
    void screenQuad(const Picture& picture, const GpuMaterial& material, std::uint32_t color,
                    Point offset = {});

    State state_;
    std::vector<GpuVertex> vertices_;
    std::vector<std::uint32_t> slots_;  // of the vertices, where a call draws from several textures
    std::size_t usedQuads_ = 0;
    // Where the next quads go if they are of the same material as the last ones. Null: nowhere yet.
    GpuBatch* batch_ = nullptr;
    GpuMaterial lastMaterial_;
    std::uint32_t slot_ = 0;
    std::vector<GpuPass> open_;
    GpuFrame frame_;
    int drawCount_ = 0;
};

}  // namespace platform
