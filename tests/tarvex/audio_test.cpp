/*
 * Checks the sound service by playing sounds that have a length but nothing to hear, and by moving
 * the clock by hand. A fixture sets the service up anew with a short pop and a longer bell and
 * hands out the group "sounds". A test plays into that group or one below it, lets time pass in
 * whole steps, and reads counts, volumes and playing states; where the start itself matters, it
 * listens in on the output. Clock and pace outlive a test, so moments are kept apart and the pace
 * is set back.
 */
#include <doctest/doctest.h>

#include <algorithm>

#include "platform/app/timers.h"
#include "platform/core/clock.h"
#include "platform/core/pace.h"
#include "platform/sound/mixer.h"
#include "support/folder.h"
#include "tarvex/framework/audio/audio.h"
#include "tarvex/framework/audio/kit_sounds.h"

using namespace tarvex;
using platform::make;
using platform::Ref;

namespace {

/// A sound of a given length that is never heard.
Ref<platform::Sound> silence(double seconds, const std::string& name = {}) {
    // An Ogg page header alone, with no segments after it. Its granule position, eight bytes from
    // offset 6 with the lowest first, holds the number of samples, so one second is written as
    // 44100.
    auto file = std::make_shared<platform::Bytes>(27);
    std::copy_n("OggS", 4, file->begin());
    const auto samples = static_cast<std::uint64_t>(seconds * 44100);
    for (std::size_t i = 0; i < 8; ++i) (*file)[6 + i] = static_cast<std::uint8_t>(samples >> (8 * i));
    return platform::Sound::read(file, name);
}

// Time goes in whole steps, sixty to a second, rounded to the nearest: 0.03 makes two steps,
// 0.0167 makes one, and 0 none. The clock moves before the timers, so a timer that is due already
// finds the new time.
void pass(double seconds) {
    for (int i = 0; i < static_cast<int>(seconds * 60 + 0.5); ++i) {
        platform::Clock::advance(platform::Clock::stepMs);
        platform::Timers::advance(platform::Clock::stepMs);
    }
}

// Looks the proxy up at each call, because the fixture puts a new one in its place; it must be
// registered before this is called.
void add(std::string_view name, double seconds, const SoundManner& manner = {}) {
    auto& sounds = *platform::Facade::instance().model.get<AudioProxy>();
    sounds.registerSound(make<KitSound>(std::vector{silence(seconds)}, manner), name, "audio/sounds.kit");
}

constexpr std::string_view pop = "audio/sounds.kit/pop";
constexpr std::string_view bell = "audio/sounds.kit/bell";

struct Service {
    // Runs as the initializer of `group`, so all is ready before the body of a test. The order
    // counts: the reset comes first, and the proxy must be there before `add` looks for it.
    static AudioGroupController& start() {
        platform::Facade::instance().reset();
        pass(0.03);  // the sounds of the test before are another moment
        platform::Facade::instance().model.reg<AudioProxy>();
        add("pop", 0.1);
        add("bell", 1);
        return Audio::group("sounds");
    }
    // The mediator is fetched through the facade, so it has to be destroyed before the reset.
    ~Service() {
        platform::Facade::instance().view.get<AudioMediator>()->destroy();
        platform::Facade::instance().reset();
    }
    AudioGroupController& group = start();
};

}  // namespace

