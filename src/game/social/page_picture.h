#pragma once

#include "platform/facade/facade.h"
#include "platform/scene/bitmap.h"

// While a dialog of the network is open, the hosting page shows a blurred picture of the game behind it.

namespace game {

/// The body of "SHOW_PICTURE". The picture goes with its last holder.
struct ShowPictureVO final : platform::Object {
    explicit ShowPictureVO(platform::Bitmap picture) : bitmap(std::move(picture)) {}
    const platform::Bitmap bitmap;
};

class ShowPictureCommand final : public platform::SimpleCommand {
public:
    void execute(const platform::Notification& notification) override;
};

class HidePictureCommand final : public platform::SimpleCommand {
public:
    void execute(const platform::Notification& notification) override;
};

/// Sends "SHOW_PICTURE" with the stage as it is now. Without a page no picture is taken.
void showBlurredPicture();

}  // namespace game
