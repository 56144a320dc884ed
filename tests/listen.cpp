// Listens while the scripted player plays the game's levels, and tells what a player would hear:
//     build/tests/listen                     all levels, then the rules of docs/sound.md
//     build/tests/listen 12 moon_3 20-35     these
//     build/tests/listen 12 --wav FOLDER     also writes what was heard, as FOLDER/level_12.wav
//     build/tests/listen 12 --log            also names every sound, with its second and its volume
//     build/tests/listen 12 --hurry          the player taps whenever there is only something to watch
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <cstdio>
#include <cstring>
#include <deque>
#include <fstream>
#include <numeric>

#include "game/dataBase/common/ceremony.h"
#include "game/sounds/sounds.h"
#include "platform/core/clock.h"
#include "platform/core/pace.h"
#include "platform/sound/mixer.h"
#include "support/level_curve.h"
#include "support/levels.h"
#include "synth/render.h"
#include "tarvex/framework/audio/audio.h"
#include "tarvex/framework/audio/kit_sounds.h"

namespace {

using platform::Mixer;
using platform::SoundOutput;

// Samples of one side in one step, at sixty steps a second.
constexpr std::size_t frameSamples = Mixer::rate / 60;
constexpr int momentFrames = 24;  // 0.4 s, as loudness meters have it

// No levels means all of them, and an empty wav means that no sound is kept or written.
struct Wish {
    std::vector<std::string> levels;
    std::string wav;
    int jobs = 4;
    bool log = false;
    bool hurry = false;
};

/// What was heard in a level. It is handed from process to process.
struct Heard {
    // Set at the very end of a level, so a level that broke off can be told from one that was
    // silent.
    bool played = false;
    // An array and not a std::string: the memory of a string would belong to the child process,
    // and the parent would find only a pointer to it. Whatever is added here has to hold its data
    // in itself.
    char piece[32]{};
    int matches = 0, rising = 0;
    int fanfares = 0, collisions = 0;
    // The loudest moment is kept in LUFS, but the peak as a plain sample height, which is turned
    // into decibels only for printing.
    double loudest = -70, loudestAt = 0, peak = 0, peakAt = 0;
    std::array<int, 700> moments{};  // how many were so loud, in steps of 0.1 dB from -70 on
};

/// Sits beside the player, from the first shot until the result has been shown.
class Listener {
public:
    // Hears each sound as it starts and fetches the mix itself at each step of the clock. Both
    // callbacks point to this object without owning it, so the destructor has to undo them. The
    // result and the wish are held by reference and have to outlive it.
    Listener(Heard& heard, const Wish& wish) : heard_(heard), wish_(wish) {
        SoundOutput::listenIn([this](const SoundOutput::Start& start) { onStart(start); });
        timer_ = platform::Timers::always(platform::Clock::stepMs,
                                          platform::Callback<>::unowned([this] { onFrame(); }));
    }
    ~Listener() {
        platform::Timers::cancel(timer_);
        SoundOutput::close();
    }

    void beginLevel() {
        // From here on sounds count, and seconds are told from this moment. What was started
        // earlier, such as the music played beforehand, is left out.
        isLevel_ = true;
        begunMs_ = platform::Pace::now();
    }
    void endLevel(const std::string& alias) {
        // A match that is still open would otherwise be missing from the count.
        endMatch();
        heard_.played = true;
        if (wish_.wav.empty()) return;
        std::filesystem::create_directories(wish_.wav);
        std::ofstream file(wish_.wav + "/" + alias + ".wav", std::ios::binary);
        file << synth::wavFile(sound_);
    }

private:
    double now() const { return static_cast<double>(platform::Pace::now() - begunMs_) / 1000; }

