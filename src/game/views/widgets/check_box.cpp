/*
 * Keeps a flag and the frame that a composition shows in step: both change together in
 * `setChecked`, which `onTouch` calls with the opposite state as soon as a touch begins, not on
 * its release.
 */
#include "game/views/widgets/check_box.h"

namespace game {

BaseCheckBox::BaseCheckBox(platform::Ref<tarvex::Composition2D> composition)
    : composition_(std::move(composition)) {
    setChecked(false);
    composition_->setUseHandCursor(true);
    composition_->addEventListener(platform::Event::touched, {this, &BaseCheckBox::onTouch});
}

void BaseCheckBox::onTouch(const platform::Event& event) {
    if (event.touch(*composition_, platform::TouchPhase::began)) setChecked(!checked_);
}

void BaseCheckBox::setChecked(bool checked) {
    checked_ = checked;
    composition_->goTo(checked ? CHECK : UNCHECK);
}

}  // namespace game
