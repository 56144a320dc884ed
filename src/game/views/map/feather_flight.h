#pragma once

#include "platform/core/geometry.h"
#include "platform/core/guard.h"
#include "tarvex/framework/common/progress.h"
#include "tarvex/framework/render/compositions/composition.h"

namespace game {

/// Shows the feathers that a level has brought: each swells on the level's marker, then flies to the icon of
/// the repairs. It takes no input away, and may be ended at any moment.
class FeathersReceiveTween final : public platform::Object {
public:
    /// Asks for its pictures with children of `loading`.
    explicit FeathersReceiveTween(tarvex::Progress& loading);

    void start(tarvex::Composition2D& marker, int prevCount, int newCount);
    /// Something opens that they would cross: those in the air are there before it, and no others set out.
    void hurryHome();
    void dispose() override;

private:
    void swell(tarvex::Composition2D& marker, int index);
    void release(const platform::DisplayObject& star, int index);
    void fly(platform::DisplayObject* feather, int index);
    void dash(platform::DisplayObject* feather, platform::Point to, double seconds, double rotation);
    void burst(platform::Point place);
    void arrived();

    platform::Ref<tarvex::Sprite2D> layer_ = platform::make<tarvex::Sprite2D>();
    platform::Ref<tarvex::ViewDefinition> feather_;
    platform::Ref<tarvex::ViewDefinition> burst_;
    std::vector<platform::DisplayObject*> inTheAir_;
    int onTheWay_ = 0;  // also those still on the marker
    platform::Switch::Guard ceremony_;
};

}  // namespace game
