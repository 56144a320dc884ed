#pragma once

#include <initializer_list>
#include <map>
#include <string>
#include <string_view>

#include "game/dataBase/common/user_control.h"
#include "game/views/world/tween_manager.h"
#include "platform/facade/facade.h"
#include "tarvex/framework/common/progress.h"
#include "tarvex/framework/layers/layers_mediator.h"
#include "tarvex/framework/render/compositions/composition.h"

namespace game {

/// The life of a screen between the levels: the map, the planet, the moon, or the interface over them. A
/// screen switch registers it with a handle. It loads, builds, and ends that handle whatever goes wrong on
/// the way.
///
/// Nothing outlasts it: timers and listeners of `{this, …}` fall silent with it, tweens end with its views,
/// and `input` is given back.
class WorldScreen : public platform::Mediator {
public:
    /// Removes those that are up, but for these classes.
    static void closeAll(std::initializer_list<const platform::Class*> but = {});
    virtual bool isMoon() const { return false; }
    /// A new view of what it has requested, brought to life. An empty one, and a line in the log, when that
    /// is not to be had.
    platform::Ref<tarvex::Composition2D> makeView(const std::string& link) const;

    void onRegister() final;
    void beforeRemoval() override;
    void dispose() override;

protected:
    /// `name` is that of its picture on the layer.
    WorldScreen(std::string_view name, platform::Ref<tarvex::Progress> built,
                int layer = tarvex::GameLayer::MAIN_1);

    /// Asks for all that it needs, each thing with a child of `loading`.
    virtual void load(tarvex::Progress& loading) = 0;
    /// All of it has come, or has failed to.
    virtual void build() = 0;
    /// The switch has been told that the screen stands.
    virtual void opened() {}

    /// For `makeView`.
    void requestView(const std::string& link, tarvex::Progress& loading);
    void show(const platform::Ref<platform::DisplayObject>& root);

    InputLock input;
    const platform::Ref<TweenManager> scripts = platform::make<TweenManager>();

private:
    void onLoaded();
    void tellBuilt();

    std::string name_;
    int layer_;
    platform::Ref<tarvex::Progress> built_;
    std::map<std::string, platform::Ref<tarvex::ViewDefinition>> blueprints_;
};

}  // namespace game
