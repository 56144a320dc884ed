#include "platform/sound/limiter.h"

#include <doctest/doctest.h>

#include <algorithm>
#include <cmath>

using platform::Limiter;

TEST_CASE("a loud moment is turned down without a click, and the quiet around it stays as it is") {
    std::vector<float> mix(40000, 0.5F);
    std::fill_n(mix.begin() + 1000, 100, -1.6F);
    const std::vector<float> before = mix;
    Limiter().process(mix, 1);
    CHECK(*std::ranges::min_element(mix) == doctest::Approx(-Limiter::ceiling));
    CHECK((mix.front() == 0.5F && mix.back() == 0.5F));
    float steepest = 0;
    for (std::size_t i = 1; i < mix.size(); ++i)
        steepest = std::max(steepest, std::abs(mix[i] / before[i] - mix[i - 1] / before[i - 1]));
    CHECK(steepest < 0.01F);
}
