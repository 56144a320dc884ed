/*
 * Runs tween scripts written as JSON on sprites and clips, and checks the values they reach after
 * a counted number of steps. The fixture owns the manager and one sprite; a test hands a script to
 * applyConfig, puts the view on the stage before or after that, and moves time on with steps. The
 * expected numbers rest on 60 steps making one unit of a script's duration.
 */
#include <doctest/doctest.h>

#include "game/views/world/tween_manager.h"
#include "platform/core/errors.h"
#include "support/scene.h"
#include "tarvex/framework/render/compositions/composition.h"

using namespace game;
using platform::make;
using platform::parseJson;
using tarvex::Sprite2D;

namespace {

struct Scripts : tarvex::Scene {
    const platform::Ref<TweenManager> manager = make<TweenManager>();
    const platform::Ref<Sprite2D> cloud = make<Sprite2D>();

    // One subcase has disposed of the manager by then, so dispose has to bear a second call.
    ~Scripts() { manager->dispose(); }
    void apply(const char* script) { manager->applyConfig(*cloud, parseJson(script)); }
};

// One round takes 120 steps: 60 for the way from 10 to 110, a jump to (10, 5) that takes no time,
// and 60 of standing still.
constexpr const char* thereAndBack = R"({"start": {"x": 10}, "commands": [
    {"duration": 1, "to": {"x": 110}, "ease": "Linear.easeNone"}, {"to": {"x": 10, "y": 5}}, {"duration": 1}]})";

}  // namespace

TEST_CASE_FIXTURE(Scripts, "a decoration's script runs round and round, but only on the stage") {
    apply(thereAndBack);
    steps(30);
    CHECK(cloud->x() == 10);

    // The script's time begins here, not at applyConfig: 30 steps later x is 10 + 100 * 30 / 60 =
    // 60.
    add(cloud);
    steps(30);
    CHECK(cloud->x() == doctest::Approx(60).epsilon(0.05));
    steps(60);
    CHECK(cloud->position() == platform::Point{10, 5});
    // This makes 152 steps on the stage. The second round began at 120, so x is 32 steps along,
    // near 63.
    steps(62);
    const double reached = cloud->x();
    CHECK(reached > 50);

    SUBCASE("off the stage it keeps its values, and comes back to the next pack") {
        cloud->removeFromParent();
        steps(100);
        CHECK(cloud->x() == reached);
        add(cloud);
        // No step lies between add and this check, so add itself has to put the start values back.
        CHECK(cloud->x() == 10);
    }
    SUBCASE("it ends with its manager") {
        manager->dispose();
        steps(100);
        CHECK(cloud->x() == reached);
    }
}

TEST_CASE_FIXTURE(Scripts, "a decoration's script waits for the clip that it has started") {
    const auto blueprint = make<tarvex::CompositionDefinition>();
    blueprint->init({}, std::vector<tarvex::CompositionFrame>(30));
    const auto clip = blueprint->getNew<tarvex::Composition2D>();
    add(clip);
    manager->applyConfig(*clip,
                         parseJson(R"({"start": {"loop": false, "setInnerFPS": [30], "touchable": false},
        "commands": [{"to": {"play": []}}, {"to": {"alpha": 0.5}}, {"duration": [9, 5]}]})"));
    CHECK_FALSE(clip->touchable());
    // 30 frames at 30 a second last 60 steps. After 45 the clip still runs and holds back the
    // alpha command; after 75 it has ended.
    steps(45);
    CHECK(clip->alpha() == 1);
    steps(30);
    CHECK(clip->alpha() == 0.5);
}

TEST_CASE_FIXTURE(Scripts,
                  "a decoration's script that does nothing but play its clip plays it again and again") {
    const auto blueprint = make<tarvex::CompositionDefinition>();
    blueprint->init({}, std::vector<tarvex::CompositionFrame>(30));
    for (const bool loop : {true, false}) {
        CAPTURE(loop);
        const auto clip = blueprint->getNew<tarvex::Composition2D>();
        clip->setLoop(loop);
        add(clip);
        manager->applyConfig(*clip, parseJson(R"({"commands": [{"to": {"play": []}}]})"));
        int begun = 0;
        // The frame number falls only when the clip starts over, so each fall counts as one new
        // beginning. The former frame is taken after the body, just before the next step.
        for (int step = 0, former = 0; step < 200; ++step, former = clip->currentFrame()) {
            steps(1);
            begun += clip->currentFrame() < former;
        }
        CHECK(begun > 1);
    }
}

TEST_CASE_FIXTURE(Scripts, "a faulty script is reported once and leaves the others running") {
    const auto other = make<Sprite2D>();
    // With equal names, a manager that told scripts apart by name would mix up the two sprites.
    other->setName(cloud->name());
    add(other);
    add(cloud);
    int reports = 0;
    // The witness refers to a local counter, so the former one must be back before this test ends.
    const auto former = std::exchange(platform::ThrowError::witness, [&](const std::string&) { ++reports; });
    SUBCASE("without any duration") { apply(R"({"commands": [{"to": {"x": 1}}, {"to": {"y": 2}}]})"); }
    SUBCASE("with a member that views lack") {
        apply(R"({"commands": [{"to": {"fly": []}}, {"duration": 0.1}]})");
    }
    manager->applyConfig(*other, parseJson(thereAndBack));
    steps(30);
    platform::ThrowError::witness = former;
    CHECK(reports == 1);
    CHECK(other->x() > 50);
}
