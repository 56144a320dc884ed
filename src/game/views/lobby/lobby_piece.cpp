#include "game/views/lobby/lobby_piece.h"

#include <utility>

#include "game/views/widgets/living.h"
#include "tarvex/framework/render/views/text.h"
#include "tarvex/framework/windows/windows_manager.h"

namespace game {

using platform::Callback;
using platform::DisplayObject;
using platform::Event;
using platform::Facade;
using platform::Notification;

LobbyPiece::LobbyPiece(LobbyGUI& gui) : gui_(&gui), layout_(gui.layout_) {}

void LobbyPiece::show(std::string_view path, bool shown) const {
    part<DisplayObject>(path).setVisible(shown);
    if (gui_) gui_->closeGaps();
}

void LobbyPiece::setText(std::string_view path, std::string text) const {
    part<tarvex::Text2D>(path).setText(std::move(text));
}

void LobbyPiece::add(const platform::Ref<DisplayObject>& view) const {
    for (int frame = 0; frame < layout_->totalFrames(); ++frame) layout_->addChildToFrame(view, frame);
}

void LobbyPiece::onTap(std::string_view path, const Callback<>& action) {
    makeButton(part(path), {this, [action] {
                                if (CommonProxy::userControlEnable()) action();
                            }});
}

void LobbyPiece::onPress(std::string_view path, const Callback<>& action) {
    DisplayObject& button = part(path);
    makeButton(button, {});
    const auto onTouch = [action, &button](const Event& event) {
        if (event.touch(button, platform::TouchPhase::began) && CommonProxy::userControlEnable()) action();
    };
    button.addEventListener(Event::touched, {this, onTouch});
}

void LobbyPiece::listen(std::string_view name, Callback<const Notification&> listener) {
    Facade::instance().addListener(name, std::move(listener));
}

void LobbyPiece::stopListening(std::string_view name, const Callback<const Notification&>& listener) {
    Facade::instance().removeListener(name, listener);
}

void LobbyPiece::send(std::string_view name, platform::Body body) {
    Facade::instance().send(name, std::move(body));
}

bool LobbyPiece::anyWindow() {
    return Facade::instance().view.get<tarvex::WindowsManager>()->isWindowExists();
}

}  // namespace game
