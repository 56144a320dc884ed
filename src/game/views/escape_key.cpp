/*
 * Turns the Escape key into a press of the button that a finger would find in front. onKey() hands
 * the key to leave(), which searches the stage with wayOut() and presses the first button whose
 * name is listed and whose middle canBeTapped() can hit. pressedAt_ keeps the time of the last
 * press made here, so that a key coming too soon after it is put off.
 */
#include "game/views/escape_key.h"

#include <algorithm>

#include "game/sounds/sounds.h"
#include "platform/app/timers.h"
#include "platform/core/pace.h"
#include "platform/scene/renderer.h"
#include "tarvex/framework/common/root_stage_mediator.h"
#include "tarvex/utils/components/button_component.h"

namespace game {

using platform::DisplayObject;
using platform::Pace;
using platform::Renderer;
using tarvex::ButtonComponent;

namespace {

constexpr int escape = 27;
constexpr std::string_view waysOut[]{"btnClose", "btnNo", "btnOnly", "btnExit", "btnWorld"};

bool canBeTapped(const DisplayObject& button) {
    const platform::Rect place = button.getBounds(nullptr);
    // The hit is often a part inside the button, such as its picture, so the loop climbs the
    // parents until it meets the button or runs out.
    const DisplayObject* hit =
        Renderer::current()->stage()->hitTest({place.x + place.width / 2, place.y + place.height / 2});
    while (hit && hit != &button) hit = hit->parent();
    return hit;
}

/// The frontmost that a finger can reach, or null.
ButtonComponent* wayOut(const DisplayObject& within) {
    if (!within.visible()) return nullptr;
    if (std::ranges::find(waysOut, within.name()) != std::end(waysOut)) {
        const auto* view = dynamic_cast<const tarvex::IExtendable*>(&within);
        // A listed name ends the descent. If it cannot be tapped the result is null, and the
        // caller goes on to the siblings behind it.
        return view && canBeTapped(within) ? view->getComponent<ButtonComponent>() : nullptr;
    }
    const auto* group = dynamic_cast<const platform::Container*>(&within);
    if (!group) return nullptr;
    const auto children = group->children();
    for (auto child = children.rbegin(); child != children.rend(); ++child) {
        if (ButtonComponent* found = wayOut(**child)) return found;
    }
    return nullptr;
}

}  // namespace

void EscapeKeyMediator::onRegister() {
    view().get<tarvex::RootStageMediator>()->stage().keyDown.add({this, &EscapeKeyMediator::onKey});
}

void EscapeKeyMediator::onKey(const platform::KeyPress& press) {
    if (press.keyCode == escape) leave();
}

void EscapeKeyMediator::leave() {
    // A window is still closing: who presses the key twice means what lies behind it, too.
    constexpr int closingMs = 200;
    // With a press at 1000 and the key again at 1050, the second attempt runs at about 1250, when
    // the 200 ms are over.
    if (Pace::now() - pressedAt_ < closingMs) {
        platform::Timers::after(closingMs, {this, &EscapeKeyMediator::leave});
        return;
    }
    const Renderer* const renderer = Renderer::current();
    ButtonComponent* const button = renderer ? wayOut(*renderer->stage()) : nullptr;
    if (!button) return;
    pressedAt_ = Pace::now();
    playSound(Sounds::SOUND_MAP_CLICK_BUTTON);
    button->press();
}

}  // namespace game