    void onStart(const SoundOutput::Start& start) {
        // A name may carry its take behind a "~": "sound_x~3" is take 3 of "sound_x". Without the
        // mark it is take 1.
        const std::size_t mark = start.name.find('~');
        const std::string name = start.name.substr(0, mark);
        const int take = mark == std::string::npos ? 1 : std::atoi(start.name.c_str() + mark + 1);
        // Noted even before the level begins. Each later piece replaces the one before, so the
        // last to start remains. The copy leaves the last byte zero and so cuts a long name short.
        if (name.starts_with("music_level"))
            std::strncpy(heard_.piece, name.c_str(), sizeof heard_.piece - 1);
        // Only put aside here. The next frame judges it, when its voice has a volume to ask for.
        started_.push_back({name, take, now(), start.voice});
    }

    // Looks through the libraries in this order and takes the first that knows the name. The
    // result is null if none does, or if the sound is not from a kit.
    static const tarvex::KitSound* soundOf(const std::string& name) {
        const auto& sounds = *platform::Facade::instance().model.get<tarvex::AudioProxy>();
        for (const char* library : {"audio/sounds.kit", "audio/init.kit", "audio/music.kit"}) {
            if (const auto sound = sounds.getSound(name, library))
                return dynamic_cast<const tarvex::KitSound*>(sound.get());
        }
        return nullptr;
    }

    void onFrame() {
        // The list is emptied as it is taken, so each start is judged once, and those from before
        // the level are dropped.
        for (Begun& begun : std::exchange(started_, {})) {
            if (!isLevel_) continue;
            if (wish_.log)
                std::printf("%8.2f %5.2f  %s %d\n", begun.at, begun.voice->volume(), begun.name.c_str(),
                            begun.take);
            noteMatch(begun);
            noteFanfare(begun);
        }
        // Fetched before the level as well, but measured only within it.
        std::array<float, frameSamples * Mixer::sides> mix;
        SoundOutput::next(mix);
        if (isLevel_) meter(mix);
    }

    // Shares the voice, so its volume can still be read after the sound has ended elsewhere.
    struct Begun {
        std::string name;
        int take;
        double at;
        std::shared_ptr<const platform::Voice> voice;
    };

    /// The pops of a match are a run: none is lower than the one before, and the last is the highest.
    void noteMatch(const Begun& begun) {
        constexpr double longestPause = 0.6;
        if (begun.name == "sound_ball_match") {
            endMatch();
            lastPop_ = begun.at;
            isMatch_ = true;
        } else if (begun.name.starts_with("sound_ball_devour") && isMatch_) {
            // A pop that comes too late closes the match and is not part of it. With pops at 0.2,
            // 0.5 and 1.3 s the last pause is 0.8 s, so the match has two.
            if (begun.at - lastPop_ > longestPause) return endMatch();
            lastPop_ = begun.at;
            pops_.push_back(begun.take);
        }
    }
    void endMatch() {
        // May be called when no match is open, and then does nothing.
        if (!std::exchange(isMatch_, false)) return;
        const std::vector<int> pops = std::exchange(pops_, {});
        ++heard_.matches;
        // Takes 1, 2, 2, 3 rise. Takes 2, 2 do not, nor do 1, 3, 2. A match with fewer than two
        // pops counts as a match but not as a rising one.
        heard_.rising += pops.size() > 1 && std::ranges::is_sorted(pops) && pops.back() > pops.front();
    }

    /// Two that begin together disturb each other, unless one of them makes room.
    void noteFanfare(const Begun& begun) {
        constexpr double together = 0.3, full = 0.7;
        const auto* sound = soundOf(begun.name);
        if (!sound || sound->manner.fanfare == 0) return;
        ++heard_.fanfares;
        // Forgets fanfares that began 0.3 s ago or more. With starts at 10.0, 10.2 and 10.4 the
        // third is compared only with the second.
        std::erase_if(fanfares_, [&](const Begun& other) { return begun.at - other.at >= together; });
        fanfares_.push_back(begun);
        // Adds one at most for each new fanfare, however many it meets. The volumes are read now,
        // so one that has been turned down to 0.7 or less no longer disturbs.
        heard_.collisions += std::ranges::count_if(fanfares_, [](const Begun& each) {
                                 return each.voice->volume() > full;
                             }) > 1;
    }

