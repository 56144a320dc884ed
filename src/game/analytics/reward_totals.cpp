/*
 * Builds a list of products from the wallet, boosters, lives and wheel spins that an answer holds.
 */
#include "game/analytics/reward_totals.h"

namespace game {

using platform::make;
using platform::Value;

Products totalsOf(const Value& answer) {
    Products totals;
    const Value& wallet = answer["playerData"];
    // Currencies at zero are left out. Boosters, lives and spins are listed even at 0 as long as
    // the answer has them.
    if (wallet.integer("coins") > 0) totals.push_back(make<CoinsProduct>(wallet.integer("coins")));
    if (wallet.integer("chicks") > 0) totals.push_back(make<ChicksProduct>(wallet.integer("chicks")));
    if (wallet.integer("feathers") > 0) totals.push_back(make<FeathersProduct>(wallet.integer("feathers")));
    for (const auto& [alias, booster] : answer["boosters"].fields())
        totals.push_back(make<ItemProduct>(booster.integer("count"), alias));
    if (answer.has("lives"))
        totals.push_back(make<InfinityLifeProduct>(answer["lives"].integer("unlimit_life")));
    if (answer.has("fortuna")) totals.push_back(make<FortuneProduct>(answer["fortuna"].integer("spins")));
    return totals;
}

}  // namespace game
