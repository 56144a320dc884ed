#pragma once
#include <map>
#include <set>

#include "content/source.h"
#include "platform/core/value.h"

// Texts, settings, levels and particle effects: data that the game reads as it is written, only packed.
namespace content {

/// The English texts by their keys; layouts show them until the game fills in the player's language.
std::map<std::string, std::string> readEnglish(const fs::path& source);

/// Writes everything, and adds what it wrote to `outputs`. Mistakes are collected, not thrown.
void buildData(const fs::path& source, const fs::path& output, const std::vector<std::string>& windows,
               std::set<std::string>& outputs, std::vector<std::string>& mistakes);

/// A level drawn as a grid of signs, in the form that the game reads.
platform::Value readLevel(const fs::path& file, const fs::path& source);

/// JSON that may hold `//` comments.
platform::Value readJson(const fs::path& file, const fs::path& source);

/// The settings of one particle effect, with every parameter that the game wants.
std::string particleXml(const std::vector<Line>& lines);

}  // namespace content
