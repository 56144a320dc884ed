#pragma once

#include <string>
#include <string_view>

#include "game/views/lobby/lobby_gui.h"

namespace game {

/// One indicator of the lobby's interface, or one feature's button, with all that belongs to it: when it
/// shows, what it opens, its mark or timer. It lives as long as the interface, and has a row in
/// `LobbyGUI::addPieces`.
///
///     LetterButton::LetterButton(LobbyGUI& gui) : LobbyPiece(gui) {
///         onPress("letter", {this, &LetterButton::open});
///     }
///     void LetterButton::refresh() { show("letter", proxy<MessagesProxy>().messagesCount() > 0); }
class LobbyPiece : public platform::Object {
public:
    /// A screen switch has set the mode.
    virtual void enter() {}
    /// After `enter`, after every "DataUpdated", and when the language has changed.
    virtual void refresh() {}

protected:
    explicit LobbyPiece(LobbyGUI& gui);

    /// False for all of them until the first `enter`.
    bool isOver(LobbyMode screen) const { return gui_ && gui_->mode_ == screen; }

    /// A part of the layout by its path, "btnEvents.icon_new".
    template <class View = tarvex::Composition2D>
    View& part(std::string_view path) const {
        return layout_->child<View>(path);
    }
    /// The neighbours of a button make room for it, or move up.
    void show(std::string_view path, bool shown) const;
    void setText(std::string_view path, std::string text) const;
    /// Adds a view to the interface, over all three screens.
    void add(const platform::Ref<platform::DisplayObject>& view) const;

    // They make a button, with its three states and its sound, that waits while the player's input is off.
    /// It acts when the finger is lifted.
    void onTap(std::string_view path, const platform::Callback<>& action);
    void onTap(platform::DisplayObject& button, const platform::Callback<>& action);
    /// It acts when the finger comes down.
    void onPress(std::string_view path, const platform::Callback<>& action);

private:
    platform::Weak<LobbyGUI> gui_;
    platform::Ref<tarvex::Composition2D> layout_;
};

}  // namespace game
