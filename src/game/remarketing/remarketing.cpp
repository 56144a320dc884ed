/*
 * Takes banner records from the hosting page, loads their pictures, and shows a fitting banner
 * when a moment of the game is announced. A call from the page becomes a notification whose
 * command fills the proxy's list, and each loaded picture then asks for a window at the start
 * moment. The opening command draws a banner, checks it, and books the show on the record itself.
 * A ticker works through the same list every second and counts down the rest after a show.
 */
#include "game/remarketing/remarketing.h"

#include "game/dataBase/progress/world.h"
#include "game/game_notifications.h"
#include "game/lookup.h"
#include "game/proxies.h"
#include "game/screens.h"
#include "platform/core/clock.h"
#include "platform/services/hosting_page.h"
#include "platform/services/services.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/common/raster/bitmaps_proxy.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/sample.h"
#include "tarvex/utils/log.h"
#include "tarvex/utils/words.h"

namespace game {

using platform::Notification;
using platform::Value;
using tarvex::log;

// The moments come as one text with commas: "1,3" becomes "1" and "3", which are EVENT_START and
// EVENT_FAIL.
RemarketingData RemarketingData::read(const Value& record) {
    RemarketingData banner;
    readKey(record, "i", banner.bannerId);
    readKey(record, "z", banner.bannerZone);
    readKey(record, "d", banner.bannerDelay);
    readKey(record, "m", banner.bannerPeak);
    readKey(record, "p", banner.bannerPriority);
    readKey(record, "ls", banner.bannerLevelStart);
    readKey(record, "le", banner.bannerLevelEnd);
    readKey(record, "img", banner.bannerImage);
    readKey(record, "link", banner.bannerLink);
    std::string moments;
    readKey(record, "e", moments);
    banner.bannerEvents = tarvex::split(moments, ',');
    return banner;
}

namespace {

// Fetches the list through the proxy on each call, so no reference outlives a reload. It throws
// while RemarketingProxy is not registered.
std::vector<RemarketingData>& banners() { return proxy<RemarketingProxy>().vectorRemarketingData; }

/// Tells the hosting page that it may hand in its banners.
struct SendRemarketingCommand final : platform::Command {
    void execute(const Notification&) override {
        if (const auto page = platform::Services::instance().page) {
            // The page is called by this text, so a change of spelling here has to be matched
            // there.
            page->call("gameIsReadForBanners", {});
            log::info("gameIsReadForBanners send!");
        } else {
            log::warning("Error send remarketing, not available");
        }
        complete();
    }
};

/// Takes the page's records, and lives until their pictures have been tried.
class GetRemarketingDataCommand final : public platform::Command {
    void execute(const Notification& notification) override {
        log::info(notification.value(), " remarketing data");
        // New records join those already in the list; a record handed in twice makes two banners.
        for (const Value& record : notification.value().items())
            banners().push_back(RemarketingData::read(record));
        for (const RemarketingData& banner : banners()) {
            if (!banner.bannerImage.empty()) pictures_.push_back(banner.bannerImage);
        }
        // The full count is set before the first request, so a picture that is ready at once
        // cannot bring it to zero while others are still to be asked for.
        missing_ = pictures_.size();
        if (missing_ == 0) return complete();
        for (const std::string& link : pictures_)
            tarvex::Render::getView(link, {this, &GetRemarketingDataCommand::onPicture});
    }

    /// Once a picture is on the graphics card, its file and its raster only take room.
    void onPicture() {
        // With three pictures the count goes 2, 1, 0. The first two calls only ask for a window;
        // the third also clears the content of all three and ends the command.
        if (--missing_ == 0) {
            for (const std::string& link : pictures_) {
                tarvex::Sample::clearContent(link);
                model().get<tarvex::BitmapsProxy>()->clearGroup(link);
            }
        }
        // Asked after each picture, so a banner need not wait for the slowest one. While a banner
        // is open, openBanner() refuses another.
        send(GameNotifications::OPEN_REMARKETING_WINDOW, RemarketingProxy::EVENT_START);
        if (missing_ == 0) complete();
    }

