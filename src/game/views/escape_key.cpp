#include "game/views/escape_key.h"

#include <algorithm>

#include "platform/scene/renderer.h"
#include "tarvex/framework/common/root_stage_mediator.h"

namespace game {

using platform::DisplayObject;
using platform::Point;
using platform::Renderer;
using platform::TouchPhase;

namespace {

constexpr int escape = 27;
constexpr int finger = 1000;  // none of a hand
constexpr std::string_view waysOut[]{"btnClose", "btnExit", "btnWorld"};

Point middleOf(const DisplayObject& view) {
    const platform::Rect place = view.getBounds(nullptr);
    return {place.x + place.width / 2, place.y + place.height / 2};
}

bool canBeTapped(const DisplayObject& button) {
    const DisplayObject* hit = Renderer::current()->stage()->hitTest(middleOf(button));
    while (hit && hit != &button) hit = hit->parent();
    return hit;
}

/// The frontmost that a finger can reach, or null.
const DisplayObject* wayOut(const DisplayObject& within) {
    if (!within.visible()) return nullptr;
    if (std::ranges::find(waysOut, within.name()) != std::end(waysOut))
        return canBeTapped(within) ? &within : nullptr;
    const auto* group = dynamic_cast<const platform::Container*>(&within);
    if (!group) return nullptr;
    const auto children = group->children();
    for (auto child = children.rbegin(); child != children.rend(); ++child) {
        if (const DisplayObject* found = wayOut(**child)) return found;
    }
    return nullptr;
}

}  // namespace

void EscapeKeyMediator::onRegister() {
    view().get<tarvex::RootStageMediator>()->stage().keyDown.add({this, &EscapeKeyMediator::onKey});
}

void EscapeKeyMediator::onKey(const platform::KeyPress& press) {
    Renderer* const renderer = Renderer::current();
    const DisplayObject* const button =
        press.keyCode == escape && renderer ? wayOut(*renderer->stage()) : nullptr;
    if (!button) return;
    const Point place = middleOf(*button);
    const platform::Rect& window = renderer->viewport();
    const Point pixel{window.x + place.x * window.width / renderer->stageWidth(),
                      window.y + place.y * window.height / renderer->stageHeight()};
    renderer->touch(finger, TouchPhase::began, pixel);
    renderer->touch(finger, TouchPhase::ended, pixel);
}

}  // namespace game
