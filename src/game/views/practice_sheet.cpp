/*
 * Shows one practice sheet and hands the player's answer to the outcome. A table gives the texts,
 * parts and buttons for the kind of sheet; the mediator requests the layout once registered, fills
 * it from that row and opens it on the last layer. The buttons, the cross and the end of the video
 * countdown all lead to close(), which plays the layout backwards and then calls leave() with the
 * answer. If the layout cannot be had, open() goes straight to leave() with a refusal.
 */
#include "game/views/practice_sheet.h"

#include <utility>

#include "game/dataBase/shop/shop.h"
#include "game/lookup.h"
#include "game/services/in_app_billing_manager.h"
#include "game/sounds/sounds.h"
#include "game/views/widgets/clips.h"
#include "game/views/widgets/living.h"
#include "game/views/widgets/picture.h"
#include "game/views/widgets/texts.h"
#include "platform/app/timers.h"
#include "tarvex/framework/audio/audio.h"
#include "tarvex/framework/layers/layers_mediator.h"
#include "tarvex/framework/render/compositions/composition.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/render/views/text.h"

namespace game {

namespace {

using platform::PracticeSheet;
using tarvex::Audio;
using tarvex::AudioGroup;
using tarvex::Composition2D;
using tarvex::LayersMediator;
using tarvex::Text2D;
using Kind = PracticeSheet::Kind;
using Outcome = platform::PracticeSheets::Outcome;

constexpr const char* screenName = "practiceSheet";
constexpr int videoTenths = 50;  // of a second; the bar has a frame for each
constexpr double closingFps = 120;

// The constructor dereferences what findBy() returns, so a kind needs a row here before a sheet of
// it is shown. head and extra must match the names of parts in the layout, since showOnly()
// compares them.
struct Face {
    Kind kind;
    const char* head;
    const char* extra;  // what stands below the text
    const char* words;  // the keys of title and text begin with it
    const char* yes;    // null: there is only a way out
    const char* no;     // null, too: a cross in the corner
};

// clang-format off
constexpr Face faces[] = {
    {Kind::purchase,   "purchase",   "price",   "practice_store",  "button_take",       "practice_cancel"},
    {Kind::video,      "video",      "wait",    "practice_video",  nullptr,             nullptr},
    {Kind::login,      "login",      "company", "practice_login",  "button_fb_connect", "practice_cancel"},
    {Kind::invitation, "invitation", "quote",   "practice_invite", "practice_invite",   "practice_cancel"},
    {Kind::share,      "share",      "quote",   "practice_share",  "practice_share",    "practice_cancel"},
    {Kind::letter,     "letter",     "company", "practice_mail",   nullptr,             "button_ok"},
    {Kind::otherGame,  "otherGame",  "company", "practice_game",   nullptr,             "button_ok"},
};
// clang-format on

class PracticeSheetMediator final : public platform::Mediator {
public:
    PracticeSheetMediator(const PracticeSheet& sheet, Outcome outcome)
        : face_(*findBy(faces, &Face::kind, sheet.kind)),
          subject_(sheet.subject),
          price_{sheet.price, InAppBillingManager::catalogueCurrency()},
          outcome_(std::move(outcome)) {}

    void onRegister() override {
        tarvex::Render::getView("compositions/ui/practice_sheet.json", {this, &PracticeSheetMediator::open});
    }

private:
    void open(const tarvex::Result& result) {
        layout_ = viewFrom<Composition2D>(result);
        // The caller gets its answer even when there is nothing to show, and is not left waiting.
        if (!layout_) return leave(false);

        layout_->setName(screenName);
        bringToLife(*layout_);
        // The layout is filled before it is opened, so that it does not appear with the wrong
        // parts or texts.
        fill();
        view().get<LayersMediator>()->open(layout_, screenName, LayersMediator::layersCount - 1);
        Audio::play(Sounds::SOUND_MAP_WINDOW_OPEN, false, AudioGroup::WINDOW_OPEN_GROUP);
        layout_->playToEnd();
        if (face_.kind == Kind::video) countDown();
    }

