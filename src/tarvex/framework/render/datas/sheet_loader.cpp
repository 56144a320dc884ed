/*
 * Builds a sheet texture out of encoded pictures. decode() makes an empty texture and starts one
 * background job per entry; each job yields a Piece, which onDecoded() uploads to its place. The
 * last piece leads to finish(), or to a new round if the texture has become unusable, which is why
 * the entries are kept after they have been handed out.
 */
#include "tarvex/framework/render/datas/sheet_loader.h"

#include "platform/app/background.h"
#include "platform/app/codec.h"
#include "platform/facade/facade.h"
#include "tarvex/framework/common/root_stage_mediator.h"
#include "tarvex/framework/render/atlas/sheet.h"
#include "tarvex/utils/log.h"

namespace tarvex {

using platform::Background;
using platform::Bitmap;
using platform::Texture;

/// One picture with the frame that it has on the sheet.
struct SheetLoader::Piece {
    explicit Piece(const Entry& entry)
        : x(entry.place.x), y(entry.place.y), pixels(entry.place.width, entry.place.height) {
        const auto picture =
            platform::decodeImage(entry.file->encoded(entry.file->images[entry.image]), maxSheetEdge);
        isBroken = !picture;
        if (picture) drawOnSheet(pixels, {0, 0, pixels.width, pixels.height, {}}, picture.bitmap);
    }
    Piece() = default;

    int x = 0, y = 0;
    Bitmap pixels;
    bool isBroken = true;
};

void SheetLoader::load(int width, int height, std::vector<Entry> entries,
                       platform::Callback<platform::Ref<Texture>&> done) {
    done_ = std::move(done);
    width_ = width;
    height_ = height;
    // Where nothing is drawn, only the places on the sheet count.
    const auto* root = platform::Facade::instance().view.get<RootStageMediator>();
    if (!root || root->stage().gpu()) entries_ = std::move(entries);
    decode();
}

void SheetLoader::decode() {
    texture_ = Texture::empty(width_, height_);
    awaited_ = entries_.size();
    // A repeated round decodes everything again, so the count starts anew and no picture is
    // counted twice.
    broken_ = 0;
    for (const Entry& entry : entries_) {
        // The job has its own copy of the entry, whose shared pointer keeps the file's bytes alive
        // while they are decoded.
        Background::run([entry] { return Piece(entry); }, {this, &SheetLoader::onDecoded});
    }
    // Without entries onDecoded() would never be called, so a job with nothing to do brings about
    // the end.
    if (entries_.empty()) Background::run([] { return true; }, {this, &SheetLoader::finish});
}

void SheetLoader::onDecoded(Piece& piece) {
    if (piece.isBroken) ++broken_;
    // A GPU context that is lost meanwhile takes the first pictures with it.
    if (texture_->usable()) texture_->upload(piece.pixels, piece.x, piece.y);
    if (--awaited_ > 0) return;
    if (texture_->usable()) {
        finish();
    } else {
        decode();
    }
}

void SheetLoader::finish() {
    if (broken_ > 0) log::error(std::to_string(broken_) + " pictures of a graphics file cannot be decoded.");
    done_(texture_);
}

}  // namespace tarvex
