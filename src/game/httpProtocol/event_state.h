#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

#include "game/httpProtocol/local_state.h"

namespace game {

struct EventsDataAliases {
    // What an event can count. Nothing feeds the last one.
    static constexpr std::string_view TYPE_SHAMAN = "shaman";
    static constexpr std::string_view TYPE_PICKLOCK = "picklock";
    static constexpr std::string_view TYPE_FLOWERS = "flowers";
    static constexpr std::string_view TYPE_EAGLES = "eagles";
    static constexpr std::string_view TYPE_RIBBON = "ribbon";
    static constexpr std::string_view TYPE_WORKOUT = "workout";
    static constexpr std::string_view TYPE_SUPPLIES = "supplies";
    static constexpr std::string_view TYPE_RAINBOW = "rainbow";
    static constexpr std::string_view TYPE_SNOWFLAKE = "snowflake";
    static constexpr std::array TYPES{TYPE_SHAMAN,  TYPE_PICKLOCK, TYPE_FLOWERS, TYPE_EAGLES,   TYPE_RIBBON,
                                      TYPE_WORKOUT, TYPE_SUPPLIES, TYPE_RAINBOW, TYPE_SNOWFLAKE};

    // Who can hold one. Each has rivals of his own; those of the last one stand in for the rest.
    static constexpr std::string_view CHA_FATHER = "father";
    static constexpr std::string_view CHA_MOTHER = "mother";
    static constexpr std::string_view CHA_CHICKS = "chick";
    static constexpr std::string_view CHA_TUCAN = "tucan";
    static constexpr std::string_view CHA_SPECIAL = "special";
    static constexpr std::array CHARACTERS{CHA_FATHER, CHA_MOTHER, CHA_CHICKS, CHA_TUCAN};

    static bool isType(std::string_view type);
};

/// The rating event in the player's state, `state.event()`: it runs on without a server. Whoever wants to
/// know or change anything about it does it here; nobody else touches its fields.
class EventState {
public:
    enum class Stage : std::uint8_t {
        none,
        running,
        over,   // and its prize still to be had
        taken,  // over, and done with
    };

    explicit EventState(LocalState& state) : state_(state) {}

    Stage stage(TimeStamp now) const;
    /// Whether the server's block tells of this event, or of another: of the same type, it starts later.
    bool isSame(const platform::Value& block) const;
    /// Whether the block tells of the last event whose prize was taken.
    bool isTaken(const platform::Value& block) const;
    /// Seconds that are left.
    int seconds(TimeStamp now) const;
    /// Empty when there is none.
    std::string type() const;
    std::string character() const;
    /// All points that this device knows of.
    int score() const;
    /// Those of them that the server has not confirmed.
    int unreported() const;
    /// A report is under way, or got no answer: it may have arrived or not, also when the game was killed
    /// since. The next one only asks for the server's sum.
    bool isInDoubt() const;
    /// {"i": id, "s": score} of each.
    const platform::Value& rivals() const;
    /// The one of them with this id; absent when there is none.
    const platform::Value& getTopUserById(int id) const;
    /// The progress panel as the server has sent it, with the prizes that were taken here. Absent for most.
    const platform::Value& panel() const;
    /// The event in the server's words.
    platform::Value block(TimeStamp now) const;

    /// What the server says of the same event keeps the points and prizes that it has not heard of: they come
    /// on top of its "score", which may hold another device's. Without a score it changes none.
    void take(platform::Value block, TimeStamp now);
    void catchUp(TimeStamp now);
    void count(int points);
    void confirm(int serverScore);
    void setInDoubt(bool inDoubt);
    void updateRivals(const platform::Value& scores);
    void setPanel(platform::Value block);
    void setCollected(const platform::Value& thresholds);
    /// The rewards of the panel's section that ends at `count`, once it is reached, and only once.
    platform::Value takeSection(const platform::Value& count);
    /// Whether a result of this type is news. A server repeats one whose answer may have been lost, also when
    /// the next event has begun: it is never paid in that one's place, nor twice.
    bool awaitsResultOf(std::string_view type, TimeStamp now) const;
    /// The result has come with these rewards.
    void win(const platform::Value& rewards);
    /// The rewards of the result, once.
    platform::Value takePrize();
    /// An event of this type is done with.
    void close(std::string_view type);

    /// In this run the server has told of an event, or is being asked. False when that was known before.
    bool markTold();

private:
    LocalState& state_;
};

}  // namespace game
