#pragma once

#include <string>

#include "tarvex/framework/render/controller/definition_requests.h"

namespace tarvex {

/// Brings a graphics library to the GPU by drawing its items here. What was drawn is kept, so that a group
/// that left the GPU comes back without being drawn again.
class LibraryContentGroupFactory final : public BaseFactory {
public:
    void build(const FactoryVO& request) override;
    void longTimeReason() const override;

private:
    void onLibrary(const Result& result);
    void registerRasters();
    void finish();

    std::string link_;
};

}  // namespace tarvex
