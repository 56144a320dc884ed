#pragma once

#include <memory>
#include <vector>

#include "platform/core/callback.h"
#include "platform/scene/texture.h"
#include "tarvex/framework/render/atlas/rectangle_packer.h"
#include "tarvex/framework/render/datas/hbr_content.h"

namespace tarvex {

/// Makes one sheet of many encoded pictures: decodes them on all cores beside the game, then brings the sheet
/// to the GPU a few rows a frame, so that no frame is late.
class SheetLoader final : public platform::Object {
public:
    struct Entry {
        std::shared_ptr<const HbrContent> file;
        size_t image = 0;
        IntegerRectangle place;
    };

    /// `done` gets the texture. Pictures that cannot be decoded leave their places empty.
    void load(int width, int height, std::vector<Entry> entries,
              platform::Callback<platform::Ref<platform::Texture>&> done);

private:
    struct Sheet;

    void onDecoded(const int& broken);
    void uploadRows();

    std::shared_ptr<Sheet> sheet_;
    int running_ = 0;
    int uploadedRows_ = 0;
    platform::Ref<platform::Texture> texture_;
    platform::Callback<platform::Ref<platform::Texture>&> done_;
};

}  // namespace tarvex
