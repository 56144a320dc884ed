#pragma once

#include <array>
#include <deque>
#include <optional>
#include <string>
#include <string_view>

#include "platform/core/guard.h"
#include "platform/facade/facade.h"
#include "tarvex/framework/render/views/view.h"

namespace tarvex {

class StageRenderMediator;

struct LayersNotifications {
    static constexpr std::string_view OPEN_LAYER = "openScreen";     // OpenLayerVO
    static constexpr std::string_view CLOSE_SCREEN = "closeScreen";  // one of the three Close…VO
    static constexpr std::string_view SCREEN_MEDIATOR_READY = "screenMediatorReady";
    static constexpr std::string_view SCREEN_ADDED = "screenAdded";      // the screen's name
    static constexpr std::string_view SCREEN_REMOVED = "screenRemoved";  // the view
    static constexpr std::string_view LAYER_RESERVE = "reserveLayer";    // ReserveLayerVO
    static constexpr std::string_view LAYER_UNLOCK = "unlockLayer";      // ReserveLayerVO
    static constexpr std::string_view LAYER_RESERVE_RESULT = "layerReserveResult";
    static constexpr std::string_view LAYER_UNLOCK_RESULT = "layerUnlockResult";
};

/// The layers of the game, from the bottom to the top. Those between belong to the windows.
struct GameLayer {
    static constexpr int MAIN_1 = 1;  // map, planet, moon, or the ground of a level
    static constexpr int MAIN_2 = 2;  // what lies over it: the lobby's panels, or the game room
    static constexpr int MAIN_3 = 3;  // the panels of a level
    static constexpr int MAIN_4 = 4;  // the goal of a level
    static constexpr int TUTOR_COMICS = 10;
    static constexpr int FRONT = 11;
    static constexpr int PRELOADER = 12;
    static constexpr int OVER_FRONT = 13;
    static constexpr int CHICKS = 14;
    static constexpr int DIALOGS = 15;
};

/// The body of "openScreen".
class OpenLayerVO final : public platform::Object {
public:
    OpenLayerVO(platform::Ref<platform::DisplayObject> screen, std::string name, int layer = 5)
        : view(std::move(screen)), screenName(std::move(name)), priority(layer) {}
    platform::Ref<platform::DisplayObject> view;
    std::string screenName;
    int priority;
};

// The bodies of "closeScreen".
class CloseLayerWithNameVO final : public platform::Object {
public:
    explicit CloseLayerWithNameVO(std::string name, bool disposing = false)
        : screenName(std::move(name)), dispose_(disposing) {}
    std::string screenName;
    bool disposing() const { return dispose_; }

private:
    bool dispose_;
};

class CloseLayerOnPriorityVO final : public platform::Object {
public:
    CloseLayerOnPriorityVO(int layer, bool disposing) : priority(layer), dispose_(disposing) {}
    int priority;
    bool disposing() const { return dispose_; }

private:
    bool dispose_;
};

class CloseLayerVO final : public platform::Object {
public:
    CloseLayerVO(platform::Ref<platform::DisplayObject> screen, bool disposing)
        : view(std::move(screen)), dispose_(disposing) {}
    platform::Ref<platform::DisplayObject> view;
    bool disposing() const { return dispose_; }

private:
    bool dispose_;
};

/// The body of "reserveLayer" and "unlockLayer".
class ReserveLayerVO final : public platform::Object {
public:
    ReserveLayerVO(int number, std::string reserveKey) : layer(number), key(std::move(reserveKey)) {}
    int layer;
    std::string key;
};

/// Puts every screen on the stage. Each of the twenty layers is a queue of screens and shows the first of
/// them; closing it brings the next. Whoever reserves a layer is the only one to open screens on it.
class LayersMediator final : public platform::Mediator {
public:
    static constexpr int layersCount = 20;

    void onRegister() override;

    bool isReady() const { return overlay_ != nullptr; }
    /// Centres what is shown on screens that are much taller or wider than the stage.
    void setNormalSize();
    void setLongSize();

    /// A screen whose name is queued on the layer already is not taken again.
    void open(const platform::Ref<platform::DisplayObject>& view, const std::string& screenName,
              int layerIndex, std::string_view reserveKey = {});
    // Only shown screens are closed; those that wait stay, unless their views are disposed.
    void closeWithName(std::string_view screenName, bool dispose = false);
    void closeWithView(const platform::DisplayObject* view, bool dispose = false);
    void closeOnLayer(int layerIndex, bool dispose = false);

    bool reserveLayer(int layerIndex, const std::string& key);
    bool unlockLayer(int layerIndex, std::string_view key);

private:
    struct Screen {
        platform::Ref<platform::DisplayObject> view;
        std::string name;
        int id;
    };
    struct Layer {
        std::optional<std::string> reserved;
        std::deque<Screen> queue;
        std::optional<Screen> shown;
        bool disposeShown = false;  // once it is taken off
    };

    Layer& layer(int index);
    static void dropDisposed(Layer& layer);
    void closeFront(Layer& layer, bool dispose);
    void refresh();
    void refresh(Layer& layer);
    Sprite2D& homeOf(const Layer& layer);
    int placeOf(const Layer& layer);
    void onStage(StageRenderMediator& stage);

    std::array<Layer, layersCount> layers_;
    platform::Ref<Sprite2D> overlay_;
    platform::Ref<Sprite2D> ground_;  // in the overlay: all that lies under the windows
    platform::Switch refreshing_;
    bool refreshMore_ = false;
    int lastId_ = 0;
};

}  // namespace tarvex
