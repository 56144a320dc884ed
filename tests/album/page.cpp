/*
 * Joins the chapters into two lists, each built at its first use and then kept, and leads a new
 * player to a page. turnTo starts from the page's saved game in the wanted language, takes the
 * steps and waits for the window.
 */
#include "album/page.h"

#include <algorithm>

#include "album/steps.h"

namespace album {

namespace {

Pages joined(std::initializer_list<Pages (*)()> chapters) {
    Pages all;
    for (const auto chapter : chapters) std::ranges::move(chapter(), std::back_inserter(all));
    return all;
}

}  // namespace

const Pages& pages() {
    static const Pages all =
        joined({worldPages, levelPages, storyPages, shopPages, giftPages, friendPages, noticePages});
    return all;
}

const Pages& rarePages() {
    static const Pages all = joined({rareWindowPages, saidPages});
    return all;
}

std::unique_ptr<Player> turnTo(const Page& page, std::string_view language) {
    Saved saved = page.saved;
    saved.language = language;
    auto player = std::make_unique<Player>(saved);
    for (const Step& step : page.way) step.take(*player);
    until(page.shows).take(*player);
    player->wait(page.seconds);
    // A window may close by itself during the wait; without this the picture would show something
    // else under the page's name.
    if (!isUp(*player, page.shows)) throw std::runtime_error(page.shows + " has gone before its picture");
    return player;
}

}  // namespace album
