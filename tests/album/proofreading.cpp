/*
 * Looks at what is drawn and tells each fault as a text; an empty text means none. faultsOfTexts
 * and faultsOfButtons begin with the views in front on the current renderer's stage, while
 * faultsOfNumbers reads the texts of all languages from the proxy. tightness and wordsInFront only
 * measure and collect. faultsOfButtons moves the pointer and so may change the page, which is why
 * texts are better judged before it.
 */
#include "album/proofreading.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <regex>

#include "album/page.h"
#include "game/dataBase/common/user_control.h"
#include "game/dataBase/texts/localized.h"
#include "game/views/world/gestures.h"
#include "platform/core/utf8.h"
#include "platform/scene/text.h"
#include "support/drawn.h"
#include "support/player.h"
#include "tarvex/framework/audio/audio.h"
#include "tarvex/framework/data/texts/localization_proxy.h"
#include "tarvex/framework/render/compositions/composition.h"
#include "tarvex/utils/components/button_component.h"

namespace album {

using platform::DisplayObject;
using platform::make;
using platform::Point;
using platform::Rect;
using platform::Ref;
using platform::Renderer;
using platform::TextField;
using platform::TouchPhase;

namespace {

constexpr double leastLegibleSize = 20;

Rect screen() { return {0, 0, Renderer::current()->stageWidth(), Renderer::current()->stageHeight()}; }

/// How far two rectangles reach into each other; negative when they are apart.
double overlap(const Rect& a, const Rect& b) {
    // The smaller of the two directions decides: a reach of 3 across and 5 down gives 3. Edges
    // that merely touch give 0, so callers ask for more than that.
    return std::min(std::min(a.x + a.width, b.x + b.width) - std::max(a.x, b.x),
                    std::min(a.y + a.height, b.y + b.height) - std::max(a.y, b.y));
}

/// From the bottom to the top, all that is drawn above the last cover: a window's night, a list that unfolds.
std::vector<DisplayObject*> inFront() {
    std::vector<DisplayObject*> drawn = drawnIn(*Renderer::current()->stage());
    const auto covers = [](const DisplayObject* view) {
        return view->name() == "backImg" || view->name() == "drawer";
    };
    // The search runs from the top down, and base() points just behind the cover it finds, so the
    // cover goes too. Without a cover it is the beginning, and nothing is erased.
    drawn.erase(drawn.begin(), std::find_if(drawn.rbegin(), drawn.rend(), covers).base());
    return drawn;
}

// ---- Texts ----

Rect inkOf(const TextField& field) {
    // The two corners may change places when a parent is mirrored, hence the minimum and the
    // absolute size.
    const Rect own = field.textBounds();
    const Point from = field.localToGlobal({own.x, own.y});
    const Point to = field.localToGlobal({own.x + own.width, own.y + own.height});
    return {std::min(from.x, to.x), std::min(from.y, to.y), std::abs(to.x - from.x), std::abs(to.y - from.y)};
}

/// Without those that a speech bubble covers.
std::vector<TextField*> textsInFront() {
    std::vector<TextField*> texts;
    for (DisplayObject* view : inFront()) {
        if (view->name() == "bubble") {
            const Rect bubble = view->getBounds(nullptr);
            // The views come from the bottom up, so only texts already collected, those beneath
            // the bubble, are dropped. The bubble's own words come later and stay.
            std::erase_if(texts, [&](const TextField* field) { return overlap(inkOf(*field), bubble) > 0; });
        }
        auto* field = dynamic_cast<TextField*>(view);
        if (field && !field->text().empty() && overlap(field->getBounds(nullptr), screen()) > 0)
            texts.push_back(field);
    }
    return texts;
}

/// The scale at which its words fit its box, whether or not it shrinks by itself.
double fittingScale(const TextField& field) {
    // Such a field takes its size from its words, so there is no box to outgrow.
    if (field.autoSize() != platform::AutoSize::none) return 1;
    // The trial is a separate field with the same words, box and format, which leaves the one on
    // the stage as it is.
    const auto trial = make<TextField>(field.text(), field.boxSize().x, field.boxSize().y, field.format());
    trial->setAutoScale(true);
    return trial->textScale();
}

std::string lettersMissing(const TextField& field) {
    std::string missing;
    for (const char32_t code : platform::decodeUtf8(field.text())) {
        // Blanks leave no ink and would otherwise count as missing.
        if (code <= U' ' || code == U'\u00a0') continue;
        const std::string letter = platform::encodeUtf8({&code, 1});
        // Each letter is set alone in a wide box, so empty bounds are not for want of room.
        if (make<TextField>(letter, 999, 999, field.format())->textBounds().empty()) missing += letter;
    }
    return missing;
}

/// What scrolls may be cut by the edge of its list, or of the screen.
bool scrolls(const DisplayObject& view) {
    // Starts with the view itself, so its own mask counts as much as one further up.
    for (const DisplayObject* above = &view; above; above = above->parent()) {
        if (above->mask() || above->name() == "map" || above->name() == "moonLand") return true;
    }
    return false;
}

/// Whether it comes too near to an end of the long button that it stands on.
bool touchesRim(const TextField& field) {
    constexpr double leastMargin = 0.28;  // of the button's height
    const Rect ink = inkOf(field);
    for (const platform::Container* above = field.parent(); above; above = above->parent()) {
        const auto* button = dynamic_cast<const tarvex::Composition2D*>(above);
        const auto* face = button ? button->getExemplarByName("face") : nullptr;
        // Parents without a face are passed over; the nearest one that has a face decides.
        if (!face) continue;
        const Rect its = face->getBounds(nullptr);
        const double margin = std::min(ink.x - its.x, its.x + its.width - ink.x - ink.width);
        // A face of 300 by 100 asks for 28 on either side, so ink that begins 20 from its left end
        // is too near. Faces no longer than twice their height are exempt.
        return its.width > 2 * its.height && overlap(ink, its) > 0 && margin < leastMargin * its.height;
    }
    return false;
}

/// A ribbon has room for one line.
bool breaksOnRibbon(const TextField& field) {
    // Only the direct parent is asked, so a text nested deeper in the window is not held against
    // its ribbon.
    const auto* window = dynamic_cast<const tarvex::Composition2D*>(field.parent());
    const auto* ribbon = window ? window->getExemplarByName("ribbonBand") : nullptr;
    return ribbon && field.numLines() > 1 && overlap(inkOf(field), ribbon->getBounds(nullptr)) > 0;
}

/// Empty when it has none.
std::string faultOf(const TextField& field) {
    // Finds what should have been replaced, such as "quest_ricochet" or "{0}". The checks below
    // run in order and the first fault ends them, so a field is told of one fault at a time.
    static const std::regex key("[a-z]+_[a-zA-Z_0-9]+|\\{[0-9]\\}");
    if (std::regex_search(field.text(), key)) return "shows a key or an unfilled place";
    if (const std::string missing = lettersMissing(field); !missing.empty())
        return "lacks the letters " + missing;
    // A field drawn at 1 whose words fit only at 0.8 is at fault; one that has shrunk itself to
    // 0.8 is not.
    if (fittingScale(field) < field.textScale()) return "does not fit its box";

    const Rect ink = inkOf(field);
    if (!scrolls(field) && (ink.x < 0 || ink.x + ink.width > screen().width)) return "leaves the screen";

    if (touchesRim(field)) return "touches the rim of its button";
    if (breaksOnRibbon(field)) return "breaks on its ribbon";

    // Taking the difference of two mapped points removes the field's position and leaves the scale
    // of all its parents. The length of the step also holds for a turned field.
    const Point unit = field.localToGlobal({0, 1}) - field.localToGlobal({});
    const double size = field.format().size * field.textScale() * std::hypot(unit.x, unit.y);
    // Half a point is forgiven. A format of 24 shrunk to 0.9 gives 21.6 and passes; at 0.8 it
    // gives 19.2 and is told as 19.
    if (size < leastLegibleSize - 0.5) return "has only " + std::to_string(std::lround(size)) + " points";
    return {};
}

std::string named(const TextField& field) { return pathOf(&field) + " \"" + field.text() + "\""; }

// ---- Numbers ----

constexpr std::array countsToTry{1, 2, 5, 21};

/// Empty when its nouns follow its numbers. English tells which texts count something.
std::string faultOf(const std::string& text, const std::string& english, std::string_view language) {
    // The first pattern finds "{0:piece|pieces}", the second a plain "{0} pieces", the third an
    // English plural after a number, with at most one word between, as in "{0} gold coins". Words
    // in double s are not taken for plurals.
    static const std::regex forms("\\{[0-9]:([^}]*)\\}"), bareNoun("\\{[0-9]\\} [^0-9{]"),
        englishPlural("\\{[0-9]\\} (\\w+ )?\\w*[^s]s\\b");
    // Russian tells one, few and many apart; the other languages here make do with two forms.
    const auto needed = language == "ru" ? 3 : 2;
    for (std::sregex_iterator found(text.begin(), text.end(), forms), end; found != end; ++found) {
        const std::string its = (*found)[1];
        const auto count = 1 + std::ranges::count(its, '|');  // a single one: the noun never changes
        if (count != 1 && count != needed) return "needs " + std::to_string(needed) + " forms in " + its;
    }
    // English is judged by its own plural. The others count where English has forms, except
    // Turkish, whose noun stays singular after a number.
    const bool counts = language == "en" ? std::regex_search(text, englishPlural)
                                         : std::regex_search(english, forms) && language != "tr";
    if (counts && !std::regex_search(text, forms) && std::regex_search(text, bareNoun))
        return "has one noun for all numbers";
    // In Russian 1, 2 and 5 call for the three different forms, and 21 for the first again. Both
    // arguments are the same count, so a text with two places is filled as well.
    for (const int count : countsToTry) {
        const std::string read = game::filled(text, {count, count});
        // Any sign of the pattern that is left means that a place was not filled or a form not
        // chosen.
        if (read.find_first_of("{|#}") != read.npos) return "reads " + read;
    }
    return {};
}

// ---- Buttons ----

template <class Component>
bool has(const DisplayObject& view) {
    const auto* owner = dynamic_cast<const tarvex::IExtendable*>(&view);
    return owner && owner->hasComponent<Component>();
}

/// Also a clip that only has the name of one, unless it is drained of colour or tells why it is locked.
bool isButton(const DisplayObject& view) {
    if (has<tarvex::ButtonComponent>(view) || has<game::TapComponent>(view)) return true;
    const bool isClip = dynamic_cast<const tarvex::Composition2D*>(&view);
    return isClip && view.name().starts_with("btn") && !view.filter() && !has<game::HintComponent>(view);
}

/// What is drawn of a view, and where.
std::vector<double> lookOf(DisplayObject& view) {
    // A flat list of numbers lets two looks be compared with a plain ==. A part that appears or
    // goes changes the length, and so the look.
    std::vector<double> look;
    for (const DisplayObject* part : drawnIn(view)) {
        const platform::Matrix& place = part->transformationMatrix();
        look.insert(look.end(), {static_cast<double>(std::hash<std::string>()(part->name())), part->alpha(),
                                 place.a, place.d, place.tx, place.ty, part->filter() ? 1.0 : 0.0});
    }
    return look;
}

struct Ear : platform::Object {
    Ear() {
        platform::Facade::instance().addListener(tarvex::AudioNotifications::INIT_SOUND,
                                                 {this, [this] { ++sounds; }});
    }
    int sounds = 0;
};

/// Only tweens move on meanwhile, so whatever changes or sounds is the button's answer.
std::string faultOf(Player& player, DisplayObject& button, Point place) {
    // What stands on a map sounds only when it is let go, as the finger may yet drag.
    const bool onMap = has<game::TapComponent>(button);
    // A touch area is not seen itself, and a land answers with its name plate.
    DisplayObject& face =
        button.alpha() < 0.01 || button.name().starts_with("episode_") ? *button.parent() : button;
    // The touch is delivered at once, so the look that comes back already holds the answer. Things
    // on a map are given a quarter of a second of tweens first.
    const auto lookAfter = [&](TouchPhase phase, Point at) {
        player.point(phase, at);
        Renderer::current()->deliverTouches();
        if (onMap) platform::Tween::advance(0.25);
        return lookOf(face);
    };
    const auto calm = lookOf(face), over = lookAfter(TouchPhase::hover, place);
    // Made only after the pointer has come over the button, so that a sound of hovering is not
    // taken for that of the press.
    const auto ear = make<Ear>();
    const auto pressed = lookAfter(TouchPhase::began, place);
    // Read before the release, whose sound must not count.
    const bool sounds = ear->sounds > 0;
    // Left of and above the screen: the finger slides off before it lets go, so the release does
    // not fall on the button.
    constexpr Point away{-500, -500};
    lookAfter(TouchPhase::moved, away);
    lookAfter(TouchPhase::ended, away);

    if (over == calm) return "does not answer the pointer";
    // Compared with both looks, since a button that merely keeps its hover look, or falls back to
    // the calm one, has not answered the press.
    if (pressed == calm || pressed == over) return "does not look pressed";
    return sounds || onMap ? "" : "is silent";
}

}  // namespace

Tightness tightness() {
    Tightness all;
    for (const TextField* field : textsInFront()) {
        // The worst field counts, not the average: words that fit at 0.75 give 0.25. The ink, in
        // contrast, is summed over all fields.
        all.shrinking = std::max(all.shrinking, 1 - fittingScale(*field));
        all.ink += field->textBounds().width * field->textBounds().height;
    }
    return all;
}

std::string wordsInFront() {
    constexpr std::string_view firmBlank = "\u00a0";
    std::string words;
    for (const TextField* field : textsInFront()) words += (words.empty() ? "" : " · ") + field->text();
    // The firm blank takes two bytes in UTF-8, so it is replaced as a text and not as a character.
    // Looking again from the same place is enough, as a plain blank now stands there.
    for (std::size_t at = 0; (at = words.find(firmBlank, at)) != words.npos;)
        words.replace(at, firmBlank.size(), " ");
    std::ranges::replace(words, '\n', ' ');
    return words;
}

std::vector<std::string> faultsOfTexts(Player& player) {
    constexpr double outlines = 8;  // may touch
    std::vector<std::string> faults;
    if (player.logged("There is no text")) faults.emplace_back("a text is asked for that does not exist");
    const std::vector<TextField*> texts = textsInFront();
    for (auto one = texts.begin(); one != texts.end(); ++one) {
        const TextField& field = **one;
        if (const std::string fault = faultOf(field); !fault.empty())
            faults.push_back(named(field) + " " + fault);
        // Stops before the field itself, so each pair is looked at once and a field never meets
        // itself.
        for (auto other = texts.begin(); other != one; ++other) {
            // Lists are left out, because their rows may lie under other texts where the mask
            // hides them.
            if (!scrolls(field) && !scrolls(**other) && overlap(inkOf(field), inkOf(**other)) > outlines)
                faults.push_back(named(field) + " runs into " + named(**other));
        }
    }
    return faults;
}

std::vector<std::string> faultsOfNumbers(Player& player) {
    std::vector<std::string> faults;
    auto& texts = player.proxy<tarvex::LocalizationProxy>();
    std::map<std::string, std::string> english;
    // Filled during the first round and read in all of them, so English has to stay first in
    // languages. A key that English lacks yields an empty text there, which counts nothing.
    for (const std::string_view language : languages) {  // English is the first
        texts.setLanguage(language);
        // The player runs on for a second after the change before the keys are read.
        player.wait(1);
        for (const std::string& key : texts.generateKeysList()) {
            if (key.starts_with("message_")) continue;  // their places are names
            const std::string& text = texts.getText(key);
            if (language == "en") english[key] = text;
            if (const std::string fault = faultOf(text, english[key], language); !fault.empty())
                faults.push_back(std::string(language) + ": " + key + " \"" + text + "\" " + fault);
        }
    }
    return faults;
}

std::vector<std::string> faultsOfButtons(Player& player) {
    if (!game::CommonProxy::userControlEnable()) return {};  // he is only to watch
    // All are gathered before the first is tried, because a press changes what is drawn.
    std::vector<Ref<DisplayObject>> buttons;
    for (DisplayObject* view : inFront()) {
        if (isButton(*view)) buttons.emplace_back(view);
    }
    std::vector<std::string> faults;
    for (const Ref<DisplayObject>& button : buttons) {
        // A button without a place to tap is passed over and not reported.
        const auto place = Player::placeToTap(*button);
        const std::string fault = place ? faultOf(player, *button, *place) : "";
        if (!fault.empty()) faults.push_back("the button " + pathOf(button.get()) + " " + fault);
    }
    return faults;
}

}  // namespace album
