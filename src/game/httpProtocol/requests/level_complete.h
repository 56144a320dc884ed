#pragma once

#include "game/httpProtocol/request.h"

// A level is won. All three take {"key", "score", "alias", "tutorials", "st", "sc"}: "sc" are the stars of
// this score, "st" those of the episode with them. Without an alias the level was only tried out, and earns
// nothing.

namespace game {

class RequestLevelComplete : public HTTPRequestBase {
public:
    static constexpr std::string_view NAME = "levelComplete";
    /// In the translation of an answer that refuses the win.
    static constexpr std::string_view NOT_ENOUGH_SCORE = "notEnoughScore";
    explicit RequestLevelComplete(std::string_view name = NAME) : HTTPRequestBase(name) {}

    platform::Value packing(const platform::Value& data) const override;
    platform::Value response(const platform::Value& answer) override;

private:
    virtual void readProgress(const platform::Value& answer, platform::Value& state) const;
};

class RequestCompleteMoonLevel final : public RequestLevelComplete {
public:
    static constexpr std::string_view NAME = "moonlevelcomplete";
    RequestCompleteMoonLevel() : RequestLevelComplete(NAME) {}

private:
    void readProgress(const platform::Value& answer, platform::Value& state) const override;
};

/// Its alias is that of its episode.
struct RequestCompleteBonusLevel final : HTTPRequestBase {
    static constexpr std::string_view NAME = "completebonus";
    RequestCompleteBonusLevel() : HTTPRequestBase(NAME) {}

    platform::Value packing(const platform::Value& data) const override;
    platform::Value response(const platform::Value& answer) override;
};

class RequestLevelCompleteOffline final : public OfflineRequestBase {
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};
class RequestCompleteMoonLevelOffline final : public OfflineRequestBase {
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};
class RequestCompleteBonusOffline final : public OfflineRequestBase {
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};

}  // namespace game
