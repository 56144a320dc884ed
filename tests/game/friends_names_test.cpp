// A hundred friends with the worst of names, in the windows that show names.

#include <doctest/doctest.h>

#include "game/dataBase/friends/friends.h"
#include "game/dataBase/gameplay/level_vo.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/update_data_vo.h"
#include "game/game_notifications.h"
#include "game/views/widgets/avatar.h"
#include "game/views/windows/ask/ask_window.h"
#include "game/views/windows/level/start_windows.h"
#include "game/views/windows/messages/messages_window.h"
#include "platform/scene/text.h"
#include "support/crowd.h"
#include "tarvex/framework/data/texts/localization_proxy.h"

using namespace game;
using platform::Value;

namespace {

// Friend i gets entry i % 9, so the order counts: the checks below know 2001 as the Cyrillic name,
// 2003 as the Arabic one and 2007 as the one with spaces and a flower. The \xff is no valid UTF-8.
const std::string names[]{std::string(300, 'W'),
                          "Щщщщщщщщщщщщщщщщщщщ",
                          "小鳥小鳥小鳥小鳥小鳥小鳥小鳥小鳥",
                          "عبد الرحمن بن محمد",
                          "🐦🐦🐦🐦🐦🐦🐦🐦🐦🐦🐦🐦🐦🐦",
                          "a\nb\nc\nd\ne\nf\ng",
                          "<b>{0}{1}</b>\xff",
                          " Zoë 🌸 Ünal ",
                          ""};

// The network supplies the names and the server's update the results, joined by the id 2000 + i.
// Both are needed before a friend can stand on the board of level_9.
void meetCrowd(Player& player, int count) {
    Crowd::join(player, [count](Crowd& its) {
        its.count = count;
        its.edit = [](int i, Value& one) {
            one.set("first_name", names[static_cast<std::size_t>(i) % std::size(names)]);
        };
    });
    Value state;
    for (int i = 0; i < count; ++i) {
        // The scores fall by one from friend to friend, 9,999,999 for 2000 and 9,999,998 for 2001,
        // so no two of them tie.
        const Value progress =
            Value::list({Value::object({{"levelAlias", "level_9"}, {"levelScore", 9'999'999 - i}})});
        state.edit("friends").set(std::to_string(2000 + i), Value::object({{"progress", progress}}));
    }
    transferData(state);
}

/// Every text of this name on the screen has letters, and all of them lie in its box.
void checkTexts(const platform::DisplayObject& view, std::string_view name, int& found) {
    // What lies in a hidden container is not seen either, so the search ends here and does not
    // reach its children.
    if (!view.visible()) return;
    if (const auto* field = dynamic_cast<const platform::TextField*>(&view); field && view.name() == name) {
        CAPTURE(field->text());
        const platform::Rect letters = field->textBounds();
        // A lower bound too, for a name of which nothing can be drawn would fit into any box.
        CHECK(letters.width > 20);
        CHECK(letters.width <= field->boxSize().x + 2);
        CHECK(letters.height <= field->boxSize().y + 2);
        ++found;
    }
    if (const auto* container = dynamic_cast<const platform::Container*>(&view)) {
        for (const auto& child : container->children()) checkTexts(*child, name, found);
    }
}

// The count lets the caller demand a number of fields; without it a window that shows no names at
// all would pass.
int fittingTexts(std::string_view name) {
    int found = 0;
    checkTexts(*platform::Renderer::current()->stage(), name, found);
    return found;
}

}  // namespace

TEST_CASE("a name of any length or script is legible and stays inside its place") {
    Player player({.level = 9, .language = "ru", .connected = true});
    meetCrowd(player, 100);
    const auto shown = [&](const char* id) {
        return shortName(*player.proxy<FriendsProxy>().getFriendByID(id));
    };
    // A long name is cut and closed with a dot, one in Arabic script gives way to the Russian word
    // for friend, and the last loses its flower and its outer spaces.
    CHECK(shown("2001") == "Щщщщщщщщщщщщщ.");
    CHECK(shown("2003") == "Друг");
    CHECK(shown("2007") == "Zoë Ünal");

    openWindow<AskMediator>(ConfigWindows::ASK_LIFE);
    player.waitFor<AskMediator>();
    CHECK(fittingTexts("txtPlayerName") >= 6);
    player.picture("friends-names-ask");
    player.tap("btnClose");
    player.waitUntilGone<AskMediator>();

    Value state;
    // Each friend writes twice, first with a life and then with help: messages 5 and 105 both come
    // from 2005.
    for (int i = 0; i < 200; ++i) {
        const char* type = i < 100 ? "accept_life" : "accept_helping";
        state.edit("messagesData")
            .edit("list")
            .push(Value::object({{"type", type}, {"friendID", 2000 + i % 100}}));
    }
    transferData(state);
    player.tap("letter");
    player.waitFor<MessagesMediator>();
    CHECK(fittingTexts("messageText") >= 4);
    player.picture("friends-names-letters");
    player.tap("btnClose");
    player.waitUntilGone<MessagesMediator>();

    player.facade.send(GameNotifications::PREPARE_LEVEL, platform::make<PrepareLevelVO>("level_9"));
    player.waitFor<StartLevelMediator>();
    CHECK(fittingTexts("txtPlayerName") == 2);
}

TEST_CASE("the names of the birds and of the player follow the language") {
    Player player({.level = 9, .language = "fr", .connected = true});
    const auto names = [&] {
        return player.proxy<FriendsProxy>().getFriendByID("1001")->firstName() + " " +
               player.proxy<PlayerProxy>().firstName();
    };
    CHECK(names() == "Papa Toi");
    player.proxy<tarvex::LocalizationProxy>().setLanguage("de");
    player.wait(1);
    CHECK(names() == "Vater Du");

    // Also those who stand on the network's later pages.
    std::string language = "de";
    // The edit holds the variable by reference, so the network answers in whatever language it
    // names when it is asked.
    Crowd::join(player, [&](Crowd& its) {
        its.count = 60;
        its.edit = [&](int i, Value& one) { one.set("first_name", language + std::to_string(i)); };
    });
    // Set before the game changes its own language, or friends asked for again would still come
    // with German names.
    language = "tr";
    player.proxy<tarvex::LocalizationProxy>().setLanguage("tr");
    player.wait(1);
    for (const auto& one : player.proxy<FriendsProxy>().generateFriendsList())
        CHECK(one->firstName().starts_with("tr"));
}
