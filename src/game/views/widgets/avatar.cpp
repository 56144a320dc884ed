/*
 * Fits a player's picture into a frame in place of its "face", and shortens his first name for a
 * row.
 */
#include "game/views/widgets/avatar.h"

#include "game/dataBase/friends/avatars.h"
#include "game/dataBase/player/user.h"
#include "game/views/widgets/texts.h"
#include "platform/core/utf8.h"
#include "platform/scene/text.h"
#include "tarvex/framework/render/compositions/composition.h"
#include "tarvex/framework/render/views/definitions.h"

namespace game {

void showAvatar(tarvex::Composition2D& frame, tarvex::ViewDefinition* avatar, platform::Point size) {
    constexpr double underTheRing = 0.92;
    const auto picture = avatar ? avatar->getNew() : nullptr;
    if (!picture) return;
    // The former picture goes only once a new one is there, so a call without an avatar leaves the
    // frame as it was.
    if (auto* former = frame.getExemplarByName("picture")) frame.removeChild(former, true);

    platform::DisplayObject& face = frame.child("face");
    picture->setName("picture");
    picture->setPivot({AVATAR_SIZE / 2.0, AVATAR_SIZE / 2.0});
    // The face's width serves both axes: a face 100 wide gives a picture of 92 by 92.
    const double drawn = face.width() * underTheRing;
    picture->setScaleX((size.x > 0 ? size.x : drawn) / AVATAR_SIZE);
    picture->setScaleY((size.y > 0 ? size.y : drawn) / AVATAR_SIZE);
    picture->setPosition(face.position());
    frame.addChildAt(picture, 0);
    // Hidden and not removed, because the next call reads its width and position again.
    face.setVisible(false);
}

std::string shortName(const IUser& user) {
    constexpr std::size_t mostLetters = 13;
    const auto font = platform::BitmapFont::findFont("Text_30");
    std::u32string letters;
    for (const char32_t letter : platform::decodeUtf8(user.firstName())) {
        // Spaces and control characters shrink to one space between words, and none is kept at the
        // start.
        if (letter <= U' ') {
            if (!letters.empty() && letters.back() != U' ') letters += U' ';
        } else if (!font || font->getChar(letter)) {
            letters += letter;
        }
    }
    if (letters.ends_with(U' ')) letters.pop_back();
    if (letters.empty()) return localized("friend_unnamed");
    // Counted in letters, not bytes: 13 stay whole, 14 become the first 13 and a full stop.
    return platform::encodeUtf8(letters.substr(0, mostLetters)) + (letters.size() > mostLetters ? "." : "");
}

}  // namespace game
