#pragma once

#include <cmath>

#include "game/dataBase/gameplay/current_level.h"
#include "game/game_notifications.h"
#include "game/mechanics/game_room.h"
#include "game/mechanics/slingshot.h"
#include "support/game_screen.h"
#include "support/level_picture.h"

/// What there is in the game room.
struct RoomInsides {
    game::GameRoomMediator* room() const {
        return platform::Facade::instance().view.get<game::GameRoomMediator>();
    }
    game::Game* game() const { return room()->game(); }
    const game::GameRoomProxy& counters() const { return room()->proxy(); }
    tarvex::GridComponent* grid() const { return game()->grid()->get<tarvex::GridComponent>(); }
    tarvex::CannonComponent* cannon() const { return game()->cannon()->get<tarvex::CannonComponent>(); }
    game::SlingshotComponent* sling() const { return game()->cannon()->get<game::SlingshotComponent>(); }

    void begin(const platform::Ref<tarvex::HexLevelDefinition>& design, const std::string& alias = "test") {
        room()->resetRoom();
        const auto chance = platform::Random::state();  // a seed is the level's alone, not the run's id
        platform::Facade::instance().model.get<game::CurrentLevelProxy>()->prepareNewLevel(alias, design);
        platform::Random::restore(chance);
        platform::Facade::instance().model.get<game::CurrentLevelProxy>()->testMode = false;
        room()->startLevel();
        platform::Facade::instance().send(game::InGameNotifications::SHOW_CONTENT);
    }
    bool ready() const { return sling()->active() && sling()->ballHolder()->numChildren() > 0; }
};

/// The game room without panels and windows, where a test begins, plays and ends levels by itself.
struct GameRoom : GameScreen, RoomInsides {
    explicit GameRoom(Window window = Window::none) : GameScreen("1", window) {
        stepUntil([this] { return room() && room()->active(); }, 80);
        facade.send(game::GameNotifications::RESET_GAME_ROOM);
    }

    using RoomInsides::begin;
    /// Leaves the running level and begins this one; ends when the player may shoot.
    void play(const LevelPicture& picture, const std::string& alias = "test") {
        begin(picture, alias);
        for (int i = 0; i < 1200 && !ready(); ++i) run(1);
    }
    void begin(const LevelPicture& picture, const std::string& alias = "test") {
        begin(platform::make<tarvex::HexLevelDefinition>(alias, picture.level()), alias);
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
};
