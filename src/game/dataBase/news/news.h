#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "game/dataBase/data_proxy.h"
#include "platform/core/geometry.h"

namespace game {

/// One way for a news item to become due: things that must have happened, and a level's state.
struct NewsShowCondition {
    static constexpr std::string_view MEDIATORS_BEFORE_NOTIFIES = "mediators before first notification";
    static constexpr std::string_view MEDIATORS_AFTER_NOTIFIES = "mediators after all notifications";
    static constexpr std::string_view DOESNT_METTER = "doesn't metter";  // like any other word

    void notificationSent(std::string_view name);
    /// By the name of its class.
    void mediatorShowed(std::string_view screen);
    bool isConditionsDone() const;

    // What is still awaited; an entry goes when it has happened.
    std::vector<std::string> notifications;
    std::vector<std::string> mediators;
    /// In which order the two count; any other text: in any.
    std::string relationMediatorsWithNotifiers;
    /// The news waits while one of these is up.
    std::vector<std::string> showLess;
    /// Empty: no level matters.
    std::string level;
    std::string levelState;
};

struct NewsData {
    /// Its time is not over, and its level is passed.
    bool isPossible() const;

    std::string alias;
    std::string level;
    int secondsLeft = 0;
    std::string titleTextKey;
    std::string descriptionTextKey;
    std::string imageReference;
    /// The lower comes first.
    int newsPriority = 0;
    /// One of them is enough.
    std::vector<NewsShowCondition> conditions;

    // Its icon in the lobby.
    std::string icoReference;
    std::string icoKitReference;
    platform::Point icoPosition;
    /// A script for `TweenComponent`.
    platform::Value icoTweenConfigs;

    bool isShowed = false;
};

class NewsProxy final : public DataProxy {
public:
    void onRegister() override;
    /// Reads the first "news" that comes, and starts the watch over their conditions.
    void updateData(const platform::Value& data);

    /// By priority.
    std::vector<NewsData>& fillNewsList() { return news_; }
    /// An alias without an item is an error.
    const NewsData& getNewsData(std::string_view alias) const;

private:
    std::vector<NewsData> news_;
    bool blockRead_ = false;
};

}  // namespace game
