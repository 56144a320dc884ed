#pragma once

#include <string>
#include <vector>

#include "game/views/content_names.h"
#include "platform/facade/facade.h"
#include "tarvex/framework/common/progress.h"

namespace game {

/// Brings unions of kits to the graphics card; `Render::clearUnion` takes them off again. A union that exists
/// is left as it is, and the handle ends at once.
class UnitedGroupsMediator final : public platform::Mediator {
public:
    void onRegister() override;

    /// One of those that "settings/unions.json" lists; any other name is an error of use.
    void loadUnion(const std::string& name, const platform::Ref<tarvex::Progress>& progress = {},
                   const std::vector<std::string>& extraLinks = {}) const;
    /// One whose members only the caller knows, like those of an episode's map.
    static void loadKits(const std::string& name, const std::vector<std::string>& links,
                         platform::Ref<tarvex::Progress> progress = {});

private:
    platform::Value settings_;
};

}  // namespace game
