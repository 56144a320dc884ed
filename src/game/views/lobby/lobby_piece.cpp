/*
 * Gives the lobby's features their common tools: they find parts of the shared layout by path,
 * show or fill them, and turn them into buttons whose actions run only while userControlEnable()
 * is true.
 */
#include "game/views/lobby/lobby_piece.h"

#include <utility>

#include "game/views/widgets/living.h"
#include "platform/scene/renderer.h"
#include "tarvex/framework/render/views/text.h"

namespace game {

using platform::Callback;
using platform::DisplayObject;
using platform::Event;

LobbyPiece::LobbyPiece(LobbyGUI& gui) : gui_(&gui), layout_(gui.layout_) {}

void LobbyPiece::show(std::string_view path, bool shown) const {
    part<DisplayObject>(path).setVisible(shown);
    if (gui_) gui_->closeGaps();
}

void LobbyPiece::setText(std::string_view path, std::string text) const {
    part<tarvex::Text2D>(path).setText(std::move(text));
}

void LobbyPiece::add(const platform::Ref<DisplayObject>& view) const {
    // The view is entered in each frame of the layout; entered in one alone, it would belong to
    // that frame only.
    for (int frame = 0; frame < layout_->totalFrames(); ++frame) layout_->addChildToFrame(view, frame);
}

void LobbyPiece::onTap(std::string_view path, const Callback<>& action) { onTap(part(path), action); }

void LobbyPiece::onTap(DisplayObject& button, const Callback<>& action) {
    // The lock is asked at the tap, not when the button is made, so a button made while input is
    // off works later.
    const auto act = [action] {
        if (CommonProxy::userControlEnable()) action();
    };
    makeButton(button, {this, act});
}

void LobbyPiece::onPress(std::string_view path, const Callback<>& action) {
    DisplayObject& button = part(path);
    // No action is given here, because the listener below acts on `began`.
    makeButton(button, {});
    const auto onTouch = [action, &button](const Event& event) {
        const platform::Touch* const touch = event.touch(button, platform::TouchPhase::began);
        if (touch && CommonProxy::userControlEnable() && platform::Renderer::current()->press(*touch))
            action();
    };
    button.addEventListener(Event::touched, {this, onTouch});
}

}  // namespace game
