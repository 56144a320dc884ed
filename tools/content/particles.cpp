/*
 * Turns the settings of a particle effect into the XML that the game reads. particleXml starts
 * from an Effect filled with defaults, lets readSetting overwrite one entry per source line, and
 * then writes out every entry, whether the source named it or not. A wrong name or value is
 * reported through the line it stands on.
 */
#include "content/particles.h"

#include <map>
#include <sstream>

#include "platform/core/value.h"
#include "platform/scene/particles.h"

namespace content {

namespace {

/// All that the game wants to know of an effect, as it is where the file is silent.
struct Effect {
    // clang-format off
    std::map<std::string, double> numbers{
        {"emitterType", 0}, {"maxParticles", 50}, {"duration", -1},
        {"particleLifeSpan", 1}, {"particleLifespanVariance", 0},
        {"startParticleSize", 0}, {"startParticleSizeVariance", 0},
        {"finishParticleSize", 0}, {"FinishParticleSizeVariance", 0},
        {"speed", 0}, {"speedVariance", 0},
        {"radialAcceleration", 0}, {"radialAccelVariance", 0},
        {"tangentialAcceleration", 0}, {"tangentialAccelVariance", 0},
        {"maxRadius", 0}, {"maxRadiusVariance", 0},
        {"minRadius", 0}, {"minRadiusVariance", 0},
        {"angle", 0}, {"angleVariance", 0},
        {"rotationStart", 0}, {"rotationStartVariance", 0},
        {"rotationEnd", 0}, {"rotationEndVariance", 0},
        {"rotatePerSecond", 0}, {"rotatePerSecondVariance", 0},
        {"blendFuncSource", 770}, {"blendFuncDestination", 771}};
    std::map<std::string, std::pair<double, double>> points{{"sourcePositionVariance", {}}, {"gravity", {}}};
    std::map<std::string, std::array<double, 4>> colors{
        {"startColor", {1, 1, 1, 1}}, {"startColorVariance", {}},
        {"finishColor", {1, 1, 1, 0}}, {"finishColorVariance", {}}};
    // clang-format on
};

// The maps of `effect` are the list of known names as well as the defaults: a name is accepted
// when it is a key there, letter case included. A setting given twice keeps its last value. The
// line must have at least one word.
void readSetting(const Line& line, Effect& effect) {
    const std::string& name = line.words[0].text;
    const std::string& value = line.word(1, "a value");
    if (effect.numbers.contains(name)) {
        const double number = evaluate(value, line);
        if (name.starts_with("blendFunc") &&
            platform::nameOf(static_cast<platform::BlendFactor>(number)).empty())
            line.fail("there is no blend factor " + value);
        effect.numbers[name] = number;
    } else if (effect.points.contains(name)) {
        const auto parts = split(value, ',');
        if (parts.size() != 2) line.fail("\"" + name + "\" is written as X,Y");
        effect.points[name] = {evaluate(parts[0], line), evaluate(parts[1], line)};
    } else if (effect.colors.contains(name)) {
        // A colour written without opacity becomes fully opaque, even finishColor, whose default
        // opacity is 0. Channels are divided by 255, so 51 is stored as 0.2.
        const auto [red, green, blue] = readColor(value, line);
        const double opacity = line.words.size() > 2 ? evaluate(line.words[2].text, line) : 1;
        effect.colors[name] = {red / 255, green / 255, blue / 255, opacity};
    } else if (name == "texture") {
        // Returns before the check of the line's end below, so further words of a texture line are
        // not looked at here.
        return;  // a picture as in "bitmaps.txt"
    } else {
        line.fail("there is no particle setting \"" + name + "\"");
    }
    // A colour may have a third word, its opacity; the other settings end after the name and the
    // value.
    line.endsAt(effect.colors.contains(name) ? 3 : 2);
}

}  // namespace

std::string particleXml(const std::vector<Line>& lines) {
    Effect effect;
    for (const Line& line : lines) readSetting(line, effect);
    std::ostringstream out;
    out << "<particleEmitterConfig>\n";
    // The order within each group is that of the map's sorted keys, not that of the source, so
    // moving lines about leaves the output as it was.
    for (const auto& [name, number] : effect.numbers)
        out << "  <" << name << " value=\"" << platform::numberText(number) << "\"/>\n";
    for (const auto& [name, point] : effect.points)
        out << "  <" << name << " x=\"" << point.first << "\" y=\"" << point.second << "\"/>\n";
    for (const auto& [name, c] : effect.colors)
        out << "  <" << name << " red=\"" << c[0] << "\" green=\"" << c[1] << "\" blue=\"" << c[2]
            << "\" alpha=\"" << c[3] << "\"/>\n";
    out << "</particleEmitterConfig>\n";
    return out.str();
}

}  // namespace content
