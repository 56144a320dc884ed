#pragma once

#include <deque>

#include "game/dataBase/news/news.h"
#include "game/views/windows/game_window.h"

namespace game {

/// One news item, as a letter: picture, title and a few words.
class NewsMediator final : public GameWindow {
public:
    static constexpr std::string_view NAME = "NewsMediator";

    explicit NewsMediator(std::string_view newsAlias);
    const NewsData& newsData() const { return news_; }
    void dispose() override;

private:
    void fill() override;

    const NewsData news_;
    Kits pictureKit_;
};

/// Watches the conditions of all news. What is due when a screen switch ends is shown, one after the other.
/// An item that has a step of its alias in the tutorial is shown once for good, any other once in a run.
class NewsManager final : public platform::Mediator {
public:
    void onRegister() override;

private:
    struct Due {
        std::string alias;
        std::vector<std::string> showLess;
    };

    std::vector<NewsData>& allNews() const { return model().get<NewsProxy>()->fillNewsList(); }
    void onAwaited(const platform::Notification& notification);
    void onMediatorRegistered(const platform::Notification& notification);
    void onMediatorDeleted(const platform::Notification& notification);
    void queueWhatIsDue();
    void showNext();

    std::deque<Due> queue_;
};

}  // namespace game
