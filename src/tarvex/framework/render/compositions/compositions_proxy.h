#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "platform/facade/facade.h"
#include "tarvex/framework/common/progress.h"
#include "tarvex/framework/render/compositions/composition_definition.h"

namespace tarvex {

/// Body of "BuildComposition": the composition's data, or its JSON text. The handle ends with the blueprint,
/// or with a text that says what is wrong with the data.
class BuildCompositionVO final : public platform::Object {
public:
    explicit BuildCompositionVO(platform::Value composition, platform::Ref<Progress> handle = {});

    const platform::Value json;
    const platform::Ref<Progress> progress;
};

/// Body of "GetComposition".
class GetCompositionVO final : public platform::Object {
public:
    explicit GetCompositionVO(std::string link, platform::Ref<Progress> handle = {})
        : compositionURN(std::move(link)), progress(std::move(handle)) {}

    const std::string compositionURN;
    const platform::Ref<Progress> progress;
};

/// The library of composition blueprints, by the link of their file ("compositions/map.json").
class CompositionsProxy final : public platform::Proxy {
public:
    void onRegister() override;

    /// Replaces an earlier one and answers those who wait for it, the last first.
    void addDefinition(const std::string& name, const platform::Ref<CompositionDefinition>& definition);
    /// Null when it has not been built yet.
    platform::Ref<CompositionDefinition> getDefinition(std::string_view name) const;
    /// False also for one that had to be built without the pictures of a kit: the next request builds it
    /// anew.
    bool hasDefinition(std::string_view name) const {
        const auto definition = getDefinition(name);
        return definition && !definition->lacksKits;
    }
    /// `progress` ends with the blueprint: at once when it is there, else as soon as somebody has it built.
    void addBuildListener(const std::string& compositionName, const platform::Ref<Progress>& progress);

private:
    friend class BuildCompositionCommand;
    /// Whether `link` is being built and waits, through others, for `other`.
    bool waitsFor(const std::string& link, const std::string& other) const;

    std::map<std::string, platform::Ref<CompositionDefinition>, std::less<>> definitions_;
    std::map<std::string, std::vector<platform::Ref<Progress>>> listeners_;
    std::map<std::string, std::set<std::string>>
        building_;  // link → the compositions inside that it waits for
};

/// Waits until the kits of a composition are on the GPU and the compositions inside are built, then reads it.
/// It loads no kit: whoever opens the screen does.
class BuildCompositionCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
    void checkDispose() override;
    void dispose() override;
    bool survivesReload() const override { return true; }

private:
    void requestParts();
    void build();

    platform::Ref<BuildCompositionVO> request_;
    platform::Ref<Progress> parts_;
    std::string link_;
    std::vector<std::string> kits_;
};

class GetCompositionCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
};

}  // namespace tarvex
