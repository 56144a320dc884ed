#pragma once

#include <filesystem>
#include <span>

namespace album {

/// Writes the pictures in columns of two at half their size, each under the name of its file.
void writeContactSheet(std::span<const std::filesystem::path> pictures, const std::filesystem::path& file);

}  // namespace album
