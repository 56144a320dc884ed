#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "platform/scene/display_object.h"
#include "platform/scene/texture.h"

namespace platform {

enum class Smoothing : std::uint8_t { none, bilinear };

/// A corner of a mesh: its place, its place in the texture (0…1), its colour as red, green, blue, alpha
/// bytes.
struct MeshVertex {
    float x = 0;
    float y = 0;
    float u = 0;
    float v = 0;
    std::uint32_t color = 0xFFFFFFFF;
};

/// Coloured, textured triangles.
class Mesh : public DisplayObject {
public:
    /// `triangles` holds three indices for each.
    Mesh(std::vector<MeshVertex> vertices, std::vector<std::uint16_t> triangles,
         Ref<Texture> texture = nullptr);

    /// Null: the plain colours.
    const Ref<Texture>& texture() const { return texture_; }
    void setTexture(Ref<Texture> texture);
    Smoothing smoothing() const { return look_.smooth ? Smoothing::bilinear : Smoothing::none; }
    void setSmoothing(Smoothing smoothing);

    /// Multiplied into the colours of the corners.
    Rgb color() const { return look_.color; }
    void setColor(Rgb color);

    const std::vector<MeshVertex>& vertices() const { return vertices_; }
    void setGeometry(std::vector<MeshVertex> vertices, std::vector<std::uint16_t> triangles);

    DisplayObject* hitTest(Point local) override;

protected:
    Mesh() = default;
    Rect contentBounds(const Matrix& toSpace, Extent extent) const override;
    void paint(Painter& painter) override;

    /// Of the rectangle that the first four corners are, in its own coordinates; the scale stays.
    void setSize(double width, double height);
    void makeRectangle();

private:
    friend class Painter;
    friend class Image;
    friend class Quad;

    /// All that a drawing needs for a whole picture on a rectangle, which nearly every mesh is.
    struct Look {
        const GpuTexture* pixels = nullptr;
        float left = 0, top = 0, right = 1, bottom = 1;  // in the pixels
        float width = 0, height = 0;
        Rgb color = 0xFFFFFF;
        bool smooth = true;
        bool plain = false;  // false: see the corners
    };
    Look look_;
    Ref<Texture> texture_;
    std::vector<MeshVertex> vertices_;
    std::vector<std::uint16_t> triangles_;  // empty: each four corners are a quad (0 1 / 2 3)
};

/// A texture on a rectangle, at first of the texture's size.
class Image : public Mesh {
public:
    explicit Image(Ref<Texture> texture);
    /// The rectangle takes the size of the texture, which another texture does not do by itself.
    void readjustSize();
    using Mesh::setSize;
};

/// A rectangle of one colour.
class Quad : public Mesh {
public:
    Quad(double width, double height, Rgb color = 0xFFFFFF);
    using Mesh::setSize;
};

/// Several meshes shown as one object, each at its own place in it. The batch holds them and shows them as
/// they are now: a later change of a mesh can be seen.
class MeshBatch : public DisplayObject {
public:
    MeshBatch() = default;
    ~MeshBatch() override;

    void addMesh(const Ref<Mesh>& mesh);
    void clear();

    /// Multiplied into the colours of all meshes.
    virtual Rgb color() const { return color_; }
    virtual void setColor(Rgb color);

    DisplayObject* hitTest(Point local) override;
    void dispose() override;

protected:
    Rect contentBounds(const Matrix& toSpace, Extent extent) const override;
    void paint(Painter& painter) override;

private:
    std::vector<Ref<Mesh>> meshes_;
    Rgb color_ = 0xFFFFFF;
};

}  // namespace platform
