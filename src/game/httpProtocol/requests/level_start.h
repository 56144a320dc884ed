#pragma once

#include "game/httpProtocol/request.h"

// The start of a level charges the boosters that come along; only a level that is lost or left costs a life.
// A bonus level goes by the alias of its episode.

namespace game {

/// Takes {"key", "alias", "items", "itemsDisabled", "guid"}, and answers the permission or "NoLives".
class RequestStartLevel : public HTTPRequestBase {
public:
    static constexpr std::string_view NAME = "levelStart";
    explicit RequestStartLevel(std::string_view name = NAME) : HTTPRequestBase(name) {}

    platform::Value packing(const platform::Value& data) const override;
    platform::Value response(const platform::Value& answer) override;
    /// A silent server keeps nobody from playing.
    platform::Value alternativeRequest() override;

protected:
    /// The permission, if it is given, and the boosters that are armed and those that are not.
    platform::Value readStart(const platform::Value& answer) const;
};

struct RequestStartMoonLevel final : RequestStartLevel {
    static constexpr std::string_view NAME = "moonlevelstart";
    RequestStartMoonLevel() : RequestStartLevel(NAME) {}
};

/// A bonus level that is not open gets no permission.
struct RequestStartBonusLevel final : RequestStartLevel {
    static constexpr std::string_view NAME = "startbonus";
    RequestStartBonusLevel() : RequestStartLevel(NAME) {}
    platform::Value response(const platform::Value& answer) override;
};

/// Takes {"key", "alias"}. Without an alias the level was only tried out, and costs nothing.
struct RequestLevelFail : HTTPRequestBase {
    static constexpr std::string_view NAME = "levelFail";
    explicit RequestLevelFail(std::string_view name = NAME) : HTTPRequestBase(name) {}

    platform::Value packing(const platform::Value& data) const override;
    platform::Value response(const platform::Value& answer) override;
};

struct RequestFailMoonLevel final : RequestLevelFail {
    static constexpr std::string_view NAME = "moonlevelfail";
    RequestFailMoonLevel() : RequestLevelFail(NAME) {}
    platform::Value response(const platform::Value& answer) override;
};

struct RequestFailBonusLevel final : RequestLevelFail {
    static constexpr std::string_view NAME = "failbonus";
    RequestFailBonusLevel() : RequestLevelFail(NAME) {}
};

class RequestStartLevelOffline final : public OfflineRequestBase {
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};
class RequestMoonLevelStartOffline final : public OfflineRequestBase {
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};
class RequestStartBonusLevelOffline final : public OfflineRequestBase {
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};
class RequestLevelFailOffline final : public OfflineRequestBase {
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};
class RequestMoonLevelFailOffline final : public OfflineRequestBase {
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};
class RequestFailBonusLevelOffline final : public OfflineRequestBase {
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};

}  // namespace game
