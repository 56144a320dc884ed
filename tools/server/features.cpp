/*
 * Gathers the features, each built by its own function in another file, into one constant list.
 * The list is built on the first call, and every call gets a reference to the same one.
 */
#include "server/feature.h"

namespace practice {

Feature dailyBonus();
Feature friends();
Feature messages();
Feature pages();
Feature progress();
Feature ratingEvents();
Feature quests();
Feature session();
Feature shop();
Feature support();
Feature tracking();

const std::vector<Feature>& features() {
    // clang-format off
    static const std::vector<Feature> all{
        session(),
        progress(),
        dailyBonus(),
        ratingEvents(),
        friends(),
        messages(),
        shop(),
        quests(),
        support(),
        tracking(),
        pages(),
    };
    // clang-format on
    return all;
}

}  // namespace practice
