/*
 * Answers the addresses that open in a browser with small fixed HTML pages. Each handler ignores
 * the call and the message, and hands a title and a text to page, which sets them into one common
 * frame. The table in pages ties addresses to handlers. Nothing here reads or changes any state,
 * so the same address gives the same page each time.
 */
#include "server/feature.h"

namespace practice {

namespace {

// Written into every page, so that a page needs no second request. The font is only named, not
// loaded; a machine without it shows its own sans-serif.
constexpr std::string_view style =
    "body{margin:0;min-height:100vh;display:grid;place-items:center;color:#5a3418;"
    "background:linear-gradient(#8fd8f5,#d9f3d0);font:1.15rem/1.5 Comfortaa,sans-serif}"
    "main{max-width:30rem;margin:1rem;padding:1.5rem 2.5rem;background:#fff4d8;"
    "border:.6rem solid #b9783a;border-radius:2rem;box-shadow:0 .5rem 0 #0002}"
    "footer{font-size:.85rem;opacity:.75}";

// Title and text go in as they are, so callers write HTML: privacy relies on this for its code
// tag. A literal "<" must be written as an entity.
Response page(const std::string& title, const std::string& text) {
    // The content type must be given, as a response is JSON by default. Delivery and delay keep
    // their defaults: whole, and at once.
    return {200,
            "<!doctype html><html lang=en><meta charset=utf-8>"
            "<meta name=viewport content='width=device-width'><title>" +
                title + "</title><style>" + std::string(style) + "</style><main><h1>" + title + "</h1><p>" +
                text +
                "</p><footer>This page comes from the practice server of Zovedu Reduzu, on your own machine. "
                "Nothing leaves it.</footer></main></html>",
            "text/html; charset=utf-8"};
}

Response game(Call&, const Message&) {
    return page(
        "Zovedu Reduzu",
        "Two bird heroes, a slingshot and a sleeping garden. The store, the videos and the friends in "
        "this game are for practice: no money is charged, and nothing is posted.");
}

Response terms(Call&, const Message&) {
    return page("Terms of Service",
                "Play as much as you like. There is no account and no contract, and the store's prices are "
                "play money: nothing is ever charged.");
}

Response privacy(Call&, const Message&) {
    return page("Privacy Policy",
                "Your progress, the game's logs and its notes on how you play lie in your own data folder, "
                "under <code>zovedu-reduzu</code>. Delete that folder, and all of it is gone.");
}

Response community(Call&, const Message&) {
    return page("The community",
                "It has five members, all with feathers: father, mother, the chick, the toucan and, if you "
                "invite him, the raven. You meet them in the game, under Connect.");
}

Response store(Call&, const Message&) {
    return page("The store",
                "A real store would offer the game here. This one has nothing to sell or install.");
}

Response post(Call&, const Message&) {
    return page("Well played!", "A shared post would lead here. Only the birds have heard of it.");
}

}  // namespace

/// What the game opens in the browser. The first is also what its probes of the connection ask for.
Feature pages() {
    // The community is listed with and without the last slash, and both lead to one handler.
    return {.name = "pages",
            .addresses = {
                {"", game},
                {"pages/game", game},
                {"pages/terms", terms},
                {"pages/privacy", privacy},
                {"pages/community", community},
                {"pages/community/", community},
                {"pages/store/", store},
                {"pages/posts/", post},
            }};
}

}  // namespace practice
