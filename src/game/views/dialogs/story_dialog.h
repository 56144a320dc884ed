#pragma once

#include "game/dataBase/common/user_control.h"
#include "game/dataBase/dialogs/dialogs.h"
#include "game/views/kits.h"
#include "platform/core/guard.h"
#include "tarvex/framework/render/compositions/composition.h"

namespace tarvex {
class Result;
}

namespace game {

/// Plays one scene of the story, above the windows. It shows nothing and takes no input until it may begin.
/// A tap makes what is being said stand there at once; the next one leads on, first to the second line. It
/// also ends by its button or, if the data say so, by itself. "BigDialogComplete" follows.
class DialogMediator final : public platform::Mediator {
public:
    static constexpr std::string_view NAME = "DialogMediator";

    explicit DialogMediator(DialogData dialog) : dialog_(std::move(dialog)) {}
    void onRegister() override;
    void close();
    void dispose() override;

private:
    void load();
    void onScene(const tarvex::Result& loaded);
    void startWhenFree();
    void cast(const DialogData::Speaker& speaker, const std::string& placeholder);
    void writeLines();
    void onLineSaid();
    void saySecondLine();
    void onBackTouched(const platform::Event& event);

    const DialogData dialog_;
    Kits kits_;
    InputLock input_;
    platform::Ref<tarvex::Composition2D> scene_;
    /// Held while a line stands there whole. One that is still being said is hurried by a tap.
    platform::Switch::Guard reading_;
    bool answered_ = false;  // the second line has begun
    bool playing_ = false;
    bool closing_ = false;
    bool pausesWindows_ = false;
    bool free_ = false;  // no window has been in its way since it was called
};

}  // namespace game
