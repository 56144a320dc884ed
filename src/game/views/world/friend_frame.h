#pragma once

#include "tarvex/framework/render/views/view.h"

namespace game {

class FriendData;

/// Makes a frame of "map/avatar_friend" a friend's, on the map or the moon: his picture, and a heart that
/// sends him a life, or the mark that he has had one.
///
///     frame->addComponent<AvatarCmp>(*one);
class AvatarCmp final : public tarvex::ComponentBase {
public:
    /// `face`: the width and height of his picture, as for `showAvatar`.
    explicit AvatarCmp(FriendData& one, platform::Point face = {});
    ~AvatarCmp() override;

private:
    void init() override;
    void showFriend();

    platform::Ref<FriendData> friendData_;
    platform::Point face_;
};

}  // namespace game
