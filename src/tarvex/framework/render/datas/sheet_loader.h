#pragma once

#include <memory>
#include <vector>

#include "platform/core/callback.h"
#include "platform/scene/texture.h"
#include "tarvex/framework/render/atlas/rectangle_packer.h"
#include "tarvex/framework/render/datas/hbr_content.h"

namespace tarvex {

/// Makes one sheet of many encoded pictures. All cores decode them beside the game, and each goes to the GPU
/// as soon as it is there, so that no frame is late.
class SheetLoader final : public platform::Object {
public:
    struct Entry {
        std::shared_ptr<const HbrContent> file;
        std::size_t image = 0;
        IntegerRectangle place;
    };

    /// `done` gets the texture. Pictures that cannot be decoded leave their places empty.
    void load(int width, int height, std::vector<Entry> entries,
              platform::Callback<platform::Ref<platform::Texture>&> done);

private:
    struct Piece;

    void decode();
    void onDecoded(Piece& piece);
    void finish();

    int width_ = 0, height_ = 0;
    std::vector<Entry> entries_;
    std::size_t awaited_ = 0;
    int broken_ = 0;
    platform::Ref<platform::Texture> texture_;
    platform::Callback<platform::Ref<platform::Texture>&> done_;
};

}  // namespace tarvex
