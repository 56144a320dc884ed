#pragma once

#include <string>
#include <vector>

#include "tarvex/framework/render/compositions/composition_definition.h"
#include "tarvex/framework/render/controller/definition_requests.h"

namespace tarvex {

/// Answers the request for a composition: builds it the first time, and afterwards makes sure that the
/// pictures of the whole tree are still on the GPU.
class CompositionFactory final : public BaseFactory {
public:
    void build(const FactoryVO& request) override;
    void longTimeReason() const override;

private:
    void onLoaded(const Result& result);
    void onBuilt(const Result& result);
    void hand(const platform::Body& content);
    void checkGraphics();

    std::string link_;
    platform::Ref<CompositionDefinition> definition_;
    std::vector<std::string> groups_;
};

}  // namespace tarvex
