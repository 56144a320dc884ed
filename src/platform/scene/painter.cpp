/*
 * Turns a tree of display objects into one frame of quads, batches and passes, which goes to the
 * GPU only at the end of `drawStage`. On the way down `draw` gathers matrix, alpha and style in
 * `state_`; the drawing methods read them and append corners through `quads`. Objects with masks,
 * blurs or a kept picture are first rendered to textures in nested passes. A pass joins the frame
 * when it ends, so a texture is filled before the pass that shows it. Batches hold bare texture
 * pointers, so a texture replaced meanwhile must stay in `frame_.replaced`.
 */
#include "platform/scene/painter.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/scene/container.h"
#include "platform/scene/filter.h"

namespace platform {

namespace {

constexpr double largestPicture = 4096;
// `manyColors` is never drawn. It only differs from white, so that `quads` marks the batch as
// tinted.
constexpr std::uint32_t white = 0xFFFFFFFF, manyColors = 0;

GpuBlend blendOf(BlendMode mode) {
    switch (mode) {
        case BlendMode::none:
            return {1, 0};
        case BlendMode::add:
            return {1, 1};
        case BlendMode::multiply:
            return {774, 771};
        case BlendMode::screen:
            return {1, 769};
        case BlendMode::erase:
            return {0, 771};
        // Modes that are not listed get the same numbers as a fresh `GpuBlend`.
        default:
            return {1, 771};
    }
}

// Red ends up in the lowest byte and alpha in the highest, with alpha multiplied into the colours.
// Red 1, green 0.5, blue 0 at alpha 0.5 give the bytes 0x80, 0x40, 0 and 0x80, which is
// 0x80004080.
std::uint32_t packed(double red, double green, double blue, double alpha) {
    const auto byte = [](double part) {
        return static_cast<std::uint32_t>(std::clamp(part, 0.0, 1.0) * 255 + 0.5);
    };
    alpha = std::clamp(alpha, 0.0, 1.0);
    return byte(red * alpha) | byte(green * alpha) << 8 | byte(blue * alpha) << 16 | byte(alpha) << 24;
}

/// Two colours and an alpha, multiplied.
std::uint32_t packed(Rgb color, Rgb tint, double alpha) {
    // Only two whites leave all 24 bits set, so the answer is known without any arithmetic.
    if ((color & tint) == 0xFFFFFF && alpha >= 1) return white;
    const Color a = Color::of(color), b = Color::of(tint);
    return packed(a.red * b.red, a.green * b.green, a.blue * b.blue, alpha);
}

/// Where `item` stands in the list, which grows by it unless it is the last one already.
template <class Item>
std::uint16_t numberOf(std::vector<Item>& list, const Item& item) {
    // Only the last item is compared: A, B, A makes three entries. That costs at most another
    // batch. The frame's lists start with one item, so there is always a last one.
    if (list.back() != item) list.push_back(item);
    return static_cast<std::uint16_t>(list.size() - 1);
}

// Grows the rectangle by the margin and then outwards to whole pixels: x 1.2 and width 3 with
// margin 1 become x 0 and width 6.
Rect wholePixels(const Rect& r, double margin) {
    const double left = std::floor(r.x - margin), top = std::floor(r.y - margin);
    return {left, top, std::ceil(r.right() + margin) - left, std::ceil(r.bottom() + margin) - top};
}

bool covers(const Rect& outer, const Rect& inner) {
    return inner.x >= outer.x && inner.y >= outer.y && inner.right() <= outer.right() &&
           inner.bottom() <= outer.bottom();
}

/// How much larger than in the object's own coordinates things appear.
Point scaleOf(const Matrix& m) { return {std::hypot(m.a, m.b), std::hypot(m.c, m.d)}; }

}  // namespace

// Finds the batch for the next quads. Only the plain program may mix textures in one batch; the
// others get a limit of one. A new batch starts at `usedQuads_`, so this has to happen before
// `quads` raises that number.
void Painter::joinBatch(GpuMaterial material) {
    std::vector<GpuBatch>& batches = open_.back().batches;
    const bool plain = frame_.styles[material.style].program == GpuProgram::plain;
    const auto slot = batch_ ? batch_->slotFor(material, plain ? gpu::texturesInACall : 1) : std::nullopt;
    if (!slot) batches.emplace_back(material, usedQuads_);
    // Taken anew each time, because adding a batch can move the others in memory.
    batch_ = &batches.back();
    lastMaterial_ = material;
    slot_ = slot.value_or(0);
}

void Painter::makeRoom() {
    // Eight corners for each used quad is twice what is needed now, so growing stays rare. It
    // moves the corners, and pointers into them become stale.
    vertices_.resize(usedQuads_ * 8);
    slots_.resize(vertices_.size());
}

// Reserves `count` quads in a batch that fits the material, and returns their first corner for the
// caller to fill in. The pointer holds only until the next call, which may enlarge the list. The
// colour given here just decides whether the batch is tinted; it is not written to the corners.
inline GpuVertex* Painter::quads(std::size_t count, GpuMaterial material, std::uint32_t color) {
    // As long as the material stays the same, batch and slot do too, and nothing needs to be
    // looked up.
    if (!batch_ || material != lastMaterial_) joinBatch(material);
    const std::size_t first = usedQuads_ * 4;
    usedQuads_ += count;
    if (usedQuads_ * 4 > slots_.size()) makeRoom();
    if (gpu::texturesInACall > 1) std::fill_n(&slots_[first], count * 4, slot_);
    batch_->quads += count;
    batch_->tinted |= color != white;
    return &vertices_[first];
}

template <class Change>
std::uint16_t Painter::styleWith(Change change) {
    const GpuStyle now = frame_.styles[state_.style];
    GpuStyle changed = now;
    change(changed);
    // An unchanged style keeps its number, so that the following quads can stay in the same batch.
    return changed == now ? state_.style : numberOf(frame_.styles, changed);
}

// Blend and clip stay as they are in the state; only program and extra are replaced.
std::uint16_t Painter::styleWith(GpuProgram program, const GpuExtra& extra) {
    return styleWith([&](GpuStyle& style) {
        style.program = program;
        style.extra = numberOf(frame_.extras, extra);
    });
}

void Painter::drawStage(Stage& stage, const Rect& viewport) { drawStage(stage, viewport, nullptr); }

void Painter::drawStage(Stage& stage, Bitmap& canvas) {
    if (canvas.empty()) return;
    const auto target = std::make_shared<GpuTexture>(canvas.width, canvas.height);
    target->create();
    // Drawing to a bitmap leaves the count of the last ordinary drawing untouched.
    const int usual = drawCount_;
    drawStage(stage, {0, 0, double(canvas.width), double(canvas.height)}, target);
    drawCount_ = usual;
    gpu::read(*target, canvas);
}

void Painter::drawStage(Stage& stage, const Rect& viewport, const std::shared_ptr<GpuTexture>& target) {
    frame_ = GpuFrame{};
    open_.clear();  // an object that has thrown may have left some
    frame_.windowLeft = windowLeft;
    frame_.windowBottom = windowBottom;
    usedQuads_ = 0;
    state_ = State{};
    // Stretches the stage over the viewport: a stage 400 wide in a viewport 800 wide at x 10 gets
    // the scale 2 and the shift 10.
    const Matrix toSurface{viewport.width / stage.width(),   0,          0,
                           viewport.height / stage.height(), viewport.x, viewport.y};
    // The state holds only the address, so the matrix has to outlive `draw`.
    state_.matrix = &toSurface;
    beginPass(target, viewport);
    draw(stage);
    endPass();
    drawCount_ = 0;
    // One draw call for each batch, those that fill pictures included.
    for (const GpuPass& pass : frame_.passes) drawCount_ += static_cast<int>(pass.batches.size());
    gpu::draw(frame_, vertices_.data(), slots_.data(), usedQuads_);
    if (errorChecking) gpu::logErrors();
    Changes::drawn();
}

void Painter::draw(const std::vector<Ref<DisplayObject>>& children) {
    for (const Ref<DisplayObject>& child : children) draw(*child);
}

inline void Painter::draw(DisplayObject& object) {
    if (!object.shown() || object.alpha_ <= 0) return;
    const Matrix matrix = object.transformationMatrix().then(*state_.matrix);
    // The common case needs only another matrix, so the rest of the state is neither copied nor
    // restored.
    const bool plain = object.alpha_ >= 1 && object.blendMode_ == BlendMode::automatic && !object.effects_;
    if (plain) {
        // `matrix` lives in this call, so the pointer has to go back before it ends.
        const Matrix* const outer = std::exchange(state_.matrix, &matrix);
        object.paint(*this);
        state_.matrix = outer;
    } else {
        drawBlended(object, matrix);
    }
}

void Painter::drawBlended(DisplayObject& object, const Matrix& matrix) {
    const State outer = state_;
    state_.matrix = &matrix;
    // Alphas multiply down the tree, 0.5 inside 0.5 giving 0.25, and one above 1 counts as 1.
    state_.alpha *= std::min(object.alpha_, 1.0);
    if (object.blendMode_ != BlendMode::automatic) {
        // Replaces the outer blend rather than mixing with it. Objects with the automatic mode
        // never get here and so inherit the blend around them.
        state_.style = styleWith([&](GpuStyle& style) { style.blend = blendOf(object.blendMode_); });
    }
    if (object.effects_) {
        drawWithEffects(object);
    } else {
        object.paint(*this);
    }
    state_ = outer;
}

// Chooses the cheapest way: a rectangular mask becomes a clip, and only a remaining mask, a blur
// or a resting object needs a picture. Expects `state_` to hold the object's own matrix already.
void Painter::drawWithEffects(DisplayObject& object) {
    const DisplayObject::Effects& effects = *object.effects_;
    // The matrix only enters the style. `render` starts from a fresh state, so a kept picture
    // holds the colours as they were before this filter.
    if (const auto* filter = dynamic_cast<const ColorMatrixFilter*>(effects.filter.get()))
        recolor(filter->matrix());

    const std::optional<Blurring> blurring = blurringOf(effects.filter.get());
    std::optional<Mask> mask = maskOf(object);
    // Not together with a blur: the mask has to cut the object before it is blurred, while a clip
    // would cut the blurred result.
    if (mask && !effects.maskInverted && !blurring && clipTo(*mask)) {
        // Nothing can show through an empty clip. Going on would be wrong, too, as an empty
        // rectangle may get the number 0, which stands for no clip.
        if (frame_.clips[frame_.styles[state_.style].clip].empty()) return;
        mask.reset();
    }
    // While something still moves in it, a picture would only cost more.
    const bool rests = effects.still && object.changedAt_ < Changes::now;

    if (mask || blurring || rests) {
        drawAsPicture(object, mask, blurring);
    } else {
        object.paint(*this);
    }
}

void Painter::recolor(const ColorMatrix& matrix) {
    state_.style = styleWith([&](GpuStyle& style) {
        // The inner matrix is applied first and the outer one to its result, so nested filters add
        // up.
        const ColorMatrix outer = frame_.recolors[style.recolor];
        style.recolor = numberOf(frame_.recolors, matrix.then(outer));
        style.program = GpuProgram::recolor;
    });
}

void Painter::drawAsPicture(DisplayObject& object, const std::optional<Mask>& mask,
                            const std::optional<Blurring>& blurring) {
    DisplayObject::Effects& effects = *object.effects_;
    // What lies beside the view reaches into it when it is blurred.
    const double reach = blurring ? 2 * std::max(blurring->amount.x, blurring->amount.y) : 0;
    // With a blur of 5 pixels the reach is 10, and the view grows by 12 on each side.
    const Rect seen = wholePixels(open_.back().region, reach + 2);
    // The margin leaves a clear rim around the object, which `blurredAlong` relies on.
    const Rect bounds = wholePixels(object.contentBounds(*state_.matrix, Extent::drawn), 1);
    if (!bounds.intersects(seen)) return;
    render(effects.content, object, *state_.matrix, bounds.intersection(seen));

    if (mask) {
        // What lies outside the mask's own rectangle is known without a picture.
        const Rect maskBounds = wholePixels(mask->shape.contentBounds(mask->matrix, Extent::drawn), 1)
                                    .intersection(effects.content.region);
        // Without any overlap a normal mask hides everything, while an inverted one hides nothing.
        if (maskBounds.empty() && !effects.maskInverted) return;
        if (!maskBounds.empty()) render(effects.maskPicture, mask->shape, mask->matrix, maskBounds);
    }

    if (blurring) {
        // Cut first and blurred afterwards, so that the mask's edge becomes soft as well.
        if (mask) cutContent(effects);
        drawBlurred(effects, *blurring);
    } else if (mask) {
        drawMasked(effects.content, effects.maskPicture, effects.maskInverted);
    } else {
        // Each texel falls on one pixel, so no smoothing is needed. The outer alpha comes in only
        // here and fades the picture as a whole, so overlapping parts do not show through each
        // other.
        screenQuad(effects.content, material(effects.content.texture.get(), false),
                   packed(1, 1, 1, state_.alpha));
    }
}

void Painter::cutContent(DisplayObject::Effects& effects) {
    Picture cut = effects.content;
    // The masked drawing reads the old texture, so it needs another one to write to.
    cut.texture = std::make_shared<GpuTexture>(cut.texture->width, cut.texture->height);
    const State outer = state_;
    state_ = State{};
    beginPass(cut.texture, cut.region);
    drawMasked(effects.content, effects.maskPicture, effects.maskInverted);
    endPass();
    state_ = outer;
    // The pass just made still reads this texture when the frame is drawn.
    frame_.replaced.push_back(effects.content.texture);
    effects.content = cut;
    // A part of the object is missing in them now, so the next drawing makes both anew.
    effects.content.at = 0;
    // `blur` comes next and takes 0 as a sign to start afresh. Comparing the two times would not
    // do, since both are 0 now.
    effects.blurred.at = 0;
}

std::optional<Painter::Mask> Painter::maskOf(const DisplayObject& object) const {
    const DisplayObject::Effects& effects = *object.effects_;
    if (!effects.mask) return {};
    DisplayObject& shape = *effects.mask;
    if (effects.maskSpace == MaskSpace::own)
        return Mask{shape, shape.transformationMatrix().then(*state_.matrix)};
    // The state's matrix already includes the object's own. Undoing that leaves the parent's: with
    // the object at 10 and the state at 110, the parent is at 100.
    const Matrix parentMatrix = object.transformationMatrix().inverse().then(*state_.matrix);
    // A mask that hangs elsewhere on the same stage keeps its place there. Any other is placed as
    // if it were in the object's parent.
    const bool isElsewhere =
        shape.parent_ && shape.parent_ != object.parent_ && shape.stage_ && shape.stage_ == object.stage_;
    const Matrix inParent = isElsewhere ? shape.matrixTo(object.parent_) : shape.transformationMatrix();
    return Mask{shape, inParent.then(parentMatrix)};
}

// The amounts are in pixels of the surface: a blur of 4 at scale 2 gives 8. A filter without
// visible effect, or none, gives nothing, which spares the object a picture.
std::optional<Painter::Blurring> Painter::blurringOf(const Filter* filter) const {
    const Point scale = scaleOf(*state_.matrix);
    if (const auto* blur = dynamic_cast<const BlurFilter*>(filter)) {
        // Negative amounts count as 0, so one axis can be blurred alone.
        const double x = std::max(blur->blurX(), 0.0), y = std::max(blur->blurY(), 0.0);
        if (x > 0 || y > 0) return Blurring{{x * scale.x, y * scale.y}, nullptr};
    }
    if (const auto* glow = dynamic_cast<const GlowFilter*>(filter)) {
        if (glow->alpha() > 0) return Blurring{{glow->blur() * scale.x, glow->blur() * scale.y}, glow};
    }
    return {};
}

void Painter::drawBlurred(DisplayObject::Effects& effects, const Blurring& blurring) {
    blur(effects, effects.content, blurring.amount);
    // Only after `blur`, which may have put another texture there.
    GpuMaterial blurred = material(effects.blurred.texture.get());
    const std::uint32_t plain = packed(1, 1, 1, state_.alpha);
    const GlowFilter* const glow = blurring.glow;
    if (!glow) return screenQuad(effects.blurred, blurred, plain);

    GpuExtra strength;
    strength.strength = static_cast<float>(glow->alpha());
    blurred.style = styleWith(GpuProgram::glow, strength);
    const Point scale = scaleOf(*state_.matrix);
    // The glow is the blurred shape in one colour, with the sharp object on top. Its offset is
    // scaled but not turned, so it keeps its direction when the object rotates.
    screenQuad(effects.blurred, blurred, packed(glow->color(), 0xFFFFFF, state_.alpha),
               {glow->offsetX() * scale.x, glow->offsetY() * scale.y});
    screenQuad(effects.content, material(effects.content.texture.get()), plain);
}

// Turns a mask into a clip if it is an opaque, untextured `Quad` without a mask of its own,
// standing upright or turned by right angles. Otherwise it changes nothing and returns false, and
// the mask needs a picture.
bool Painter::clipTo(const Mask& mask) {
    const auto* quad = dynamic_cast<const Quad*>(&mask.shape);
    if (!quad || quad->texture() || quad->alpha() < 1 || (quad->effects_ && quad->effects_->mask))
        return false;
    const Matrix& matrix = mask.matrix;
    const bool upright = (matrix.b == 0 && matrix.c == 0) || (matrix.a == 0 && matrix.d == 0);
    if (!upright) return false;
    const Rect area = quad->contentBounds(matrix, Extent::drawn);
    // Both edges are rounded, not the width: from 0.4 to 10.6 gives 0 to 11. Neighbouring clips
    // thus meet without a gap.
    Rect clip{std::round(area.x), std::round(area.y), 0, 0};
    clip.width = std::round(area.right()) - clip.x;
    clip.height = std::round(area.bottom()) - clip.y;
    state_.style = styleWith([&](GpuStyle& style) {
        // A clip can only shrink the one around it; the outermost is bounded by the region of the
        // open pass.
        const Rect outer = style.clip ? frame_.clips[style.clip] : open_.back().region;
        style.clip = numberOf(frame_.clips, clip.intersection(outer));
    });
    return true;
}

// Whether the picture can serve again, perhaps moved. It must be no older than the object's last
// change, have the same matrix apart from the shift, and cover what is wanted. Nothing in it
// changes unless all of this holds.
bool Painter::reuse(Picture& picture, const DisplayObject& object, const Matrix& matrix, const Rect& wanted) {
    // From 10 to 13 the picture just moves by 3 pixels. From 10 to 13.5 its pixels would fall
    // between those of the surface, so it is made anew.
    const auto whole = [](double move) { return std::abs(move - std::round(move)) < 0.01; };
    const double right = matrix.tx - picture.matrix.tx, down = matrix.ty - picture.matrix.ty;
    Matrix moved = picture.matrix;
    moved.tx = matrix.tx;
    moved.ty = matrix.ty;
    const bool shows = picture.texture && picture.texture->usable && picture.at >= object.changedAt_ &&
                       picture.at >= Changes::pictures && moved == matrix && whole(right) && whole(down);
    if (!shows) return false;
    Rect region = picture.region;
    region.x += std::round(right);
    region.y += std::round(down);
    // The picture may hold only the part that was in view earlier.
    if (!covers(region, wanted)) return false;
    picture.region = region;
    picture.matrix = matrix;
    return true;
}

// Brings the picture up to date, in a pass of its own if it cannot be reused. The matrix is a copy
// because `state_` points to it while the object is painted.
void Painter::render(Picture& picture, DisplayObject& object, Matrix matrix, const Rect& wanted) {
    if (reuse(picture, object, matrix, wanted)) return;
    // All of it, so that it can move about without being drawn again, unless that would be far too much.
    Rect region = wholePixels(object.contentBounds(matrix, Extent::drawn), 1);
    const Rect view = open_.back().region;
    // For a view of 800 by 600 a picture may have up to 960000 pixels; beyond that only the wanted
    // part is kept.
    if (region.width * region.height > 2 * view.width * view.height || region.width > largestPicture ||
        region.height > largestPicture) {
        region = wanted;
    }
    const int width = static_cast<int>(region.width), height = static_cast<int>(region.height);
    if (!picture.texture || !picture.texture->usable || picture.texture->width != width ||
        picture.texture->height != height) {
        // Quads added earlier in this frame may still point to the old texture. Here it can also
        // be null, when there was no picture yet.
        frame_.replaced.push_back(picture.texture);
        picture.texture = std::make_shared<GpuTexture>(width, height);
    }
    picture.region = region;
    picture.matrix = matrix;
    picture.at = Changes::urgent();

    const State outer = state_;
    // The picture must not take on the alpha, clip or blend of the place where it is shown, since
    // it is kept for later frames.
    state_ = State{};
    state_.matrix = &matrix;
    beginPass(picture.texture, region);
    // A mask comes here without passing through `draw`, so its own alpha and effects are applied
    // at this point.
    if (object.maskFor_) {
        state_.alpha = object.alpha_;
        if (object.effects_) {
            drawWithEffects(object);
        } else {
            object.paint(*this);
        }
    } else {
        object.paint(*this);
    }
    endPass();
    state_ = outer;
}

void Painter::blur(DisplayObject::Effects& effects, const Picture& content, Point blur) {
    Picture& result = effects.blurred;
    // The former result serves again if it is not older than the content and was blurred by the
    // same amount.
    if (result.texture && result.texture->usable && result.at != 0 && result.at >= content.at &&
        effects.blur == blur) {
        // Only moved since.
        result.region.x += content.matrix.tx - result.matrix.tx;
        result.region.y += content.matrix.ty - result.matrix.ty;
        result.matrix = content.matrix;
        return;
    }
    const State outer = state_;
    state_ = State{};
    Picture blurred = content;
    // First across, then down, each in a pass that reads the result of the one before. The texture
    // in between is kept alive by its pass. If neither amount is above 0, as a glow allows, the
    // result shares the content's texture.
    if (blur.x > 0) blurred = blurredAlong(blurred, true, blur.x);
    if (blur.y > 0) blurred = blurredAlong(blurred, false, blur.y);
    state_ = outer;
    frame_.replaced.push_back(result.texture);
    result = blurred;
    result.at = Changes::urgent();
    effects.blur = blur;
}

Painter::Picture Painter::blurredAlong(const Picture& from, bool across, double amount) {
    Picture to = from;
    // An amount of 3 widens the region by 6 on both sides with a sigma of 2.4, so the fading ends
    // 2.5 sigmas out.
    const double reach = std::ceil(2 * amount);
    to.region.x -= across ? reach : 0;
    to.region.width += across ? 2 * reach : 0;
    to.region.y -= across ? 0 : reach;
    to.region.height += across ? 0 : 2 * reach;
    to.texture =
        std::make_shared<GpuTexture>(static_cast<int>(to.region.width), static_cast<int>(to.region.height));
    GpuExtra step;
    step.stepX = across ? static_cast<float>(1 / from.region.width) : 0;
    step.stepY = across ? 0 : static_cast<float>(1 / from.region.height);
    step.sigma = static_cast<float>(0.8 * amount);
    GpuMaterial blurred = material(from.texture.get());
    blurred.style = styleWith(GpuProgram::blur, step);
    beginPass(to.texture, to.region);
    // The texture's clear rim is drawn out over what lies beyond it.
    GpuVertex* v = quads(1, blurred, white);
    const Rect& r = to.region;
    // The new region is larger than the old texture, so the coordinates go beyond 0 and 1: 100
    // pixels widened by 6 on each side run from -0.06 to 1.06.
    const auto u = [&](double x) { return static_cast<float>((x - from.region.x) / from.region.width); };
    const auto w = [&](double y) { return static_cast<float>((y - from.region.y) / from.region.height); };
    int corner = 0;
    for (const double y : {r.y, r.bottom()}) {
        for (const double x : {r.x, r.right()})
            v[corner++] = {static_cast<float>(x), static_cast<float>(y), u(x), w(y), white};
    }
    endPass();
    return to;
}

void Painter::drawMasked(const Picture& content, const Picture& mask, bool inverted) {
    GpuMaterial masked = material(content.texture.get());
    GpuExtra cut;
    cut.inverted = inverted;
    // Without a mask picture the content's texture stands in, with a region so far away that no
    // pixel of the content lies in the mask.
    cut.mask = mask.texture ? mask.texture.get() : content.texture.get();
    cut.maskRegion = mask.texture ? mask.region : Rect{-1e6, -1e6, 1, 1};
    masked.style = styleWith(GpuProgram::masked, cut);
    screenQuad(content, masked, packed(1, 1, 1, state_.alpha));
}

// Opens a pass inside the current one; a null target is the surface. Each call needs its
// `endPass`.
void Painter::beginPass(std::shared_ptr<GpuTexture> target, const Rect& region) {
    if (target && !target->usable) target->create();
    open_.push_back({std::move(target), region, {}});
    // A batch is an unbroken run of quads. If the outer pass has used quads 0 to 4 and this one
    // takes 5 and 6, the outer one must go on at 7 with a new batch, which is why `endPass` clears
    // this as well.
    batch_ = nullptr;
}

void Painter::endPass() {
    frame_.passes.push_back(std::move(open_.back()));
    open_.pop_back();
    batch_ = nullptr;
}

// Picture regions are already in pixels of the surface, so no matrix is applied.
void Painter::screenQuad(const Picture& picture, const GpuMaterial& material, std::uint32_t color,
                         Point offset) {
    GpuVertex* v = quads(1, material, color);
    const auto left = static_cast<float>(picture.region.x + offset.x);
    const auto top = static_cast<float>(picture.region.y + offset.y);
    const auto right = static_cast<float>(picture.region.right() + offset.x);
    const auto bottom = static_cast<float>(picture.region.bottom() + offset.y);
    v[0] = {left, top, 0, 0, color};
    v[1] = {right, top, 1, 0, color};
    v[2] = {left, bottom, 0, 1, color};
    v[3] = {right, bottom, 1, 1, color};
}

void Painter::meshAt(const Mesh& mesh, const Matrix& m, Rgb tint) {
    const Mesh::Look& look = mesh.look_;
    // Null pixels mean plain colours and are drawn; a texture whose pixels are gone is not.
    if (look.pixels && !look.pixels->usable) return;
    if (!look.plain) return corners(mesh, m, tint);
    const std::uint32_t color = packed(look.color, tint, state_.alpha);
    GpuVertex* out = quads(1, material(look.pixels, look.smooth), color);
    const auto a = static_cast<float>(m.a), b = static_cast<float>(m.b), c = static_cast<float>(m.c),
               d = static_cast<float>(m.d), tx = static_cast<float>(m.tx), ty = static_cast<float>(m.ty);
    // The two sides of the rectangle as the matrix turns them. Their sums give all four corners
    // without transforming each one.
    const float rightX = a * look.width, rightY = b * look.width, downX = c * look.height,
                downY = d * look.height;
    out[0] = {tx, ty, look.left, look.top, color};
    out[1] = {tx + rightX, ty + rightY, look.right, look.top, color};
    out[2] = {tx + downX, ty + downY, look.left, look.bottom, color};
    out[3] = {tx + rightX + downX, ty + rightY + downY, look.right, look.bottom, color};
}

void Painter::corners(const Mesh& mesh, const Matrix& m, Rgb tint) {
    const Mesh::Look& look = mesh.look_;
    const GpuMaterial material = this->material(look.pixels, look.smooth);
    const std::uint32_t color = packed(look.color, tint, state_.alpha);
    // The corners' 0 to 1 covers only the texture's part of the pixels: between 0.5 and 0.75, a u
    // of 0.5 lands at 0.625.
    const float wide = look.right - look.left, high = look.bottom - look.top;
    const auto corner = [&](GpuVertex& out, const MeshVertex& in) {
        const Point at = m({in.x, in.y});
        out = {static_cast<float>(at.x), static_cast<float>(at.y), look.left + in.u * wide,
               look.top + in.v * high, color};
        if (in.color == white) return;
        // A corner has red in its lowest byte, while `Rgb` has it in the highest: 0xFF0000FF
        // becomes 0xFF0000.
        const Color own =
            Color::of((in.color & 0xFFU) << 16 | (in.color & 0xFF00U) | (in.color >> 16 & 0xFFU));
        const Color all = Color::of(look.color), more = Color::of(tint);
        out.color = packed(own.red * all.red * more.red, own.green * all.green * more.green,
                           own.blue * all.blue * more.blue, state_.alpha * (in.color >> 24) / 255.0);
    };
    if (mesh.triangles_.empty()) {
        const std::size_t count = mesh.vertices_.size() / 4;
        // The colours of the corners are not known yet, so the batch counts as tinted.
        GpuVertex* out = quads(count, material, manyColors);
        for (std::size_t i = 0; i < count * 4; ++i) corner(out[i], mesh.vertices_[i]);
        return;
    }
    // A triangle is a quad whose last corner stands twice.
    const std::size_t count = mesh.triangles_.size() / 3;
    GpuVertex* out = quads(count, material, manyColors);
    for (std::size_t i = 0; i < count; ++i, out += 4) {
        for (std::size_t k = 0; k < 4; ++k)
            corner(out[k], mesh.vertices_[mesh.triangles_[i * 3 + std::min<std::size_t>(k, 2)]]);
    }
}

void Painter::picture(const Texture& texture, const Rect& place, Rgb color, Smoothing smoothing) {
    if (!texture.usable()) return;
    const std::uint32_t shade = packed(color, 0xFFFFFF, state_.alpha);
    // The corners follow in the order upper left, upper right, lower left, lower right, which all
    // quads share.
    GpuVertex* v = quads(1, material(texture.gpu_.get(), smoothing != Smoothing::none), shade);
    const auto corner = [&](double x, double y, float u, float w) {
        const Point at = (*state_.matrix)({x, y});
        *v++ = {static_cast<float>(at.x), static_cast<float>(at.y), u, w, shade};
    };
    corner(place.x, place.y, texture.left_, texture.top_);
    corner(place.right(), place.y, texture.right_, texture.top_);
    corner(place.x, place.bottom(), texture.left_, texture.bottom_);
    corner(place.right(), place.bottom(), texture.right_, texture.bottom_);
}

void Painter::rectangle(const Rect& place, Rgb color) {
    const std::uint32_t shade = packed(color, 0xFFFFFF, state_.alpha);
    GpuVertex* v = quads(1, material(nullptr), shade);
    for (const double y : {place.y, place.bottom()}) {
        for (const double x : {place.x, place.right()}) {
            const Point at = (*state_.matrix)({x, y});
            *v++ = {static_cast<float>(at.x), static_cast<float>(at.y), 0, 0, shade};
        }
    }
}

void Painter::particle(const Texture& texture, Point center, double size, double rotation, const Color& color,
                       GpuBlend blend) {
    GpuMaterial look = material(texture.gpu_.get());
    look.style = styleWith([&](GpuStyle& style) { style.blend = blend; });
    const std::uint32_t shade = packed(color.red, color.green, color.blue, color.alpha * state_.alpha);
    GpuVertex* v = quads(1, look, shade);
    // `size` is the length of the longer side: a texture of 64 by 32 at size 20 is drawn 20 by 10,
    // with 10 and 5 as the halves.
    const double longer = std::max(texture.width(), texture.height());
    const double wide = size * texture.width() / longer / 2, high = size * texture.height() / longer / 2;
    const double cosine = rotation == 0 ? 1 : std::cos(rotation),
                 sine = rotation == 0 ? 0 : std::sin(rotation);
    const auto corner = [&](double x, double y, float u, float w) {
        // Turned about its centre first and only then moved by the state's matrix.
        const Point at =
            (*state_.matrix)({center.x + x * cosine - y * sine, center.y + x * sine + y * cosine});
        *v++ = {static_cast<float>(at.x), static_cast<float>(at.y), u, w, shade};
    };
    corner(-wide, -high, texture.left_, texture.top_);
    corner(wide, -high, texture.right_, texture.top_);
    corner(-wide, high, texture.left_, texture.bottom_);
    corner(wide, high, texture.right_, texture.bottom_);
}

}  // namespace platform