    std::vector<std::string> pictures_;
    std::size_t missing_ = 0;
};

// The notification's value is the moment. One banner is drawn before the checks, so if it is
// resting or does not suit the player, nothing is shown this time.
class OpenRemarketingWindowCommand final : public platform::Command {
    void execute(const Notification& notification) override {
        RemarketingData* banner = draw(notification.value().asText());
        if (banner && isReady(*banner) && suitsPlayer(*banner) &&
            screens::openBanner(banner->bannerImage, banner->bannerLink)) {
            // Booked only after the window has really opened, so a refused show costs neither a
            // show nor a rest.
            --banner->bannerPeak;
            banner->banner_time += banner->bannerDelay;
        }
        complete();
    }

    /// By lot among the most urgent ones of this moment.
    static RemarketingData* draw(const std::string& moment) {
        // These point into the proxy's vector and hold only until something is added to it, so
        // they are used at once and not stored.
        std::vector<RemarketingData*> best;
        int priority = RemarketingData::none;
        for (RemarketingData& banner : banners()) {
            // A priority equal to the best so far passes. For fitting banners with 2, 5, 5 and 3,
            // the 2 is dropped at the first 5, both fives stay, the 3 is skipped, and the lot
            // falls between the fives.
            if (banner.bannerPriority < priority || !contains(banner.bannerEvents, moment)) continue;
            if (banner.bannerPriority > priority) best.clear();
            priority = banner.bannerPriority;
            best.push_back(&banner);
        }
        if (best.empty()) return nullptr;
        return best[static_cast<std::size_t>(platform::Random::below(static_cast<int>(best.size())))];
    }

    // bannerPeak starts at -1, so a banner whose number of shows was never set is not shown.
    static bool isReady(const RemarketingData& banner) {
        return !banner.bannerImage.empty() && !banner.bannerLink.empty() && banner.bannerPeak > 0 &&
               !banner.timeBlock;
    }

    bool suitsPlayer(const RemarketingData& banner) const {
        const int start = banner.bannerLevelStart, end = banner.bannerLevelEnd;
        if (start == RemarketingData::none && end == RemarketingData::none) return true;
        const int order = reachedLevelOrder();
        // The lower bound is left out and the upper one included: with 5 and 10, levels 6 to 10
        // fit. If only one bound is set, the banner fits nobody.
        if (start != RemarketingData::none && start < order && order <= end) return true;
        log::warning("Error in banner data! Incorrect level start or end!  ", start, " / ", end, " / ",
                     order);
        return false;
    }
};

struct BlockTickerCommand final : platform::Command {
    void execute(const Notification&) override {
        for (RemarketingData& banner : banners()) {
            // The flag is set before the count goes down, so a delay of 3 blocks for three ticks,
            // leaving 2, 1 and 0, and the fourth tick frees the banner.
            banner.timeBlock = banner.banner_time > 0;
            if (banner.timeBlock) --banner.banner_time;
        }
        complete();
    }
};

}  // namespace

void RemarketingProxy::onRegister() {
    on<SendRemarketingCommand>(GameNotifications::SEND_REMARKETING_READY_COMMAND);
    on<GetRemarketingDataCommand>(GameNotifications::GET_REMARKETING_DATA_COMMAND);
    on<OpenRemarketingWindowCommand>(GameNotifications::OPEN_REMARKETING_WINDOW);
    on<BlockTickerCommand>(tarvex::BaseNotifications::TICKER_STEP_SECOND);
    // The page's list of records is the first argument of its call.
    const auto onCall = [this](const Value& arguments) { callBackRemarketing(arguments.at(0)); };
    if (const auto page = platform::Services::instance().page)
        page->addCallback("callBackRemarketing", {this, onCall});
}

// Hands the records on as a notification, so that the waiting for pictures lies in a command and
// not in the proxy.
void RemarketingProxy::callBackRemarketing(const Value& records) {
    send(GameNotifications::GET_REMARKETING_DATA_COMMAND, records);
}

}  // namespace game
