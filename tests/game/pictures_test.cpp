#include <doctest/doctest.h>

#include "support/game_screen.h"
#include "tarvex/framework/render/stage_render_mediator.h"

TEST_CASE("a running level looks the same after the GPU has lost everything") {
    GameScreen level("1", GameScreen::Window::hidden);
    level.run(400);  // the goal has been read
    auto& stage = *level.facade.view.get<tarvex::StageRenderMediator>();
    const auto picture = [&stage] {
        platform::Bitmap shot(650, 1156);
        stage.createScreenShot(shot);
        return shot;
    };
    const platform::Bitmap before = picture();
    // Of a hundred pixels. Some always do: birds blink, and leaves wander along the aim.
    const auto changed = [&] {
        const platform::Bitmap now = picture();
        std::size_t count = 0;
        for (std::size_t i = 0; i < now.pixels.size(); ++i) count += now.pixels[i] != before.pixels[i];
        return count * 100 / now.pixels.size();
    };
    for (int losses = 0; losses < 2; ++losses) {
        stage.renderer()->contextLost();
        stage.renderer()->contextRestored();
        CHECK(changed() > 90);
        level.run(losses == 0 ? 1 : 200);  // the second time in the middle of the repair
    }
    CHECK(changed() < 10);
}
