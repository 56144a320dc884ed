/*
 * Holds the news window and the manager that decides when it opens. The manager passes
 * notifications and the names of registered screens to the conditions of each possible news item.
 * When the splash screen goes, items with a met condition are queued; after that and after later
 * deletions of mediators, showNext opens one that fits the moment. The window itself writes the
 * texts and shows the picture of its item.
 */
#include "game/views/windows/news/news_window.h"

#include <algorithm>
#include <set>

#include "game/dataBase/tutorial/tutorial.h"
#include "game/game_notifications.h"
#include "game/lookup.h"
#include "game/proxies.h"
#include "game/screens.h"
#include "game/views/splash_screen.h"
#include "game/views/tutorial/free_stage.h"
#include "game/views/widgets/picture.h"

namespace game {

using platform::Notification;

namespace {

class NewsTextUpdateCommand final : public WindowTexts<NewsMediator> {
    void write(NewsMediator& window) override {
        window.setText("title.txtTitle", localized(window.newsData().titleTextKey));
        window.setText("description.txtTitle", localized(window.newsData().descriptionTextKey));
    }
};

}  // namespace

NewsMediator::NewsMediator(std::string_view newsAlias)
    : GameWindow(NAME, Priority::PRIORITY_HIGHEST, commands<NewsTextUpdateCommand>()),
      news_(proxy<NewsProxy>().getNewsData(newsAlias)) {}

void NewsMediator::fill() {
    constexpr double pictureWidth = 440, pictureHeight = 260;
    constexpr std::string_view kitEnding = ".kit/";
    const std::string& link = news_.imageReference;
    if (link.empty()) return;
    // A picture inside a kit needs that kit held first. For a/b.kit/c.png the ending is found at
    // 3, and 3 + 5 - 1 = 7 characters give a/b.kit, without the slash.
    if (const auto end = link.find(kitEnding); end != std::string::npos)
        pictureKit_.hold({link.substr(0, end + kitEnding.size() - 1)});
    loadPicture(part("picture"), link, pictureWidth, pictureHeight);
}

void NewsMediator::dispose() {
    GameWindow::dispose();
    pictureKit_.release();
}

// ---- The watch ----

void screens::watchNews() { platform::Facade::instance().view.reg<NewsManager>(); }

void NewsManager::onRegister() {
    // A set, so that a notification named by several conditions is listened to once and does not
    // reach them twice.
    std::set<std::string> awaited;
    for (const NewsData& item : allNews()) {
        for (const NewsShowCondition& condition : item.conditions)
            awaited.insert(condition.notifications.begin(), condition.notifications.end());
    }
    for (const std::string& name : awaited) addNotificationListener(name, {this, &NewsManager::onAwaited});
    addNotificationListener(platform::View::REGISTERED, {this, &NewsManager::onMediatorRegistered});
    addNotificationListener(platform::View::DELETED, {this, &NewsManager::onMediatorDeleted});
}

void NewsManager::onAwaited(const Notification& notification) {
    for (NewsData& item : allNews()) {
        // An item that is not possible now does not hear the notification, and its conditions make
        // no progress from it.
        if (!item.isPossible()) continue;
        for (NewsShowCondition& condition : item.conditions) condition.notificationSent(notification.name());
    }
}

void NewsManager::onMediatorRegistered(const Notification& notification) {
    for (NewsData& item : allNews()) {
        if (!item.isPossible()) continue;
        for (NewsShowCondition& condition : item.conditions)
            condition.mediatorShowed(notification.body<Mediator>()->exactClass().name);
    }
}

void NewsManager::onMediatorDeleted(const Notification& notification) {
    // The queue is filled only when the splash screen is deleted. The deletion of another mediator
    // just gives the waiting items a new chance.
    if (notification.body<SplashScreenMediator>()) queueWhatIsDue();
    if (!queue_.empty()) whenStageRests({this, &NewsManager::showNext});
}

void NewsManager::queueWhatIsDue() {
    for (NewsData& item : allNews()) {
        const TutorialStepData* const step = model().get<TutorialProxy>()->getStepData(item.alias);
        // A news item may have a tutorial step of the same alias; if that step is no longer
        // active, the item is passed over.
        if (item.isShowed || !item.isPossible() || (step && !step->active)) continue;
        const auto met = std::ranges::find_if(item.conditions, &NewsShowCondition::isConditionsDone);
        if (met == item.conditions.end()) continue;
        // It is marked when it is queued and not when it opens, so a later pass cannot queue it
        // twice.
        item.isShowed = true;
        queue_.push_back({item.alias, met->showLess});
    }
}

void NewsManager::showNext() {
    // The queue is kept as it is during a level, and the next deleted mediator tries again.
    if (screens::levelIsOnScreen()) return;
    // Takes the first item none of whose showLess screens is registered. If the first in the queue
    // is held back by an open screen and the second is not, the second is shown and the first
    // keeps its place.
    const auto next = std::ranges::find_if(queue_, [this](const Due& due) {
        return std::ranges::none_of(view().all(), [&](const auto& screen) {
            return contains(due.showLess, screen->exactClass().name);
        });
    });
    if (next == queue_.end()) return;
    // The alias is copied because erase destroys the entry it belongs to.
    const std::string alias = next->alias;
    queue_.erase(next);
    if (model().get<TutorialProxy>()->getStepData(alias)) send(GameNotifications::SAVE_TUTORIAL_STEP, alias);
    // One item opens at a time; when its window is deleted, onMediatorDeleted comes back here for
    // the next.
    openWindow<NewsMediator>(alias);
}

}  // namespace game
