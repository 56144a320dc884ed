#pragma once

#include <set>
#include <string>
#include <string_view>

#include "game/mechanics/view_gui_unit.h"
#include "platform/app/timers.h"
#include "tarvex/bbshot/aim_and_shoot.h"
#include "tarvex/bbshot/scene_graph_painter.h"

namespace game {

/// A named layer of the level. A higher index lies above.
struct LayerInfo {
    std::string_view name;
    int index;
};

/// The fixed layers. "default" is 0, and each line of the grid has its own: "Line_0" is 100, "Line_1" 200 …
struct GraphicsLayer {
    static constexpr LayerInfo HOT_POT_FILLER_GROUP{"HotPotFiller", -1};
    static constexpr LayerInfo CHICKS{"Chicks", 130000};
    static constexpr LayerInfo BULLETS{"Bullets", 140000};
    static constexpr LayerInfo SCORES{"Scores", 150000};
    static constexpr LayerInfo ONE_TIME_ANIMATIONS{"OneTimeAnimations", 200000};

    /// Adds the layer to the painter unless it is there.
    static void ensure(tarvex::BasePainter& painter, const LayerInfo& layer);
};

/// The layer in which an entity's views stand, whatever layer the caller of `addChild` names.
class ViewLayerComponent final : public platform::Object {
public:
    explicit ViewLayerComponent(std::string name) : layerName(std::move(name)) {}
    const std::string layerName;
};

/// Carried by an entity that asks for a view on the panels above the level ("AddViewToGUI").
class AddToGUIComponent final : public platform::Object {
public:
    explicit AddToGUIComponent(std::string link) : linkage(std::move(link)) {}
    const std::string linkage;
    platform::Ref<ViewGUIUnit> viewGUIUnit;  // the answer; null while there are no panels
};

/// Gives each line of the grid a layer, above that of the line over it.
class LineLayerController final : public tarvex::Process {
protected:
    void start() override;

private:
    void onConnected(tarvex::Entity* bubble);
};

/// The painter of the game.
class RederoDederud final : public tarvex::SceneGraphPainter {
public:
    using SceneGraphPainter::SceneGraphPainter;

    tarvex::ViewComponent* addChild(tarvex::Entity* entity, platform::Container* container = nullptr,
                                    std::string_view layerGroup = DEFAULT_GROUP) override;

protected:
    void reset() override { corner_ = 0; }
    void addedToStage() override;
    void removedFromStage() override;

private:
    void onDebugTouch(const platform::Event& event);

    // Who drags a finger over the four corners while debugging has won.
    std::size_t corner_ = 0;
    platform::Timers::Id forget_ = 0;
};

}  // namespace game
