#include "tarvex/framework/render/datas/sheet_loader.h"

#include <algorithm>
#include <atomic>
#include <mutex>
#include <thread>

#include "platform/app/background.h"
#include "platform/app/codec.h"
#include "platform/core/clock.h"
#include "platform/facade/facade.h"
#include "tarvex/framework/common/root_stage_mediator.h"
#include "tarvex/framework/common/tickers_mediator.h"
#include "tarvex/framework/render/atlas/sheet.h"
#include "tarvex/utils/log.h"

namespace tarvex {

using platform::Bitmap;
using platform::Texture;

namespace {

constexpr int bandRows = 64;
constexpr double uploadMs = 5;  // of one frame

}  // namespace

/// What the threads share. Each picture has its own place, so they never meet.
struct SheetLoader::Sheet {
    int width, height;
    std::vector<Entry> entries;
    std::once_flag made;
    Bitmap bitmap;
    std::atomic<size_t> next = 0;

    // Returns how many pictures could not be decoded.
    int decode() {
        if (entries.empty()) return 0;
        std::call_once(made, [this] { bitmap = Bitmap(width, height); });
        int broken = 0;
        for (size_t i; (i = next++) < entries.size();) {
            const Entry& entry = entries[i];
            const auto picture =
                platform::decodeImage(entry.file->encoded(entry.file->images[entry.image]), maxSheetEdge);
            if (picture) {
                drawOnSheet(bitmap, entry.place, picture.bitmap);
            } else {
                ++broken;
            }
        }
        return broken;
    }
};

void SheetLoader::load(int width, int height, std::vector<Entry> entries,
                       platform::Callback<platform::Ref<Texture>&> done) {
    done_ = std::move(done);
    sheet_ = std::make_shared<Sheet>();
    sheet_->width = std::max(width, 1);
    sheet_->height = std::max(height, 1);
    // Where nothing is drawn, only the places on the sheet count.
    const auto* root = platform::Facade::instance().view.get<RootStageMediator>();
    if (!root || root->stage().gpu()) sheet_->entries = std::move(entries);
    running_ =
        static_cast<int>(std::clamp<size_t>(sheet_->entries.size(), 1, std::thread::hardware_concurrency()));
    for (int i = 0; i < running_; ++i) {
        platform::Background::run([sheet = sheet_] { return sheet->decode(); },
                                  {this, &SheetLoader::onDecoded});
    }
}

void SheetLoader::onDecoded(const int& broken) {
    if (broken > 0) log::error(std::to_string(broken) + " pictures of a graphics file cannot be decoded.");
    if (--running_ > 0) return;
    sheet_->entries.clear();
    auto* tickers = platform::Facade::instance().view.get<TickersMediator>();
    tickers->subscribe({this, &SheetLoader::uploadRows});
}

void SheetLoader::uploadRows() {
    // A GPU context that was lost meanwhile took the first rows with it.
    if (!texture_ || (uploadedRows_ > 0 && !texture_->usable())) {
        texture_ = Texture::empty(sheet_->width, sheet_->height);
        uploadedRows_ = 0;
    }
    const double deadline = platform::Clock::realMs() + uploadMs;
    do {
        const int rows = std::min(bandRows, sheet_->height - uploadedRows_);
        texture_->upload(sheet_->bitmap, uploadedRows_, rows);
        uploadedRows_ += rows;
    } while (uploadedRows_ < sheet_->height && platform::Clock::realMs() < deadline);
    if (uploadedRows_ < sheet_->height) return;

    platform::Facade::instance().view.get<TickersMediator>()->unsubscribe({this, &SheetLoader::uploadRows});
    sheet_.reset();
    done_(texture_);
}

}  // namespace tarvex
