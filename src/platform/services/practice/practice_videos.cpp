/*
 * Plays a rewarded video as a sheet: show announces the opening and queues the sheet, and its
 * answer decides whether ended and rewarded come before closed.
 */
#include "platform/services/practice/practice_videos.h"

namespace platform {

void PracticeVideos::show(std::string_view placement) {
    if (isShowing_) return tellLater(Event::showFailed);
    isShowing_ = true;
    tellLater(Event::opened);
    tellLater(Event::started);
    sheets_->show({PracticeSheet::Kind::video},
                  {life(), [this, name = std::string(placement)](bool seen) { onSheetClosed(name, seen); }});
}

void PracticeVideos::tellLater(Event event) {
    later({life(), [this, event] { listener_(event, {}); }});
}

void PracticeVideos::onSheetClosed(const std::string& placement, bool seenToTheEnd) {
    // Cleared first, so that a listener may ask for the next video from within these events.
    isShowing_ = false;
    if (seenToTheEnd) {
        listener_(Event::ended, {});
        listener_(Event::rewarded, placement);
    }
    listener_(Event::closed, {});
}

}  // namespace platform
