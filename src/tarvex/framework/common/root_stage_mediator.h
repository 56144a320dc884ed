#pragma once

#include "platform/app/native_stage.h"
#include "platform/facade/facade.h"

namespace tarvex {

/// Where every part finds the native stage: its size, its frames, its keyboard.
class RootStageMediator final : public platform::Mediator {
public:
    explicit RootStageMediator(platform::Ref<platform::NativeStage> stage) : stage_(std::move(stage)) {}
    platform::NativeStage& stage() const { return *stage_; }

private:
    platform::Ref<platform::NativeStage> stage_;
};

}  // namespace tarvex
