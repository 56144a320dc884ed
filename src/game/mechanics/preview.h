#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "game/mechanics/game.h"

namespace game {

class RoofComponent final : public platform::Object {
public:
    tarvex::Ref<tarvex::GridComponent> grid;
    double width = 0;  // laid so far
    int nodeIndex = 0;
};

/// Lays the roof over the grid, and lets it ride on it.
class RoofProcess final : public GameProcess<RoofComponent> {
protected:
    void start() override;
    void updateComponent(tarvex::Entity* entity, RoofComponent* roof) override;
    void preRemoveEntityNotification(tarvex::Entity* entity, RoofComponent* roof) override;

private:
    void onBuilt(tarvex::Entity* grid);
    void layTile(tarvex::Entity* entity);
    void onTile(tarvex::Entity* entity, platform::DisplayObject* view);
};

/// On the grid while the level is shown from its top down.
class PreviewComponent final : public platform::Object {
public:
    double startY = 0;
    bool skipped = false;
    void skipPreview() { skipped = true; }
};

/// Shows a long level before the play: from its top down to where it is played. A touch skips the way. Tells
/// "PreviewComplete" once a level.
class PreviewProcess final : public GameProcess<PreviewComponent> {
protected:
    void start() override;
    void reset() override { moved_.clear(); }
    void updateComponent(tarvex::Entity* entity, PreviewComponent* preview) override;

private:
    struct ViewMove {
        tarvex::Ref<platform::DisplayObject> view;
        double y;
    };

    void onBuilt(tarvex::Entity* grid);
    void finish(tarvex::Entity* grid, PreviewComponent* preview);

    int startTimeout_ = 0;
    double scrollSpeed_ = 0;
    double notifyPosition_ = 0;
    double ignore_ = 0;
    std::int64_t startTime_ = 0;
    std::vector<ViewMove> moved_;
};

}  // namespace game
