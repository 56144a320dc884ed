#pragma once

#include <string>
#include <string_view>

#include "platform/core/object.h"

// The two lists of the settings window.

namespace tarvex {
class Composition2D;
}

namespace game {

/// Shows the language in use, and unfolds to offer all eight.
class ChangeLanguageButton final : public platform::Object {
public:
    explicit ChangeLanguageButton(tarvex::Composition2D& view);
    ~ChangeLanguageButton() override;
    void refresh();

private:
    void show(std::string_view state);
    void choose(std::string_view language);

    platform::Ref<tarvex::Composition2D> view_;
};

/// The makers' other games. A tap starts one, or opens its page in the store when the player has not got it.
class ScrollGamesList final : public platform::Object {
public:
    /// `row` is the pattern of the rows.
    ScrollGamesList(tarvex::Composition2D& list, tarvex::Composition2D& row);
    ~ScrollGamesList() override;
    void switchLanguage();

private:
    void fillRow(tarvex::Composition2D& row, int index);
    void play(const std::string& applicationId);

    platform::Ref<tarvex::Composition2D> list_;
};

}  // namespace game
