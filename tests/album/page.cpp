#include "album/page.h"

#include "album/steps.h"

namespace album {

const Pages& pages() {
    static const Pages all = [] {
        Pages joined;
        for (const auto chapter :
             {worldPages, levelPages, storyPages, shopPages, giftPages, friendPages, noticePages}) {
            for (Page& page : chapter()) joined.push_back(std::move(page));
        }
        return joined;
    }();
    return all;
}

std::unique_ptr<Player> turnTo(const Page& page, std::string_view language) {
    Saved saved = page.saved;
    saved.language = language;
    auto player = std::make_unique<Player>(saved);
    for (const Step& step : page.way) step.take(*player);
    until(page.shows).take(*player);
    player->wait(page.seconds);
    if (!isUp(*player, page.shows)) throw std::runtime_error(page.shows + " has gone before its picture");
    return player;
}

}  // namespace album
