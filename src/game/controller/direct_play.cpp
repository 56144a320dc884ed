#include "game/controller/direct_play.h"

#include <algorithm>
#include <vector>

#include "game/dataBase/gameplay/current_level.h"
#include "game/game_notifications.h"
#include "game/mechanics/game_room.h"
#include "game/zovedu_reduzu.h"
#include "platform/app/device.h"
#include "tarvex/framework/data/loading/types/data_types.h"
#include "tarvex/framework/layers/layers_mediator.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/sample.h"

namespace game {

using platform::Body;
using platform::Ref;
using tarvex::Progress;
using tarvex::Render;

namespace {

/// Loads the level and its pictures, and shows it.
class OpenPlainLevelCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override {
        shown_ = notification.body<Progress>();
        const std::string& level = notification.type();
        const bool number = level.find_first_not_of("0123456789") == std::string::npos;
        alias_ = number ? "level_" + level : "test";
        tarvex::Sample::requestContent(number ? "levels.amf" : "file://" + level,
                                       {this, &OpenPlainLevelCommand::onLevel});
    }

private:
    void onLevel(const tarvex::Result& result) {
        const platform::Value& data = tarvex::loadedData(result.data());
        Ref<tarvex::HexLevelDefinition> design;
        const bool sound = platform::guarded("the level " + alias_, [&] {
            design =
                platform::make<tarvex::HexLevelDefinition>(alias_, alias_ == "test" ? data : data[alias_]);
        });
        if (!sound) return end();
        model().get<CurrentLevelProxy>()->prepareNewLevel(alias_, design);
        const std::vector<std::string> kits = kitsOf(*design);
        const auto loaded = Progress::get({this, &OpenPlainLevelCommand::onPictures});
        loaded->setFinishWithChildren(false);
        if (!Render::isUnionExists("GamePlayUnitedGroups")) {
            Render::registerUnion("GamePlayUnitedGroups", kits, {}, loaded->concat());
        }
        for (const std::string& kit : kits) Render::loadContentToGPU(kit, {}, loaded->concat());
        Render::loadContentToGPU("kits/backgrounds/episode_1.kit", {}, loaded->concat());
        loaded->setFinishWithChildren(true);
    }

    static std::vector<std::string> kitsOf(const tarvex::HexLevelDefinition& design) {
        std::vector<std::string> kits{"kits/inGame_init.kit", "kits/inGame.kit", "kits/inGame_kessus.kit",
                                      "kits/mechanics/snowball.kit", "kits/mechanics/fireball.kit"};
        const auto& config = design.getConfig();
        const auto add = [&kits](bool needed, const char* kit) {
            if (needed) kits.push_back(std::string("kits/mechanics/") + kit + ".kit");
        };
        add(config.checkTypeExistence({19}), "poison");
        add(config.checkTypeExistence({21}), "mouse");
        add(config.checkTypeExistence({26}), "flask");
        add(config.checkTypeExistence({23}), "bee");
        add(config.checkModifierExistence({"4", "5"}), "boa");
        add(config.checkModifierExistence({"3"}), "web");
        add(config.checkModifierExistence({"2"}), "crystal");
        const std::string& mode = design.level().mode;
        add(mode == "save", "chicks");
        add(mode == "hit", "henchman");
        add(mode != "classic", "shells");
        return kits;
    }

    void onPictures() {
        Render::getView("kits/backgrounds/episode_1.kit/background",
                        {this, &OpenPlainLevelCommand::onBackground});
    }

    void onBackground(const tarvex::Result& result) {
        if (auto* ground = result.data().object<tarvex::ViewDefinition>()) {
            send(tarvex::LayersNotifications::OPEN_LAYER,
                 platform::make<tarvex::OpenLayerVO>(ground->getNew(), "ground", tarvex::GameLayer::MAIN_1));
        }
        if (!view().has<GameRoomMediator>()) view().reg<GameRoomMediator>();
        view().get<GameRoomMediator>()->startLevel(Progress::get({this, &OpenPlainLevelCommand::onStarted}));
    }

    void onStarted() {
        send(InGameNotifications::SHOW_CONTENT);
        send(GameNotifications::LEVEL_STARTED);
        end();
    }

    void end() {
        ZoveduReduzu::removeBar();
        shown_->finishProcess();
        complete();
    }

    Ref<Progress> shown_;
    std::string alias_;
};

}  // namespace

bool DirectPlay::wanted() { return !platform::Device::launchParameter("level").empty(); }

void DirectPlay::open(const Ref<Progress>& shown) {
    openLevel(wanted() ? platform::Device::launchParameter("level") : "1", shown);
}

void DirectPlay::openLevel(const std::string& level, const Ref<Progress>& shown) {
    platform::Facade::instance().control.run(platform::classOf<OpenPlainLevelCommand>(),
                                             platform::Notification({}, Body(shown), level));
}

}  // namespace game
