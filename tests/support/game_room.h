#pragma once

#include <cmath>

#include "game/dataBase/gameplay/current_level.h"
#include "game/game_notifications.h"
#include "game/mechanics/game_room.h"
#include "game/mechanics/slingshot.h"
#include "game/zovedu_reduzu.h"
#include "platform/app/application.h"
#include "platform/app/background.h"
#include "platform/app/device.h"
#include "platform/app/files.h"
#include "platform/core/clock.h"
#include "platform/scene/renderer.h"
#include "support/folder.h"
#include "support/level_picture.h"
#include "tarvex/framework/sample.h"

/// The whole game with its own content, without a window. A test plays levels in it by touching the stage.
struct GameRoom {
    GameRoom() {
        platform::Random::seed(1);
        platform::Files::setContentFolder({});
        platform::Files::setPrivateFolder(folder / "player");
        platform::Device::setLaunchParameter("level", "1");
        started = platform::make<game::ZoveduReduzu>(&application.stage());
        for (int i = 0; i < 5000 && !(room() && room()->active()); ++i) {
            application.step();
            platform::Background::finish();
        }
    }
    ~GameRoom() {
        facade.reset();
        tarvex::Sample::forgetStart();
        platform::Device::setLaunchParameter("level", "");
    }

    game::GameRoomMediator* room() const { return facade.view.get<game::GameRoomMediator>(); }
    game::Game* game() const { return room()->game(); }
    const game::GameRoomProxy& counters() const { return room()->proxy(); }
    tarvex::GridComponent* grid() const { return game()->grid()->get<tarvex::GridComponent>(); }
    tarvex::CannonComponent* cannon() const { return game()->cannon()->get<tarvex::CannonComponent>(); }
    game::SlingshotComponent* sling() const { return game()->cannon()->get<game::SlingshotComponent>(); }

    /// Leaves the running level and begins this one; ends when the player may shoot.
    void play(const LevelPicture& picture, const std::string& alias = "test") {
        begin(picture, alias);
        for (int i = 0; i < 1200 && !ready(); ++i) run(1);
    }
    void begin(const LevelPicture& picture, const std::string& alias = "test") {
        begin(platform::make<tarvex::HexLevelDefinition>(alias, picture.level()), alias);
    }
    void begin(const platform::Ref<tarvex::HexLevelDefinition>& design, const std::string& alias = "test") {
        room()->resetRoom();
        facade.model.get<game::CurrentLevelProxy>()->prepareNewLevel(alias, design);
        room()->startLevel();
        facade.send(game::InGameNotifications::SHOW_CONTENT);
    }
    bool ready() const { return sling()->active() && sling()->ballHolder()->numChildren() > 0; }

    void run(int frames) {
        for (int i = 0; i < frames; ++i) {
            application.step();
            platform::Background::finish();
        }
    }
    void touch(platform::TouchPhase phase, platform::Point onStage) {
        auto* renderer = platform::Renderer::current();
        const platform::Rect& view = renderer->viewport();
        renderer->touch(1, phase,
                        {onStage.x * view.width / renderer->stageWidth(),
                         onStage.y * view.height / renderer->stageHeight()});
        run(1);
    }
    void tap(platform::Point onStage) {
        touch(platform::TouchPhase::began, onStage);
        run(1);
        touch(platform::TouchPhase::ended, onStage);
    }
    /// A point of the stage in this direction from the slingshot.
    platform::Point towards(double angle) const {
        const platform::Point pivot = game()->graphics()->child("slingshot").localToGlobal({});
        return pivot + platform::Point{std::cos(angle), std::sin(angle)} * 250;
    }
    /// Shoots a ball of this colour (-1: as it comes), and waits until it has settled and the next one is
    /// there.
    void shoot(double angle, int color = -1) {
        if (color >= 0) cannon()->target()->get<tarvex::BubbleVarsComponent>()->color = color;
        tap(towards(angle));
        run(12);
        for (int i = 0; i < 600 && (game()->bulletsProcess()->bulletsCount() > 0 || !ready()); ++i) run(1);
    }

    test::Folder folder;
    platform::Facade& facade = platform::Facade::instance();
    platform::Application application{platform::Application::Window::none};
    platform::Ref<game::ZoveduReduzu> started;
};
