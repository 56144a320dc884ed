#pragma once

#include "game/httpProtocol/request.h"

namespace game {

/// Asks the server how it is: whether it takes purchases, which build is the newest, and how often it wants
/// to hear from the game.
class RequestServerTest final : public HTTPRequestBase {
public:
    static constexpr std::string_view NAME = "serverTest";
    static constexpr std::string_view STATUS = "status";
    static constexpr std::string_view BUILD_VERSION = "build";
    static constexpr std::string_view CHECK_POINT_DELAY = "checkpointDelay";
    static constexpr std::string_view SHUTDOWN_DELAY = "inactiveDelay";
    /// The value of "config.json" that holds the game's own build.
    static constexpr std::string_view LOCAL_BUILD_VERSION = "buildVersion_android";

    RequestServerTest() : HTTPRequestBase(NAME) {}
    std::string path() const override;

    /// Whether an answer, of this request or of a push, names a newer build than this game's.
    static bool namesNewerBuild(const platform::Value& answer);
};

/// The push: its data is the snapshot of the local state.
class RequestMergeProgress final : public HTTPRequestBase {
public:
    static constexpr std::string_view NAME = "mergeProgress";
    RequestMergeProgress() : HTTPRequestBase(NAME) {}

    platform::Value packing(const platform::Value& snapshot) const override { return snapshot; }
};

}  // namespace game
