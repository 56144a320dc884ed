// From the start of the program to the first picture in its window.

#include <cstdlib>
#include <filesystem>

#include "bench.h"
#include "game/zovedu_reduzu.h"
#include "platform/app/application.h"
#include "platform/app/files.h"

namespace {

const bench::Task start("start", [] {
    platform::Files::setPrivateFolder(std::filesystem::temp_directory_path() / "bench-start");
    platform::Application application(platform::Application::Window::hidden);
    const auto game = platform::make<game::ZoveduReduzu>(&application.stage());
    while (!application.draw()) application.step();
    std::_Exit(0);  // only the start counts
});

const bench::Row row("start to the first picture", 0.25, "s", [] { return bench::run("start"); });

}  // namespace
