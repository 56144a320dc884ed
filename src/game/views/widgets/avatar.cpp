#include "game/views/widgets/avatar.h"

#include "game/dataBase/friends/avatars.h"
#include "game/dataBase/player/user.h"
#include "game/views/widgets/texts.h"
#include "tarvex/framework/render/compositions/composition.h"
#include "tarvex/framework/render/views/definitions.h"

namespace game {

void showAvatar(tarvex::Composition2D& frame, tarvex::ViewDefinition* avatar) {
    constexpr double underTheRing = 0.92;
    const auto picture = avatar ? avatar->getNew() : nullptr;
    if (!picture) return;
    if (auto* former = frame.getExemplarByName("picture")) frame.removeChild(former, true);

    platform::DisplayObject& face = frame.child("face");
    picture->setName("picture");
    picture->setPivot({AVATAR_SIZE / 2.0, AVATAR_SIZE / 2.0});
    picture->setScale(face.width() * underTheRing / AVATAR_SIZE);
    picture->setPosition(face.position());
    frame.addChildAt(picture, 0);
    face.setVisible(false);
}

std::string shortName(const IUser& user) {
    constexpr int mostLetters = 13;
    std::string name;
    int letters = 0;
    for (const char byte : user.firstName()) {
        const bool beginsLetter = (byte & 0xc0) != 0x80;
        if (beginsLetter && ++letters > mostLetters) return name + '.';
        name += static_cast<unsigned char>(byte) < ' ' ? ' ' : byte;
    }
    return name.empty() ? localized("friend_unnamed") : name;
}

}  // namespace game
