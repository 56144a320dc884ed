// A graphics library that fills a whole sheet of 2048 × 2048 pixels, from its file to the GPU, while the game
// goes on.

#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <map>
#include <thread>
#include <vector>

#include "bench.h"
#include "platform/app/application.h"
#include "platform/app/codec.h"
#include "platform/app/files.h"
#include "platform/core/log.h"
#include "tarvex/framework/common/active_processing_proxy.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/framework/common/root_stage_mediator.h"
#include "tarvex/framework/common/tickers_mediator.h"
#include "tarvex/framework/data/loading/content_proxy.h"
#include "tarvex/framework/render/datas/hbr_content.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/render/stage_render_mediator.h"

using namespace platform;
using namespace tarvex;

namespace {

constexpr int pictures = 256, edge = 124;  // 16 × 16 places of 128 pixels

// Soft shapes with smooth edges, as the game's own.
Bitmap picture(int number) {
    Bitmap bitmap(edge, edge);
    for (int y = 0; y < edge; ++y) {
        for (int x = 0; x < edge; ++x) {
            const int dx = x - edge / 2, dy = y - edge / 2;
            // Alpha is full up to about 53 pixels from the centre and falls to 0 at 62. At a
            // distance of 54 it is (3844 - 2916) / 4 = 232. The clamp cuts the 961 of the centre
            // to 255.
            const int alpha = std::clamp((edge * edge / 4 - dx * dx - dy * dy) / 4, 0, 255);
            // Each colour is alpha times a fraction below one, so no channel exceeds alpha, as
            // premultiplied pixels require.
            bitmap.row(y)[x] =
                Bitmap::pixel(alpha * (number % 7 + 1) / 8, alpha * y / edge, alpha * x / edge, alpha);
        }
    }
    bitmap.row(0)[0] = Bitmap::pixel(number, 0, 0);  // equal ones would share a place
    return bitmap;
}

void writeLibrary(const Path& path) {
    HbrContent kit;
    // Each turn adds one item and one image, so both lists grow in the same order.
    for (int i = 0; i < pictures; ++i) {
        HbrContent::Item item;
        item.name = "picture" + std::to_string(i);
        kit.addItem(item);
        kit.addImage({edge, edge}, encodePng(picture(i)));
    }
    Files::replace(path, deflateRaw(kit.write(), 0));
}

double threadMs() { return bench::cpuSeconds() * 1000; }

// What each thread has spent on the processor, in milliseconds.
std::map<std::string, double> threadTimes() {
    // Each thread has a folder here named by its id, and the first number in schedstat is its time
    // on a processor in nanoseconds. A thread that has ended is no longer listed.
    std::map<std::string, double> times;
    for (const auto& thread : std::filesystem::directory_iterator("/proc/self/task")) {
        double nanoseconds = 0;
        std::ifstream(thread.path() / "schedstat") >> nanoseconds;
        times[thread.path().filename()] = nanoseconds / 1e6;
    }
    return times;
}

// The main thread's work, and the helpers' shared by the cores: how long it takes where nothing else runs.
double pathSince(std::map<std::string, double> before) {
    double own = 0, shared = 0;
    // On Linux the main thread's id equals the process id. A thread started since the first
    // reading is missing from `before`, where the lookup adds it with 0, so all its time counts.
    for (const auto& [thread, time] : threadTimes()) {
        (thread == std::to_string(getpid()) ? own : shared) += time - before[thread];
    }
    // With 10 ms of its own, 30 ms of helpers and four cores the answer is 10 + 30 / 4 = 17.5. An
    // unknown number of cores is reported as 0 and counts as 2.
    return own + shared / std::clamp(std::thread::hardware_concurrency(), 2U, 7U);
}

struct Loading {
    double ms;
    double longestFrame;  // more than usual
};

// The log and the content folder are settings of the whole process, so both are kept here and put
// back at the end for the rows that follow.
Loading load(bool draws) {
    const auto former = Log::redirect([](auto...) {});
    const Path folder = std::filesystem::temp_directory_path() / "sheet-bench";
    const Path formerContent = Files::contentFolder();
    Files::setContentFolder(folder);
    // Encoding 256 pictures takes its time here, well before the first reading of the clocks.
    if (!std::filesystem::exists(folder)) writeLibrary(folder / "hbr/kits/full.hbr");

    Loading result{0, 0};
    {
        Application application(Application::Window::hidden);
        Facade& facade = Facade::instance();
        facade.model.reg<AppProxy>()->setDirectoryLocation("app:/");
        facade.model.reg<ContentProxy>();
        facade.model.reg<ActiveProcessingProxy>();
        facade.view.reg<RootStageMediator>(Ref(&application.stage()));
        facade.view.reg<TickersMediator>();
        auto& stage = *facade.view.reg<StageRenderMediator>();
        stage.startRenderer();
        const auto frame = [&] {
            const double start = threadMs();
            application.step();
            if (draws) {
                // A still scene might not be drawn at all; asking for it makes the usual frames
                // and those during loading comparable.
                stage.renderer()->requireRedraw();
                application.draw();
            }
            return threadMs() - start;
        };
        std::vector<double> usual;
        for (int i = 0; i < 30; ++i) usual.push_back(frame());
        // Index 15 of the 30 now holds the median, the measure of a usual frame; the others are in
        // no set order.
        std::nth_element(usual.begin(), usual.begin() + 15, usual.end());

        const auto start = threadTimes();
        Render::getView("hbr/kits/full.hbr");
        while (!Render::isGroupActive("kits/full.kit")) {
            // Only the main thread's processor time is compared, so helpers and sleep do not
            // lengthen a frame. A usual frame of 1 ms and one of 3.2 give 2.2; quicker frames
            // leave the result as it is.
            result.longestFrame = std::max(result.longestFrame, frame() - usual[15]);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));  // the rest of the frame
        }
        // The main thread's steps during the loading are part of this figure too, which is why the
        // row for it loads without drawing.
        result.ms = pathSince(start);
        facade.reset();
    }
    std::filesystem::remove_all(folder);
    Files::setContentFolder(formerContent);
    Log::redirect(former);
    return result;
}

const bench::Row reading("reading and uploading a sheet of 2048 × 2048", 18, "ms",
                         [] { return load(false).ms; });
const bench::Row frames("the longest frame meanwhile, more than usual", 2.5, "ms",
                        [] { return load(true).longestFrame; });

}  // namespace