TEST_CASE_FIXTURE(Service, "a group takes in sounds by its rules") {
    struct Case {
        const char* what;
        std::string_view mode;
        bool single;
        std::string_view second;
        int heard;
        bool secondPlays;
    };
    // The first sound is a pop in each case. With MODE_IGNORE a second pop is turned away and one
    // is heard, while a bell joins and makes two. With `single` set the name no longer matters: a
    // bell is then treated as a second pop would be.
    const Case cases[] = {
        {"all together", AudioGroupController::MODE_SUPERIMPOSE, false, pop, 2, true},
        {"one of a name, the old one stays", AudioGroupController::MODE_IGNORE, false, pop, 1, false},
        {"another name joins", AudioGroupController::MODE_IGNORE, false, bell, 2, true},
        {"one of a name, the new one takes over", AudioGroupController::MODE_REPLACE_TO, false, pop, 1, true},
        {"one at all, the old one stays", AudioGroupController::MODE_SUPERIMPOSE, true, bell, 1, false},
        {"one at all, the new one takes over", AudioGroupController::MODE_REPLACE_TO, true, bell, 1, true},
    };
    for (const Case& each : cases) {
        INFO(each.what);
        group.init();
        group.setMode(each.mode);
        group.single = each.single;
        Audio::play(pop, false, "sounds");
        // Without these two steps both pops would fall into one moment and be heard once, whatever
        // the mode.
        pass(0.03);
        const auto second = Audio::play(each.second, false, "sounds");
        CHECK(group.count() == each.heard);
        CHECK(second->playing() == each.secondPlays);
        Audio::stop(pop);
        Audio::stop(bell);
        CHECK(group.count() == 0);
        // The next case begins with a pop again, which must not count as the same moment as this
        // one.
        pass(0.03);
    }
}

TEST_CASE_FIXTURE(Service,
                  "equal sounds in one moment are heard once, and the next moment hears them again") {
    // One moment is longer than one step. The second round comes one step after the first and
    // still adds nothing; the third comes two steps after it and adds one. The first pop lasts six
    // steps, so it still counts then, which makes two. The group below shares the moment with its
    // parent.
    const int heard[]{1, 1, 2};
    for (const int count : heard) {
        Audio::play(pop, false, "sounds");
        Audio::play(pop, false, "sounds.falls");
        CHECK(group.count() == count);
        pass(0.0167);
    }
}

TEST_CASE_FIXTURE(Service, "of two fanfares that begin together, the lesser makes room") {
    // The higher number is the greater fanfare, so "star" outranks "great" in spite of the names.
    add("star", 1, {.fanfare = 3});
    add("great", 1, {.fanfare = 2});
    struct Case {
        const char* what;
        std::string_view first, second;
        double between, firstVolume, secondVolume;
    };
    // The one that makes room goes down to 0.4 of its volume, even if it was there first. Between
    // equals it is the later one. At 0.1 seconds apart they count as beginning together, at 0.4 no
    // longer.
    const Case cases[] = {{"the lesser comes second", "star", "great", 0.1, 1, 0.4},
                          {"the greater comes second", "great", "star", 0.1, 0.4, 1},
                          {"equals", "star", "star", 0.1, 1, 0.4},
                          {"far enough apart", "star", "great", 0.4, 1, 1}};
    for (const Case& each : cases) {
        INFO(each.what);
        const std::string library = "audio/sounds.kit/";
        const auto first = Audio::play(library + std::string(each.first), false, "sounds");
        pass(each.between);
        const auto second = Audio::play(library + std::string(each.second), false, "sounds");
        CHECK(first->globalVolume() == each.firstVolume);
        CHECK(second->globalVolume() == each.secondVolume);
        // Longer than either sound, so that the next pair begins in silence.
        pass(2);
    }
}

TEST_CASE_FIXTURE(Service, "pops climb from moment to moment, and begin anew after a pause") {
    for (const std::string name : {"soap", "wet"}) {
        std::vector<Ref<platform::Sound>> takes;
        for (const char* step : {"1", "2", "3"}) takes.push_back(silence(0.1, name + step));
        platform::Facade::instance().model.get<AudioProxy>()->registerSound(
            make<KitSound>(takes, SoundManner{.takes = SoundManner::Choice::climb}), name,
            "audio/sounds.kit");
    }
    std::string heard;
    platform::SoundOutput::listenIn([&](const auto& start) { heard += start.name + " "; });
    const auto play = [](const char* name, double pause) {
        Audio::play("audio/sounds.kit/" + std::string(name), false, "sounds");
        pass(pause);
    };
    // Both names climb one common ladder. Soap and wet in the same moment both take step 1; three
    // steps later wet takes 2, and then soap takes 3 though it never sounded its own 2. The ladder
    // ends at the third take, so soap stays there, and after 0.7 seconds wet begins at 1.
    play("soap", 0);
    play("wet", 0.05);
    play("wet", 0.05);
    play("soap", 0.05);
    play("soap", 0.7);
    play("wet", 0);
    platform::SoundOutput::close();
    CHECK(heard == "soap1 wet1 wet2 soap3 soap3 wet1 ");
}

