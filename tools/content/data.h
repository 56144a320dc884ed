#pragma once
#include <map>
#include <set>

#include "content/source.h"
#include "platform/core/value.h"

// Texts, settings, levels and particle effects: data that the game reads as it is written, only packed.
namespace content {

const std::vector<std::string>& languages();

/// The texts of one language by their keys. Layouts show the English ones until the game fills in the
/// player's.
std::map<std::string, std::string> readTexts(const fs::path& source, const std::string& language);

/// Writes everything, and adds what it wrote to `outputs`. Mistakes are collected, not thrown.
void buildData(const fs::path& source, const fs::path& output, const std::vector<std::string>& windows,
               std::set<std::string>& outputs, std::vector<std::string>& mistakes);

/// A level drawn as a grid of signs, in the form that the game reads.
platform::Value readLevel(const fs::path& file, const fs::path& source);

/// JSON that may hold `//` comments.
platform::Value readJson(const fs::path& file, const fs::path& source);
/// "content/FILE:LINE" of the line on which a name first stands in a file of settings.
std::string placeOfName(const fs::path& source, const std::string& file, const std::string& name);

/// The settings of one particle effect, with every parameter that the game wants.
std::string particleXml(const std::vector<Line>& lines);

}  // namespace content
