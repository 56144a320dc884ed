/*
 * Plays one tutorial step as a comic. The kit is loaded before the composition, show() puts it on
 * the stage and plays it, and the button appears at the end. Its press records the step as passed
 * and removes the mediator, whose dispose() clears the stage and releases the kit.
 */
#include "game/views/tutorial/comics_screen.h"

#include "game/dataBase/tutorial/tutorial.h"
#include "game/sounds/sounds.h"
#include "game/views/stage.h"
#include "game/views/widgets/clips.h"
#include "game/views/widgets/living.h"
#include "game/views/widgets/picture.h"
#include "game/views/widgets/texts.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/render/views/text.h"
#include "tarvex/utils/log.h"

namespace game {

using tarvex::Composition2D;

namespace {

/// What is heard when a comic comes to these labels of its layout.
constexpr LabelSound storySounds[]{
    {"thief", Sounds::SOUND_BOOSTER_DRAGON},     {"caught", Sounds::SOUND_INGAME_BOSSCOLOR},
    {"ball_1", Sounds::SOUND_BALL_STICK},        {"ball_3", Sounds::SOUND_BALL_STICK},
    {"ball_5", Sounds::SOUND_BALL_STICK},        {"locked", Sounds::SOUND_BOOSTER_RAT_AROUND},
    {"answer", Sounds::SOUND_INGAME_STARTLEVEL},
};

}  // namespace

void TutorialComicsMediator::onRegister() {
    // For a step "a" this asks for "compositions/a/tutorial_a.json", once the kit below is held.
    const auto request = [this] {
        tarvex::Render::getView("compositions/" + step_ + "/tutorial_" + step_ + ".json",
                                {this, &TutorialComicsMediator::show});
    };
    kits_.hold({"kits/tutorial_" + step_ + ".kit"}, {this, request});
}

void TutorialComicsMediator::show(const tarvex::Result& loaded) {
    comic_ = viewFrom<Composition2D>(loaded);
    // A comic without its button could not be ended, so the step is passed straight away and the
    // tutorial is not held up.
    if (!comic_ || !comic_->getExemplarByName("btn")) {
        tarvex::log::warning("The comic \"", step_, "\" cannot be shown.");
        return finish();
    }
    bringToLife(*comic_);
    showAirMasks(*comic_, false);
    if (auto* caption = comic_->getExemplarByName<tarvex::Text2D>("mcTxtKey.txt"))
        caption->setText(localized("tutorComics_getKey"));
    if (auto* words = comic_->getExemplarByName<tarvex::Text2D>("btn.btnTxt"))
        words->setText(localized("tutorComics_btn"));
    showOnStage(comic_, NAME, tarvex::GameLayer::TUTOR_COMICS);
    playSound(Sounds::SOUND_MAP_WINDOW_OPEN);
    // The sounds are tied to their labels before the playing starts, so that early labels are
    // heard too.
    playSoundsAlong(*comic_, storySounds);
    comic_->playToEnd({this, &TutorialComicsMediator::offerButton});
}

void TutorialComicsMediator::offerButton() {
    comic_->child<Composition2D>("btn.btnAnim").play();
    makeButton(comic_->child("btn"), {this, &TutorialComicsMediator::finish});
}

void TutorialComicsMediator::finish() {
    // This comes before the removal, since step_ belongs to the mediator.
    TutorialProxy::pass(step_);
    view().del(*this);
}

void TutorialComicsMediator::dispose() {
    // The layer is left alone when no comic was ever loaded.
    if (std::exchange(comic_, nullptr)) takeOffStage(NAME);
    kits_.release();
    Mediator::dispose();
}

}  // namespace game
