/*
 * Presents one booster by name, description and picture, then sends the player on to the last
 * unlocked level. fill() looks the alias up first and gives up on an unknown one, before the
 * layout is asked for its label. The buttons and a touch on the backdrop all end in leadToLevel().
 */
#include "game/views/windows/boosters/new_booster_window.h"

#include "game/dataBase/boosters/boosters.h"
#include "game/dataBase/gameplay/level_vo.h"
#include "game/dataBase/progress/world.h"
#include "game/game_notifications.h"

namespace game {

namespace {

class NewBoosterTextUpdateCommand final : public WindowTexts<NewBoosterMediator> {
    void write(NewBoosterMediator& window) override {
        const BoosterItem& item = *model().get<BoostersProxy>()->getItemByAlias(window.boosterAlias());
        window.setText("txtTitle", localized(item.name()));
        window.setText("txtDescription", localized(item.description()));
    }
};

class NewBoosterButtonsCommand final : public WindowButtons<NewBoosterMediator> {
    // The button's name is not looked at, so a new button in the layout would lead to the level as
    // well.
    void pressed(const std::string&) override { window().leadToLevel(); }
};

}  // namespace

NewBoosterMediator::NewBoosterMediator(std::string_view alias)
    : GameWindow(NAME, Priority::PRIORITY_NORMAL,
                 commands<NewBoosterButtonsCommand, NewBoosterTextUpdateCommand>()),
      boosterAlias_(alias) {}

void NewBoosterMediator::fill() {
    if (!model().get<BoostersProxy>()->getItemByAlias(boosterAlias_))
        return giveUp("there is no booster \"" + boosterAlias_ + "\"");
    part("booster").gotoLabel(boosterAlias_);
}

void NewBoosterMediator::leadToLevel() {
    // The level is requested while this window is still open; close() comes after it.
    send(GameNotifications::PREPARE_LEVEL,
         platform::make<PrepareLevelVO>(world().lastUnlockedLevel()->alias()));
    close();
}

}  // namespace game
