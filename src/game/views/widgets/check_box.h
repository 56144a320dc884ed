#pragma once

#include "tarvex/framework/render/compositions/composition.h"

namespace game {

/// A composition of two frames, unchecked and checked, that a touch turns over.
class BaseCheckBox final : public platform::Object {
public:
    static constexpr int UNCHECK = 0;
    static constexpr int CHECK = 1;

    explicit BaseCheckBox(platform::Ref<tarvex::Composition2D> composition);
    bool checked() const { return checked_; }
    void setChecked(bool checked);
    void destroy() { dispose(); }

private:
    void onTouch(const platform::Event& event);

    platform::Ref<tarvex::Composition2D> composition_;
    bool checked_ = false;
};

}  // namespace game