    void fill() {
        showOnly("heads", face_.head);
        // An invitation or share without a subject shows the company part in place of an empty
        // quote. The string_view makes this a comparison of letters, not of addresses.
        showOnly("extras",
                 face_.extra == std::string_view("quote") && subject_.empty() ? "company" : face_.extra);
        setText("txtTitle", localized(std::string(face_.words) + "_title"));
        setText("txtText", localized(std::string(face_.words) + "_text"));
        setText("extras.price.txt", price_.text());
        setText("extras.quote.txt", subject_);
        offer("btnYes", face_.yes, true);
        // A refusal beside a btnYes goes on btnNo; alone, it goes on btnOnly. So a letter has only
        // btnOnly with "button_ok", and a video has none of the three and is left with the cross.
        offer("btnNo", face_.yes ? face_.no : nullptr, false);
        offer("btnOnly", face_.yes ? nullptr : face_.no, false);
        layout_->child("btnClose").setVisible(!face_.yes && !face_.no);
        makeButton(layout_->child("btnClose"), {this, [this] { close(false); }});
    }

    // A name that matches no part hides the whole set.
    void showOnly(std::string_view holder, std::string_view name) {
        layout_->child<Composition2D>(holder).forEachExemplar(
            [&](platform::DisplayObject& one) { one.setVisible(one.name() == name); });
    }

    void setText(const std::string& path, std::string text) {
        layout_->child<Text2D>(path).setText(std::move(text));
    }

    void offer(const std::string& button, const char* key, bool agrees) {
        layout_->child(button).setVisible(key != nullptr);
        // A null key must stop here, before it reaches localized(); the button stays hidden and
        // gets no handler.
        if (!key) return;
        setText(button + ".txt", localized(key));
        makeButton(layout_->child(button), {this, [this, agrees] { close(agrees); }});
    }

    void countDown() {
        layout_->child<Composition2D>("extras.wait").goTo(tenthsSeen_);
        // Rounds up to whole seconds: 0 tenths seen gives 59 / 10 = 5, 9 still gives 5, 10 gives
        // 49 / 10 = 4, and 50 gives 0.
        setText("extras.wait.txt", std::to_string((videoTenths - tenthsSeen_ + 9) / 10));
        // Compares the value before the increment, so the sheet closes on the 51st call, after 50
        // waits of 100 ms, and sets no further timer.
        if (tenthsSeen_++ == videoTenths) return close(true);
        countdown_ = platform::Timers::after(100, {this, &PracticeSheetMediator::countDown});
    }

    void close(bool agreed) {
        // The first answer counts. A second tap, or a countdown that ends while the sheet is
        // closing, changes nothing, and the closing starts just once.
        if (std::exchange(closing_, true)) return;
        // Stops the bar and the number from running on while the layout plays backwards.
        platform::Timers::cancel(countdown_);
        playSound(Sounds::SOUND_MAP_WINDOW_CLOSE);
        playBackwards(*layout_, closingFps, {this, [this, agreed] { leave(agreed); }});
    }

    void leave(bool agreed) {
        view().get<LayersMediator>()->closeWithName(screenName, true);
        view().del(*this);
        outcome_(agreed);
    }

    const Face& face_;
    std::string subject_;
    Price price_;
    Outcome outcome_;
    platform::Ref<Composition2D> layout_;
    platform::Timers::Id countdown_ = 0;
    int tenthsSeen_ = 0;
    bool closing_ = false;
};

}  // namespace

// The outcome moves into the mediator, which calls it from leave() and nowhere else.
void showPracticeSheet(const PracticeSheet& sheet, Outcome outcome) {
    platform::Facade::instance().view.reg<PracticeSheetMediator>(sheet, std::move(outcome));
}

}  // namespace game
