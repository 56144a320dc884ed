#pragma once

#include <string>
#include <vector>

#include "platform/core/guard.h"
#include "platform/facade/notification.h"
#include "tarvex/framework/render/compositions/composition.h"

namespace game {

/// One thing on a map that can be repaired: a ruin, with a bobbing hammer when it is its turn, or whole.
class MetaQuestController final : public platform::Object {
public:
    MetaQuestController(tarvex::Composition2D& view, std::string questKey);

    const std::string& questKey() const { return key_; }
    void update();
    /// Brings it into view and mends it there; then "MetaQuesRestoreEffectComplete".
    void playRestoreEffect();

private:
    void openWindow() const;
    void onRestored();

    platform::Ref<tarvex::Composition2D> view_;
    std::string key_;
    platform::Switch::Guard restoring_;
};

/// Those of one episode.
class MapRepairs final : public platform::Object {
public:
    MapRepairs(tarvex::Composition2D& map, std::string_view episodeAlias);

private:
    void onRepaired(const platform::Notification& notification);

    std::vector<platform::Ref<MetaQuestController>> things_;
};

}  // namespace game
