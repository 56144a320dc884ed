/*
 * Draws the running event, with its info, rating and progress pages, and the window with its
 * result. Both read their data from the shared EventsDataProxy through events() whenever they
 * draw. For the running event, fill() builds the rating list first, then the progress page if the
 * addon is active, and last the tabs and the opening page. The result window takes the reward on
 * leaving, which sends the request and clears the event's data, so the prizes are made before
 * that.
 */
#include "game/views/windows/events/events_window.h"

#include <algorithm>

#include "game/dataBase/ask.h"
#include "game/dataBase/events/events_data.h"
#include "game/dataBase/gameplay/level_vo.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/progress/world.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/requests/events.h"
#include "game/views/mediators.h"
#include "game/views/widgets/clips.h"
#include "game/views/widgets/countdown_text.h"
#include "game/views/widgets/list_view.h"
#include "game/views/widgets/picture.h"
#include "game/views/widgets/reward_row.h"
#include "tarvex/framework/render/views/definitions.h"
#include "tarvex/framework/render/views/text.h"

namespace game {

using platform::Value;
using tarvex::Composition2D;
using tarvex::Text2D;

namespace {

constexpr double rowPitch = 93, faceSize = 64;
/// So many rivals show above the player's row: he sees whom to catch.
constexpr int rowsAbovePlayer = 2;
// The layout's stages are part_1 to part_4; sections past the fourth are not drawn.
constexpr std::size_t sectionsCount = 4;

constexpr struct Page {
    std::string_view name, tab;
} pages[] = {{"info", "tabInfo"}, {"rating", "tabRating"}, {"progress", "tabProgress"}};
// Both bars are wired and kept up to date, though fillTabs() leaves just one of them visible.
constexpr const char* tabBars[]{"twoTabs", "threeTabs"};

// Sorted by lastPlace, because showMedal() takes the first entry that reaches the place. A new
// medal has to go in at its rank.
constexpr struct {
    int lastPlace;
    std::string_view label;
} medals[] = {{1, "gold"},    {2, "silver"}, {3, "bronze"},
              {10, "violet"}, {25, "blue"},  {EventResult::MAX_PLACE_TO_REWARD, "green"}};

EventsDataProxy& events() { return proxy<EventsDataProxy>(); }

void showMedal(Composition2D& clip, int place) {
    // Place 2 finds silver, 7 finds violet and 11 finds blue. A place of 0 would find gold, so the
    // test for place > 0 below is needed; a place past the last entry finds none.
    const auto* medal =
        std::ranges::find_if(medals, [&](const auto& each) { return place <= each.lastPlace; });
    clip.setVisible(place > 0 && medal != std::end(medals));
    if (clip.visible()) clip.gotoLabel(medal->label);
}

/// Each host's rivals take the portraits in another order.
void showFace(Composition2D& faces, const EventBotVO& who) {
    if (who.isPlayer()) return faces.gotoLabel("hero");
    const auto& hosts = EventsDataAliases::CHARACTERS;
    // An unknown character gives the position past the last host, which still works as an offset.
    const auto host = std::ranges::find(hosts, events().character()) - hosts.begin();
    // The remainder leaves out the top number: with 11 frames, bot 9 under host 1 gets (9 + 3) %
    // 10 = 2. Each step to the next host shifts the portraits by three.
    faces.goTo(static_cast<int>((who.botId + 3 * host) % (faces.totalFrames() - 1)));
}

void showProfilePicture(Composition2D& place) {
    tarvex::ViewDefinition* avatar = proxy<PlayerProxy>().avatarDef();
    const auto picture = avatar ? avatar->getNew() : nullptr;
    // The width is the divisor below, so a missing picture or one without a size is left out.
    if (!picture || picture->width() < 1) return;
    // A picture 128 wide gets the scale 0.5 and so fills the 64 of faceSize; the offset then moves
    // it by half of that to the left and up.
    picture->setScale(faceSize / picture->width());
    picture->setPosition({-faceSize / 2, -faceSize / 2});
    place.addChild(picture);
}

/// What counts for an event is won in the levels.
void playOn() {
    send(GameNotifications::PREPARE_LEVEL,
         platform::make<PrepareLevelVO>(world().lastUnlockedLevel()->alias()));
}

class EventsWindowTextUpdateCommand final : public WindowTexts<EventsWindowMediator> {
    void write(EventsWindowMediator& window) override {
        // The type is part of both text keys, so without one the layout's own texts stay.
        if (events().eventType().empty()) return;
        window.setText("txtTitle", localized("window_events_type_" + events().eventType()));
        window.setText("info.description", localized("window_events_description_" + events().eventType()));
    }
};

class EventsWindowButtonsCommand final : public WindowButtons<EventsWindowMediator> {
    void pressed(const std::string& button) override {
        if (button == "btnTakePrize") return window().takePrize();
        if (button == "btnMC") return window().closeThen({&window(), &playOn});
        closeWindow();
    }
};

}  // namespace

void showEventHost(Composition2D& hosts, std::string_view character) {
    // A character without a label of its own is shown as the tucan.
    hosts.gotoLabel(hosts.hasLabel(character) ? character : "tucan");
}

// ---- The running event ----

EventsWindowMediator::EventsWindowMediator()
    : GameWindow(NAME, Priority::PRIORITY_NORMAL,
                 commands<EventsWindowButtonsCommand, EventsWindowTextUpdateCommand>()) {
    backdrop = Backdrop::whenOpen;
}

// fill() adds this component to the clip, so list() may be called only after that.
ListView& EventsWindowMediator::list() const { return *part("rating.list").getComponent<ListView>(); }

void EventsWindowMediator::fill() {
    const bool special = events().addonIsActive();
    part("back_event").gotoLabel(special ? "special" : "default");
    showCountdown(part<Text2D>("timer.txtDial"), [] { return events().activeTime(); });
    showEventHost(part("info.character"), events().character());
    for (const char* emblem : {"info.icon", "leftEmblem", "rightEmblem"})
        showLabel(part(emblem), events().eventType());
    part("rating.list")
        .addComponent<ListView>(part("rating.row"), rowPitch)
        .show(events().topVec().size(), {this, &EventsWindowMediator::fillRow});
    if (special) fillProgress();

    // The tabs and pages come last, as showPage() scrolls the list that was added above.
    fillTabs(special);
    // The flag is cleared as it is read: the info page opens the first time, and the rating page
    // from then on.
    showPage(std::exchange(events().isFirstShow, false) ? "info" : "rating");
}

void EventsWindowMediator::fillTabs(bool withProgress) {
    setVisible("twoTabs", !withProgress);
    setVisible("threeTabs", withProgress);
    setVisible("threeTabs.marker", events().showIconNew());
    for (const char* bar : tabBars) {
        // The listener below captures page by reference. That is sound because it refers to an
        // element of the static array, which outlives the window.
        for (const Page& page : pages) {
            // A bar need not have a tab for each page; the missing ones are skipped here and in
            // showPage().
            if (auto* tab = part(bar).getExemplarByName<Composition2D>(page.tab))
                onTap(tab->child("reach"), {this, [this, &page] { showPage(page.name); }});
        }
    }
}

void EventsWindowMediator::showPage(std::string_view name) {
    for (const Page& page : pages) {
        setVisible(page.name, page.name == name);
        for (const char* bar : tabBars) {
            if (auto* tab = part(bar).getExemplarByName<Composition2D>(page.tab))
                tab->child<Composition2D>("flap").gotoLabel(page.name == name ? "open" : "shut");
        }
    }
    // Places count from 1 and rows from 0. Place 10 is row 9, and 9 - 2 = 7 leaves rows 7 and 8
    // above it. The first three places all give 0, the top of the list.
    if (name == "rating") list().goToRow(std::max(events().userData().botPlace - 1 - rowsAbovePlayer, 0));
    // Opening the page hides the marker on the tab, whether or not the prize is taken.
    if (name == "progress") setVisible("threeTabs.marker", false);
}

void EventsWindowMediator::fillRow(Composition2D& row, int index) {
    const EventBotVO& who = events().topVec()[static_cast<std::size_t>(index)];
    // Only the player's own row gets the word for "you" in place of an empty name; a rival's name
    // is shown as it is.
    const bool nameless = who.isPlayer() && who.botName.empty();
    row.child("own").setVisible(who.isPlayer());
    row.child<Text2D>("num").setText(std::to_string(index + 1));
    row.child<Text2D>("txtPlayerName").setText(nameless ? localized("window_events_you") : who.botName);
    // The score is a double and is bounded to between 0 and one billion before the cast, so a huge
    // or negative one still gives a number that fits.
    row.child<Text2D>("txtPlayerScore")
        .setText(groupedNumber(static_cast<long long>(std::clamp(who.botScore, 0.0, 1e9))));
    showLabel(row.child<Composition2D>("unit"), events().eventType());
    showMedal(row.child<Composition2D>("rewardIcon"), index + 1);
    showFace(row.child<Composition2D>("ico"), who);
    if (who.isPlayer()) showProfilePicture(row.child<Composition2D>("photo"));
}

/// A player who has climbed sees his row land in its new place.
void EventsWindowMediator::opened() {
    // The player at place 4 has row 3. If he has not climbed, there is no row to move and nothing
    // happens.
    Composition2D* row = events().placeBigger() ? list().row(events().userData().botPlace - 1) : nullptr;
    if (!row) return;
    // Made the last child of its parent, so that the enlarged row is drawn over its neighbours.
    row->parent()->setChildIndex(row, row->parent()->numChildren() - 1);
    row->setScale(3);
    platform::Tween::to(row, 0.8, {{"scale", 1}}, platform::ease::bounceOut);
}

// Called by fill() and again when the request of takePrize() has ended, so it draws from the
// proxy's present state and keeps nothing between calls.
void EventsWindowMediator::fillProgress() {
    if (!events().eProgressData()) return;
    const auto& sections = events().eProgressData()->sections;
    const int score = static_cast<int>(events().userData().botScore);
    constexpr double pitch = 118;
    const auto shown = static_cast<double>(std::min<std::size_t>(sections.size(), sectionsCount));
    int start = 0, toGo = 0;
    for (std::size_t i = 0; i < sectionsCount; ++i) {
        Composition2D& stage = part("progress.part_" + std::to_string(i + 1));
        stage.setVisible(i < sections.size());
        if (!stage.visible()) continue;
        // Centres the visible stages round 0: three stand at -118, 0 and 118, and four at -177,
        // -59, 59 and 177.
        stage.setX(pitch * (static_cast<double>(i) - (shown - 1) / 2));
        const AddonEventVO& section = sections[i];
        // The counts are running totals, so each bar covers just its own stretch. With sections at
        // 10 and 30 and a score of 18, the second bar shows 8 of 20.
        showProgress(stage.child<Composition2D>("loadLine"), score - start, section.count - start);
        stage.child<Text2D>("loadLine.txt").setText(std::to_string(section.count));
        auto& prize = stage.child<Composition2D>("prize");
        if (!section.reward.empty()) showReward(prize, section.reward.front());
        if (section.taked) makeGrey(prize);
        // Keeps the distance to the first section not yet reached. With counts of 10, 30 and 60
        // and a score of 18, it is 0, then 12, and stays 12. If it is still 0 after the loop, no
        // drawn section is left to reach.
        if (toGo == 0) toGo = std::max(section.count - score, 0);
        start = section.count;
    }
    setText("progress.panelCount.count", groupedNumber(toGo));
    setVisible("progress.panelCount", toGo > 0);
    setVisible("progress.countFull", toGo == 0);
    setVisible("progress.btnTakePrize", events().showIconNew());
}

void EventsWindowMediator::takePrize() {
    // There may be nothing to take, and then no request is sent.
    const AddonEventVO* section = events().prizeToTake();
    if (!section) return;
    // Hidden before the request, so that it cannot be pressed again while the answer is awaited.
    // fillProgress() runs after an answer and after a failure, and brings the button back if a
    // prize is still to be had.
    setVisible("progress.btnTakePrize", false);
    ask<RequestEventTakeSnowflake>(
        {.data = Value::object({{RequestEventTakeSnowflake::COUNT, section->count}}),
         .onAnswer = {this, &EventsWindowMediator::fillProgress},
         .onFailure = {this, &EventsWindowMediator::fillProgress}});
}

// ---- Its result ----

EventsFinishWindowMediator::EventsFinishWindowMediator() : GameWindow(NAME, Priority::PRIORITY_NORMAL) {
    backdrop = Backdrop::whenOpen;
}

void EventsFinishWindowMediator::fill() {
    // Without a result a default one stands in, so the lines below need no test for a missing
    // value.
    const EventResult result = events().result().value_or(EventResult());
    const bool rewarded = !result.reward.empty();
    // The event's name is set as the title only for a finished event; otherwise the title is left
    // alone.
    if (events().finishEvent()) setText("txtTitle", localized("window_events_type_" + events().eventType()));
    setText("title", localized(rewarded ? "window_events_finish_title1" : "window_events_finish_title2"));
    setText("description",
            localized(rewarded ? "window_events_finish_descr1" : "window_events_finish_descr2"));
    setText("outcome.standing.place", std::to_string(result.place));
    setVisible("outcome.standing", result.place > 0);
    showMedal(part("outcome.standing.medal"), result.place);
    // The flower takes the medal's spot for a place that earns none, so this has to follow
    // showMedal(), which decides on the medal.
    setVisible("outcome.standing.flower", !part("outcome.standing.medal").visible());
    setText("btnMC.txtBtn", localized(rewarded ? "good_job_window_title" : "button_ok"));
    for (const char* shown : {"head", "outcome"}) part(shown).gotoLabel(rewarded ? "rewarded" : "unrewarded");
    showLabel(part("head.gathered"), events().eventType());
    if (!result.reward.empty()) showReward(part("outcome.prize"), result.reward.front());
    showEventHost(part("character"), events().character());
    part("back_event").gotoLabel(events().eProgressData() ? "special" : "default");
}

void EventsFinishWindowMediator::takeReward() {
    if (!events().finishEvent()) return;
    // The reward has to be read before clearDatas(). prizes_ holds it from here on, for the flight
    // in leaving().
    prizes_ = platform::make<Prizes>(events().result().value_or(EventResult()).reward);
    ask<RequestEventTakeRatingReward>();
    events().clearDatas();
}

void EventsFinishWindowMediator::leaving() {
    takeReward();
    // prizes_ stays null when no finished event was found, and then nothing flies.
    if (prizes_) prizes_->flyFrom({part("outcome.prize").localToGlobal({})});
}

}  // namespace game
