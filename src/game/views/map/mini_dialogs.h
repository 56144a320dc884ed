#pragma once

#include <deque>

#include "game/dataBase/dialogs/dialogs.h"
#include "game/views/dialogs/dialog_cloud.h"
#include "game/views/world/sights.h"

namespace game {

/// The small talk of the hero and the raven: one exchange for each visit of the map, when nothing else
/// speaks.
class MiniDialogs final : public platform::Object {
public:
    /// The speakers are the map's children "hero" and "raven". Their words may hide a part of a sight, if
    /// there is no better place.
    MiniDialogs(tarvex::Composition2D& map, Sights sights, Sights neverHidden)
        : map_(&map), sights_(std::move(sights)), neverHidden_(std::move(neverHidden)) {}
    /// As soon as nothing else asks for the player's attention.
    void startMiniDialog();

private:
    void begin();
    /// Null when he is not on the map.
    platform::DisplayObject* speaker(std::string_view name) const;
    void choose();
    void sayNext();
    void place(DialogCloud& cloud, const Replica& line);
    void hang(DialogCloud& cloud, const std::string& text, const platform::Rect& bird) const;
    void makeRoomFor(const DialogCloud& answer) const;

    platform::Ref<tarvex::Composition2D> map_;
    Sights sights_, neverHidden_;
    std::deque<Replica> lines_;
    platform::Ref<DialogCloud> cloud_;
    std::vector<platform::Ref<DialogCloud>> said_;
    bool started_ = false;
};

}  // namespace game
