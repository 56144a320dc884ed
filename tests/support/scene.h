/*
 * Runs a stage of 650 by 1156 by hand: the renderer lives as long as the object, and steps moves
 * it on by sixtieths of a second.
 */
#pragma once

#include "platform/scene/renderer.h"
#include "platform/tween/tween.h"
#include "tarvex/framework/render/views/view.h"

namespace tarvex {

/// A running stage without a GPU.
struct Scene {
    const platform::Ref<platform::Renderer> renderer = platform::make<platform::Renderer>(
        [] { return platform::make<Sprite2D>(); }, platform::Rect{0, 0, 650, 1156});

    Scene() { renderer->start(); }
    ~Scene() { renderer->dispose(); }

    void add(const platform::Ref<platform::DisplayObject>& view) { renderer->root()->addChild(view); }
    void steps(int count) {
        for (int i = 0; i < count; ++i) {
            // Touches go first, so that the tweens and views of this step already meet them.
            renderer->deliverTouches();
            platform::Tween::advance(1.0 / 60);
            renderer->advance(1.0 / 60);
        }
    }
    void touch(platform::TouchPhase phase, platform::Point place, int finger = 1) {
        renderer->touch(finger, phase, place);
        steps(1);
    }
};

}  // namespace tarvex
