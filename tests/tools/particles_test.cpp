/*
 * Turns three kinds of designer's lines, a colour, a pair and a plain number, into XML and reads
 * it back as the game does.
 */
#include "content/particles.h"

#include <doctest/doctest.h>

#include "platform/app/xml.h"
#include "support/folder.h"
#include "tarvex/framework/render/views/definitions.h"

TEST_CASE("the game reads an effect as its designer wrote it, and misses nothing") {
    const test::QuietLog log;
    const auto xml = platform::parseXml(content::particleXml(content::parseLines(
        "startColor #ff0033 .5\ngravity 10,20\nFinishParticleSizeVariance 7\nangle 90\n", "dust.particles")));
    REQUIRE(xml);
    const platform::ParticleSettings dust = tarvex::readParticleSettings(*xml);
    CHECK(dust.startColor.red == 1);
    // The blue byte 33 is 51, and 51 / 255 is .2, which a double holds only approximately.
    CHECK(dust.startColor.blue == doctest::Approx(.2));
    CHECK(dust.startColor.alpha == .5);
    CHECK(dust.gravityY == 20);
    CHECK(dust.endSizeVariance == 7);
    CHECK(log.all() == "");
}
