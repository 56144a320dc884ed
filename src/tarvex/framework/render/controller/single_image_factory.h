#pragma once

#include <string>

#include "tarvex/framework/render/controller/definition_requests.h"

namespace tarvex {

/// Makes the texture and the blueprint of one picture file: a texture of its own, or one in the group that
/// the request names.
class SingleImageFactory : public BaseFactory {
public:
    void build(const FactoryVO& request) override;

protected:
    std::string contentGroup_;

private:
    /// Where the raster is kept for later; nowhere when empty.
    virtual std::string rasterGroup() const { return {}; }

    void onContent(const Result& result) { rasterize(result.data()); }
    void rasterize(const platform::Body& content);
    void onRaster(const Result& result);
    void onTexture();
    void finish();

    std::string link_;
};

/// The same for a particle effect.
class ParticleFactory final : public SingleImageFactory {
    std::string rasterGroup() const override { return contentGroup_; }
};

}  // namespace tarvex