TEST_CASE_FIXTURE(Service, "music begins with its main theme, and then goes on where it was left") {
    constexpr double length = 60, bar = 2;
    add("waltz", length, {.bar = bar});
    std::vector<double> begun;
    platform::SoundOutput::listenIn([&](const auto& start) { begun.push_back(start.from); });
    // It goes on at the next full bar. Left at 7 it begins at 8; three seconds later it is at 11
    // and begins at 12; after 47.5 more it is at 59.5, where the next bar is the end of the piece,
    // so it begins at 0. The ten seconds of silence do not count.
    for (const double heard : {7.0, 3.0, 47.5, 1.0}) {
        Audio::play("audio/sounds.kit/waltz", true, "sounds");
        pass(heard);
        Audio::stop("audio/sounds.kit/waltz");
        pass(10);
    }
    platform::SoundOutput::close();
    CHECK(begun == std::vector<double>{0, 8, 12, 0});
}

TEST_CASE_FIXTURE(Service, "music steps back while a jingle lasts, and then has its volume again") {
    add("waltz", 60, {.bar = 2});
    add("win", 1, {.jingle = true});
    group.setVolume(0.5);
    const auto music = Audio::play("audio/sounds.kit/waltz", true, "sounds");
    music->setVolume(0.6);
    CHECK(music->globalVolume() == doctest::Approx(0.3));
    Audio::play("audio/sounds.kit/win", false, "sounds");
    pass(0.5);
    // The 0.3 from before, times 0.4 while the jingle sounds. The jingle lasts one second, so two
    // seconds after its start the music is back at 0.3.
    CHECK(music->globalVolume() == doctest::Approx(0.12));
    pass(1.5);
    CHECK(music->globalVolume() == doctest::Approx(0.3));
}

TEST_CASE_FIXTURE(Service, "a limit counts the groups below, and forty sounds at once block nobody") {
    group.limit = 3;
    Audio::play(pop, true, "sounds.falls");
    Audio::play(pop, true, "sounds.falls");
    Audio::play(bell, false, "sounds");
    CHECK_FALSE(Audio::play(bell, false, "sounds.other")->playing());
    // The loops have no end of their own and are stopped by name, while the bell runs out within
    // the two seconds.
    Audio::stop(pop);
    pass(2);
    CHECK(group.count() == 0);

    // Now the group's own limit is out of reach, and forty different names keep the sounds from
    // being merged, so the channels of the output decide. Those that found no channel must not
    // keep a place, or the pop at the end would be refused.
    group.limit = 1000;
    for (int i = 0; i < 40; ++i) {
        add(std::to_string(i), 0.1);
        Audio::play("audio/sounds.kit/" + std::to_string(i), false, "sounds.falls");
    }
    CHECK(group.count() == platform::SoundOutput::channels);
    pass(1);
    CHECK(group.count() == 0);
    CHECK(Audio::play(pop, false, "sounds.falls")->playing());
}

TEST_CASE_FIXTURE(Service, "volumes multiply down the tree, also while it plays") {
    group.setVolume(0.5);
    Audio::group("sounds.near").setVolume(0.6);
    const auto sound = Audio::play(bell, true, "sounds.near");
    sound->setVolume(0.5);
    // 0.5 of the group, 0.6 of the group below and 0.5 of the sound itself make 0.15. A change at
    // the top reaches the sound at once, and a volume below zero is held at zero.
    CHECK(sound->globalVolume() == doctest::Approx(0.15));
    group.setVolume(1);
    CHECK(sound->globalVolume() == doctest::Approx(0.3));
    sound->setVolume(-1);
    CHECK(sound->volume() == 0);
}

