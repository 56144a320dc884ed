#pragma once

#include "game/views/kits.h"
#include "tarvex/framework/render/compositions/composition.h"

namespace tarvex {
class Result;
}

namespace game {

/// A step of the tutorial that is told as a comic, above all windows: it plays once, then its button ends it.
class TutorialComicsMediator final : public platform::Mediator {
public:
    static constexpr std::string_view NAME = "TutorialComicsMediator";

    explicit TutorialComicsMediator(std::string step) : step_(std::move(step)) {}
    void onRegister() override;
    void dispose() override;

private:
    void show(const tarvex::Result& loaded);
    void offerButton();
    void finish();

    std::string step_;
    Kits kits_;
    platform::Ref<tarvex::Composition2D> comic_;
};

}  // namespace game
