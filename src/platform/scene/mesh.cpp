/*
 * Keeps the corners, triangles and texture of drawable shapes and hands them to the painter. While
 * `look_.plain` is set, the painter draws a rectangle from `look_` alone; `setGeometry` clears it,
 * and from then on the corners count. `setSize` keeps both in step, because bounds and hit tests
 * read the corners even then. A batch takes meshes out of their former place and notes itself in
 * their `shownBy_`, which it must take back before it lets go of them.
 */
#include "platform/scene/mesh.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "platform/scene/painter.h"

namespace platform {

Mesh::Mesh(std::vector<MeshVertex> vertices, std::vector<std::uint16_t> triangles, Ref<Texture> texture) {
    setTexture(std::move(texture));
    setGeometry(std::move(vertices), std::move(triangles));
}

void Mesh::setGeometry(std::vector<MeshVertex> vertices, std::vector<std::uint16_t> triangles) {
    // Only whole triangles between corners that are there.
    std::size_t good = 0;
    // An incomplete end is left out: of 7 indices only 0 to 5 are looked at. Good triangles move
    // to the front, and as `good` never passes `i`, none is overwritten before it is read.
    for (std::size_t i = 0; i + 2 < triangles.size(); i += 3) {
        if (std::max({triangles[i], triangles[i + 1], triangles[i + 2]}) >= vertices.size()) continue;
        std::copy_n(triangles.begin() + static_cast<std::ptrdiff_t>(i), 3,
                    triangles.begin() + static_cast<std::ptrdiff_t>(good));
        good += 3;
    }
    triangles.resize(good);
    // No triangles, also when all were dropped above, means quads of four corners, so 10 corners
    // shrink to 8.
    if (triangles.empty()) vertices.resize(vertices.size() / 4 * 4);
    look_.plain = false;
    vertices_ = std::move(vertices);
    triangles_ = std::move(triangles);
    markChanged();
}

void Mesh::setTexture(Ref<Texture> texture) {
    const auto shown = [this] {
        return std::tuple(look_.pixels, look_.left, look_.top, look_.right, look_.bottom);
    };
    // These are copies of the values, so they can still be compared after the texture has changed.
    const auto former = shown();
    texture_ = std::move(texture);
    look_.pixels = texture_ ? texture_->gpu_.get() : nullptr;
    look_.left = texture_ ? texture_->left_ : 0;
    look_.top = texture_ ? texture_->top_ : 0;
    // With 0 and 1 as edges, the corners' own u and v go through unchanged.
    look_.right = texture_ ? texture_->right_ : 1;
    look_.bottom = texture_ ? texture_->bottom_ : 1;
    // Many frames of a clip share one place on the sheet.
    if (shown() != former) markChanged();
}

void Mesh::setSmoothing(Smoothing smoothing) {
    look_.smooth = smoothing != Smoothing::none;
    markChanged();
}

void Mesh::setColor(Rgb color) {
    // The top byte is dropped before comparing, so 0xFF102030 and 0x102030 are the same colour.
    if (look_.color == (color & 0xFFFFFF)) return;
    look_.color = color & 0xFFFFFF;
    markChanged();
}

DisplayObject* Mesh::hitTest(Point local) {
    return contentBounds(Matrix{}, Extent::layout).contains(local) ? this : nullptr;
}

// The upright box around the moved corners: 10 by 20 turned by a right angle gives 20 by 10.
// Without corners it is an empty box where the origin lands.
Rect Mesh::contentBounds(const Matrix& toSpace, Extent) const {
    if (vertices_.empty()) return {toSpace.tx, toSpace.ty, 0, 0};
    const Point first = toSpace({vertices_[0].x, vertices_[0].y});
    Point low = first, high = first;
    for (const MeshVertex& vertex : vertices_) {
        const Point at = toSpace({vertex.x, vertex.y});
        low = {std::min(low.x, at.x), std::min(low.y, at.y)};
        high = {std::max(high.x, at.x), std::max(high.y, at.y)};
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

void Mesh::paint(Painter& painter) { painter.mesh(*this); }

Image::Image(Ref<Texture> texture) {
    // The four corners must exist before `readjustSize`, which writes to them through `setSize`.
    makeRectangle();
    setTexture(std::move(texture));
    readjustSize();
}

void Image::readjustSize() {
    if (this->texture()) setSize(this->texture()->width(), this->texture()->height());
}

void Mesh::makeRectangle() {
    vertices_.resize(4);
    vertices_[1].u = vertices_[2].v = vertices_[3].u = vertices_[3].v = 1;
    look_.plain = true;
}

void Mesh::setSize(double width, double height) {
    const auto wide = static_cast<float>(width), high = static_cast<float>(height);
    // Compared as floats, since a double such as 0.1 would never equal the stored value.
    if (look_.width == wide && look_.height == high) return;
    look_.width = wide;
    look_.height = high;
    vertices_[1].x = vertices_[3].x = look_.width;
    vertices_[2].y = vertices_[3].y = look_.height;
    markChanged();
}

Quad::Quad(double width, double height, Rgb color) {
    makeRectangle();
    setSize(width, height);
    setColor(color);
}

// Meshes may outlive the batch in other hands and must not point back to it.
MeshBatch::~MeshBatch() {
    for (const Ref<Mesh>& mesh : meshes_) mesh->shownBy_ = nullptr;
}

void MeshBatch::addMesh(const Ref<Mesh>& mesh) {
    if (!mesh || std::find(meshes_.begin(), meshes_.end(), mesh) != meshes_.end()) return;
    mesh->removeFromParent();
    if (auto* former = dynamic_cast<MeshBatch*>(mesh->shownBy_)) std::erase(former->meshes_, mesh);
    mesh->shownBy_ = this;
    meshes_.push_back(mesh);
    markChanged();
}

void MeshBatch::clear() {
    for (const Ref<Mesh>& mesh : meshes_) mesh->shownBy_ = nullptr;
    meshes_.clear();
    markChanged();
}

void MeshBatch::setColor(Rgb color) {
    if (color_ == (color & 0xFFFFFF)) return;
    color_ = color & 0xFFFFFF;
    markChanged();
}

DisplayObject* MeshBatch::hitTest(Point local) {
    for (const Ref<Mesh>& mesh : meshes_) {
        const Matrix& place = mesh->transformationMatrix();
        // A mesh squeezed flat has no inverse matrix and cannot be hit.
        if (place.determinant() != 0 && mesh->hitTest(place.inverse()(local))) return this;
    }
    return nullptr;
}

void MeshBatch::dispose() {
    clear();
    DisplayObject::dispose();
}

Rect MeshBatch::contentBounds(const Matrix& toSpace, Extent extent) const {
    Rect all{toSpace.tx, toSpace.ty, 0, 0};
    for (std::size_t i = 0; i < meshes_.size(); ++i) {
        const DisplayObject& mesh = *meshes_[i];
        const Rect one = mesh.contentBounds(mesh.transformationMatrix().then(toSpace), extent);
        // The first box replaces the starting value; united with it, the box would stretch to the
        // batch's origin.
        all = i == 0 ? one : all.united(one);
    }
    return all;
}

void MeshBatch::paint(Painter& painter) {
    for (const Ref<Mesh>& mesh : meshes_) {
        if (mesh->shown()) painter.mesh(*mesh, mesh->transformationMatrix(), color_);
    }
}

}  // namespace platform