    void meter(std::span<const float> mix) {
        double power = 0;
        for (std::size_t i = 0; i < mix.size(); ++i) {
            // The samples of the sides alternate, so the remainder tells whose ear each one goes
            // to.
            power += ears_[i % Mixer::sides].power(mix[i]);
            const double height = std::abs(mix[i]);
            // The time has to be noted before the peak is raised, for afterwards nothing would be
            // higher than it.
            if (height > heard_.peak) heard_.peakAt = now();
            heard_.peak = std::max(heard_.peak, height);
            if (!wish_.wav.empty()) sound_[i % Mixer::sides].push_back(mix[i]);
        }
        // Divided by the samples of one side, not of the whole mix: the sides' mean powers are
        // added up, as loudness is defined.
        moment_.push_back(power / frameSamples);
        // The window slides on by one frame at a time. The first 23 frames give no moment, then
        // every frame gives one, so 100 frames make 77 moments that overlap.
        if (moment_.size() < momentFrames) return;
        double sum = 0;
        for (const double each : moment_) sum += each;
        moment_.pop_front();
        const double loud = synth::Ear::loudness(sum / momentFrames);
        if (loud > heard_.loudest) heard_.loudestAt = now();
        heard_.loudest = std::max(heard_.loudest, loud);
        // -20 LUFS goes to step 500. Anything below -70 is counted in step 0, and anything from
        // -0.1 up in step 699.
        ++heard_.moments[static_cast<std::size_t>(std::clamp((loud + 70) * 10, 0.0, 699.0))];
    }