TEST_CASE_FIXTURE(Service, "a sound tells each pass, and ends after the last") {
    int passes = 0;
    // One listener serves both sounds, so `passes` runs on from the first to the second. It stops
    // the sound from inside the event that is being told.
    const auto count = SoundController::Listener::unowned([&](SoundController& controller) {
        if (++passes == 7) controller.stop();
    });
    const auto thrice = Audio::play(pop, false, "sounds");
    thrice->addListener(AudioEvent::COMPLETE, count);
    // Two repeats after the first pass, so three passes in all.
    thrice->repeatCount(2);
    pass(2);
    CHECK(passes == 3);
    CHECK(group.count() == 0);

    const auto endless = Audio::play(pop, true, "sounds");
    endless->addListener(AudioEvent::COMPLETE, count);
    // There would be time for about twenty passes; the stop at the seventh, the fourth of this
    // sound, is what ends it.
    pass(2);
    CHECK(passes == 7);
    CHECK_FALSE(endless->playing());
    endless->destroy();
    CHECK(group.count() == 0);
}

TEST_CASE_FIXTURE(Service, "a loop is still one after a pause, and ends when its passes are numbered") {
    const auto loop = Audio::play(pop, true, "sounds");
    pass(2);
    loop->pause();
    loop->resume();
    CHECK(loop->loops());
    // From here the loop is finite, and when its passes are done it is destroyed without anybody
    // stopping it.
    loop->repeatCount(1);
    pass(2);
    CHECK(loop->destroyed());
}

TEST_CASE_FIXTURE(Service, "in a hurried game a sound keeps its place as long as it is heard") {
    // With four steps to the pace, a bell of one second lasts four seconds of game time: still
    // there at 3.9, gone at 4.1. The pace is global and must go back to 1 for the tests that
    // follow.
    platform::Pace::steps = 4;
    const auto sound = Audio::play(bell, false, "sounds");
    pass(3.9);
    CHECK(sound->playing());
    pass(0.2);
    CHECK_FALSE(sound->playing());
    platform::Pace::steps = 1;
}

TEST_CASE_FIXTURE(Service, "a group that is set up anew ends the loops of the former one") {
    const auto music = Audio::play(bell, true, "sounds");
    platform::Facade::instance().send(AudioNotifications::INIT_AUDIO_GROUP, "sounds");
    CHECK_FALSE(music->playing());
    CHECK(Audio::group("sounds").count() == 0);
}

TEST_CASE_FIXTURE(Service, "whoever has only a link can have it played") {
    // A bare link plays at full volume, and a PlaySoundVO brings its own. The number 7 is neither,
    // so nothing starts and `volume` keeps its 0. The count is asked of the group that bears the
    // link as its name.
    const struct {
        platform::Body body;
        int heard;
        double volume;
    } cases[]{{bell, 1, 1}, {make<PlaySoundVO>(std::string(bell), false, 0.5), 1, 0.5}, {7, 0, 0}};
    for (const auto& each : cases) {
        const test::QuietLog log;
        double volume = 0;
        platform::SoundOutput::listenIn([&](const auto& start) { volume = start.voice->volume(); });
        platform::Facade::instance().send(AudioNotifications::PLAY_SOUND, each.body);
        platform::SoundOutput::close();
        CHECK(Audio::group(bell).count() == each.heard);
        CHECK(volume == each.volume);
        Audio::stop(bell);
        pass(0.03);
    }
}

TEST_CASE_FIXTURE(Service, "a wrong link is refused with its name") {
    const test::QuietLog log;
    Audio::play("audio/sounds.kit/x.kit/y");
    CHECK(log.has("audio/sounds.kit/x.kit/y"));
}

TEST_CASE_FIXTURE(Service, "a sound that is ended while it loads is never heard, and takes no place") {
    auto& audio = *platform::Facade::instance().view.get<AudioMediator>();
    const auto sound = make<SoundController>();
    // Plays the loading by hand: `expect` announces the controller, and `registerController`
    // brings the sound when it is already too late. It must answer false, or a loop that nobody
    // holds would begin.
    audio.expect(sound, bell);
    sound->play(true);
    SUBCASE("by its owner") { sound->destroy(); }
    SUBCASE("by its name") { Audio::stop(bell); }
    CHECK_FALSE(audio.registerController(silence(1), bell, "sounds", sound));
    CHECK(group.count() == 0);
}
