#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/scene/display_object.h"

namespace tarvex {

/// The blueprint of a view: ask for the content once, then make as many views of it as needed.
class ViewDefinition : public platform::Object {
public:
    static constexpr std::string_view EMPTY_DEFINITION = "emptyViewDefinition";

    /// The link or item name that it was made for; a placeholder keeps EMPTY_DEFINITION.
    std::string urn{EMPTY_DEFINITION};

    /// A new view, owned by the caller: every one of them answers `IView`. Null for a plain `ViewDefinition`.
    virtual platform::Ref<platform::DisplayObject> getNew() { return {}; }
    /// The same as the class that it is expected to be; null when the content is of another kind.
    template <class View>
    platform::Ref<View> getNew() {
        return platform::refCast<View>(getNew());
    }

    void addRequiredGroup(const std::string& groupName) { requiredGroups_.push_back(groupName); }
    const std::vector<std::string>& requiredGroups() const { return requiredGroups_; }
    /// Appends the names of the content groups that the views need, the last added first.
    void fillRequiredGroups(std::vector<std::string>& list, bool checkExistence = true) const;

private:
    std::vector<std::string> requiredGroups_;
};

}  // namespace tarvex
