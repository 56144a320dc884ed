#pragma once

#include <array>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "support/player.h"

// The album: every screen and window of the game as the test player finds it. `./test album` draws the pages,
// and the ordinary tests proofread them.

namespace album {

constexpr std::array<std::string_view, 8> languages{"en", "de", "ru", "fr", "es", "pt", "it", "tr"};

/// One thing that he does on the way to a page: a tap on the thing of this name, or anything else.
struct Step {
    Step(const char* thing) : take([thing](Player& player) { player.tap(thing); }) {}
    template <std::invocable<Player&> Action>
    Step(Action action) : take(std::move(action)) {}

    std::function<void(Player&)> take;
};

struct Page {
    std::string name;
    /// The class of the window or screen that is up at the end of the way.
    std::string shows;
    Saved saved{};
    std::vector<Step> way{};
    /// From its coming to the picture.
    double seconds = 1.6;
};
using Pages = std::vector<Page>;

/// The chapters, each in a file of its name.
Pages worldPages();
Pages levelPages();
Pages storyPages();
Pages shopPages();
Pages giftPages();
Pages friendPages();
Pages noticePages();
/// All of them, in that order.
const Pages& pages();

/// The chapters of what he meets only now and then.
Pages rareWindowPages();
Pages saidPages();
/// Both. The ordinary tests leave them out; `./test album` draws them in every language.
const Pages& rarePages();

/// A player of this language who stands before the page.
std::unique_ptr<Player> turnTo(const Page& page, std::string_view language);

}  // namespace album
