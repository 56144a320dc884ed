#pragma once

#include <cstdint>

#include "platform/facade/facade.h"
#include "platform/scene/event.h"

namespace game {

/// Who taps while a ceremony runs, or while his input is off, wants to go on: the game then runs four steps
/// where it ran one, until no ceremony is left, or there is something to read. Nothing is skipped, so each
/// order and each end stays as it is. It only looks on: the tap does what it does without it, and one that a
/// button takes hurries nothing. Nor does a single one that only brings on what there is to watch.
class HurryMediator final : public platform::Mediator {
public:
    void onRegister() override;

private:
    void onTouch(const platform::Event& event);
    void onFrame();

    bool watches_ = false;  // in the last frame there was something to watch
    bool wantsOn_ = false;  // so it was when his finger came down, or he taps along
    std::int64_t tappedAt_ = 0;
};

}  // namespace game
