/*
 * Shows drawing speed, draw calls and texture memory on a dark plate. The display is on the
 * renderer's clock only while it is on the stage, and the clock's calls make it renew the text at
 * most twice a second.
 */
#include "platform/scene/stats.h"

#include <cmath>

#include "platform/core/clock.h"
#include "platform/scene/mesh.h"
#include "platform/scene/renderer.h"
#include "platform/scene/text.h"

namespace platform {

namespace {

constexpr double plateWidth = 250, plateHeight = 26, every = 500;

TextFormat small(const std::string& font) {
    TextFormat format;
    format.font = font;
    format.size = 17;
    format.color = 0xFFFFFF;
    return format;
}

}  // namespace

StatsDisplay::StatsDisplay(Renderer& renderer, const std::string& font)
    : renderer_(&renderer), text_(make<TextField>("…", plateWidth, plateHeight, small(font))) {
    const auto plate = make<Quad>(plateWidth, plateHeight, 0x000000u);
    plate->setAlpha(0.6);
    addChild(plate);
    addChild(text_);
    setTouchGroup(true);
}

void StatsDisplay::onAddedToStage() {
    if (renderer_) renderer_->clock().add(this);
}

void StatsDisplay::onRemovedFromStage() {
    if (renderer_) renderer_->clock().remove(this);
}

void StatsDisplay::advanceTime(double) {
    // Measured in real time, not with the seconds handed in, which the renderer caps.
    const double now = Clock::realMs();
    if (!renderer_ || now - since_ < every) return;
    const int drawn = renderer_->drawings() - drawings_;
    // Rounded up to whole megabytes: a single byte already shows as 1.
    const auto megabytes = (Texture::gpuMemoryUsed() + (1 << 20) - 1) >> 20;
    // 30 drawings in 500 ms give 30 * 1000 / 500 = 60.
    text_->setText(std::to_string(std::lround(drawn * 1000 / (now - since_))) + " fps   " +
                   std::to_string(renderer_->drawCount()) + " draws   " + std::to_string(megabytes) + " MB");
    since_ = now;
    drawings_ += drawn;
}

}  // namespace platform