    Heard& heard_;
    const Wish& wish_;
    platform::Timers::Id timer_;
    synth::Channels sound_{Mixer::sides};  // when it is to be written
    std::int64_t begunMs_ = 0;
    std::vector<Begun> started_, fanfares_;
    std::vector<int> pops_;
    bool isLevel_ = false, isMatch_ = false;
    double lastPop_ = 0;
    std::array<synth::Ear, Mixer::sides> ears_;
    std::deque<double> moment_;
};

/// Taps three times a second while there is only something to watch.
class Hurrier {
public:
    explicit Hurrier(Player& player)
        : timer_(platform::Timers::every(330, platform::Callback<>::unowned([&player] {
                                             // Taps only during a ceremony, since at other times a
                                             // tap could fire a shot and change the game that is
                                             // being heard.
                                             if (!game::ceremonies().on()) return;
                                             for (const auto phase :
                                                  {platform::TouchPhase::began, platform::TouchPhase::ended})
                                                 player.point(phase, {325, 600});
                                         }))) {}
    ~Hurrier() { platform::Timers::cancel(timer_); }
    // A copy would cancel the same timer a second time.
    Hurrier(const Hurrier&) = delete;
    Hurrier& operator=(const Hurrier&) = delete;

private:
    platform::Timers::Id timer_;
};

/// Only the first level after a start has the main theme: by now he has heard some of each piece.
void hearSomeMusic(Player& player, const std::string& alias) {
    using game::Sounds;
    constexpr std::size_t mostSeconds = 90;
    for (const std::string_view piece : {Sounds::MUSIC_LEVEL_FLOWER, Sounds::MUSIC_LEVEL_KEY,
                                         Sounds::MUSIC_LEVEL_HOSTAGE, Sounds::MUSIC_LEVEL_BOSS}) {
        tarvex::Audio::play(piece, true, tarvex::AudioGroup::MUSIC);
        player.wait(0.5);  // its library may still be loading
        // Moves the clock on by 0 to 89 s without playing that time. The number comes from the
        // level's name, so a level finds its music at the same place each time, while levels
        // differ from each other.
        platform::Clock::advance(1000.0 * static_cast<double>(std::hash<std::string>()(alias) % mostSeconds));
    }
}

/// A level always goes the same way, whether it is heard alone or among all.
void playOne(const std::string& alias, const Wish& wish, Heard& heard) try {
    // Made before the player, so that it hears him from his first sound and is still there when he
    // goes.
    Listener listener(heard, wish);
    Player player({.level = 60, .moonLevel = 10, .around = [&alias](test::Outside&) {
                       platform::Random::seed(std::hash<std::string>()(alias));
                   }});
    hearSomeMusic(player, alias);
    // Before the level starts, so that the sounds of its opening count.
    listener.beginLevel();
    startLevel(player, alias);
    // Declared after the player, so its timer is cancelled before he is gone.
    std::optional<Hurrier> hurrier;
    if (wish.hurry) hurrier.emplace(player);
    ScriptedPlayer average(player);
    average.manner = LevelCheck::hands[LevelCheck::AVERAGE];
    average.play();
    player.wait(6);  // the stars, and the window of the result
    listener.endLevel(alias);
} catch (const std::exception& error) {
    // The level keeps played as false, and the table will say so. The others go on.
    std::fprintf(stderr, "%s: %s\n", alias.c_str(), error.what());
}

std::vector<Heard> play(const Wish& wish) {
    using Counter = std::atomic<std::size_t>;
    const std::size_t count = wish.levels.size();
    // Shared memory stays the same for all processes after a fork, while ordinary memory would be
    // copied and the results lost. It holds the counter of levels first and the results behind it.
    void* shared = mmap(nullptr, sizeof(Counter) + alignof(Heard) + count * sizeof(Heard),
                        PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    if (shared == MAP_FAILED) throw std::runtime_error("no memory to share");
    auto* next = new (shared) Counter(0);
    auto* heard = reinterpret_cast<Heard*>(next + 1);
    for (std::size_t i = 0; i < count; ++i) new (heard + i) Heard;
    // Each level in a process of its own: a game that breaks off spoils no other.
    const auto inProcess = [](const auto& work) {
        const pid_t process = fork();
        // The parent goes on with the number of the child; only the child does the work.
        if (process != 0) return process;
        work();
        // _Exit writes out no buffers and runs no destructors, so the text of the log has to be
        // flushed first.
        std::fflush(stdout);
        std::_Exit(0);
    };
    std::vector<pid_t> workers;
    for (int job = 0; job < wish.jobs; ++job) {
        workers.push_back(inProcess([&] {
            // Each worker draws the next number from the shared counter, so no level is played
            // twice and none is left out. It waits for the level's process before it draws again,
            // which keeps the levels played at once to the number of jobs.
            for (std::size_t i = (*next)++; i < count; i = (*next)++)
                waitpid(inProcess([&] { playOne(wish.levels[i], wish, heard[i]); }), nullptr, 0);
        }));
    }
    // The results may be copied only when all workers are done.
    for (const pid_t worker : workers) waitpid(worker, nullptr, 0);
    return {heard, heard + count};
}

/// So loud is what is quieter than all but this part.
double shareOf(const std::array<int, 700>& moments, double part) {
    // With 100 moments and a part of 0.1, the steps are added up from the quiet end until 10
    // moments are reached. If that happens in step 400, the answer is -30. With no moments at all
    // it is -70.
    const double wanted = part * std::accumulate(moments.begin(), moments.end(), 0);
    std::size_t step = 0;
    for (int sum = 0; step < moments.size() - 1 && (sum += moments[step]) < wanted;) ++step;
    return static_cast<double>(step) / 10 - 70;
}

void printLevel(const std::string& alias, const Heard& heard) {
    if (!heard.played) {
        std::printf("%-14s was not heard to its end\n", alias.c_str());
        return;
    }
    std::printf("%-9s %-20s %4d of %2d %6d of %2d %8.1f %7.1f %6.1f s %7.1f %6.1f s\n", alias.c_str(),
                heard.piece, heard.rising, heard.matches, heard.collisions, heard.fanfares,
                shareOf(heard.moments, 0.1), heard.loudest, heard.loudestAt, synth::toDecibel(heard.peak),
                heard.peakAt);
}

/// Whether what was heard keeps the rules of docs/sound.md.
bool judge(const std::vector<Heard>& all, bool isHurried) {
    // Counts and moments are added up over the levels, so the quietest tenth is that of all
    // moments together and not a mean of the levels. Of the loudest moment and the peak the
    // highest remains.
    Heard sum;
    for (const Heard& heard : all) {
        sum.matches += heard.matches;
        sum.rising += heard.rising;
        sum.collisions += heard.collisions;
        sum.loudest = std::max(sum.loudest, heard.loudest);
        sum.peak = std::max(sum.peak, heard.peak);
        for (std::size_t i = 0; i < sum.moments.size(); ++i) sum.moments[i] += heard.moments[i];
    }
    bool good = true;
    const auto line = [&good](const char* what, double value, const char* rule, bool kept) {
        std::printf("%-46s %6.1f  %-14s %s\n", what, value, rule, kept ? "ok" : "BROKEN");
        // Keeps the verdict but does not stop, so every rule is printed even after one is broken.
        good &= kept;
    };
    // The 1 avoids a division by zero. Without any match the share is 0, which breaks the rule.
    const double rising = 100.0 * sum.rising / std::max(1, sum.matches);
    const double quiet = shareOf(sum.moments, 0.1), peak = synth::toDecibel(sum.peak);
    std::puts("");
    line("matches whose pops rise, in per cent", rising, "at least 90", rising >= 90);
    line("fanfares that collide", sum.collisions, "none", sum.collisions == 0);
    // A player who hurries is allowed one LUFS more.
    const int loudest = isHurried ? -13 : -14;
    line("the loudest moment, in LUFS", sum.loudest, isHurried ? "at most -13" : "at most -14",
         sum.loudest <= loudest);
    line("the quietest tenth, in LUFS", quiet, "above -27", quiet > -27);
    // A sample height of 1.0 is 0 dB and already too much.
    line("the highest peak before the limiter, in dB", peak, "below 0", peak < 0);
    return good;
}

Wish readWish(int count, char** words) {
    Wish wish;
    for (int i = 1; i < count; ++i) {
        const std::string word = words[i];
        // Takes the next word and steps over it, so that it is not read as a level. After the last
        // word it gives an empty text, from which --jobs makes 1.
        const auto value = [&] { return i + 1 < count ? words[++i] : ""; };
        if (word == "--wav")
            wish.wav = value();
        else if (word == "--log")
            wish.log = true;
        else if (word == "--hurry")
            wish.hurry = true;
        else if (word == "--jobs")
            wish.jobs = std::max(1, std::atoi(value()));
        else
            std::ranges::copy(LevelCheck::named(word), std::back_inserter(wish.levels));
    }
    // Levels that were named are played as they are, bonus levels too; these are left out only
    // when all are asked for.
    if (!wish.levels.empty()) return wish;
    wish.levels = LevelCurve().levels;
    std::erase_if(wish.levels, [](const auto& level) { return level.starts_with("bonus"); });  // seldom open
    return wish;
}

}  // namespace

int main(int count, char** words) {
    // Set before the first fork, so that every child inherits it.
    platform::Files::setContentFolder({});
    const Wish wish = readWish(count, words);
    const std::vector<Heard> heard = play(wish);
    std::puts("                               matches   fanfares      LUFS");
    std::puts("level     piece                 rise     collide  quietest  loudest     at    peak dB     at");
    // The results stand in the order of the wish, whichever process was done first.
    for (std::size_t i = 0; i < heard.size(); ++i) printLevel(wish.levels[i], heard[i]);
    // The exit code tells a calling script whether all rules were kept.
    return judge(heard, wish.hurry) ? 0 : 1;
}
