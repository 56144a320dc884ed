/*
 * Feeds a steady sound with one loud burst through the limiter, piece by piece, and checks the
 * peak, the quiet parts and the smoothness of the gain.
 */
#include "platform/sound/limiter.h"

#include <doctest/doctest.h>

#include <algorithm>
#include <cmath>

using platform::Limiter;

TEST_CASE("a loud moment is turned down without a click, and the quiet around it stays as it is") {
    // The output comes 128 samples late, so mix[i] belongs to before[i - late].
    constexpr std::size_t piece = 1000, late = 128;
    for (const std::ptrdiff_t loudAt : {1500, 2000}) {  // amid a piece of the mix, and at its very start
        CAPTURE(loudAt);
        std::vector<float> mix(40000, 0.5F);
        std::fill_n(mix.begin() + loudAt, 100, -1.6F);
        const std::vector<float> before = mix;
        Limiter limiter;
        for (std::size_t i = 0; i < mix.size(); i += piece)
            limiter.process(std::span(mix).subspan(i, piece), 1);
        CHECK(*std::ranges::min_element(mix) == doctest::Approx(-Limiter::ceiling));
        CHECK((mix[late] == 0.5F && mix.back() == 0.5F));
        float steepest = 0;
        // Output divided by input is the gain; it may change by less than 0.01 per sample.
        for (std::size_t i = late + 1; i < mix.size(); ++i)
            steepest =
                std::max(steepest, std::abs(mix[i] / before[i - late] - mix[i - 1] / before[i - 1 - late]));
        CHECK(steepest < 0.01F);
    }
}
