#pragma once

#include <filesystem>
#include <vector>

namespace album {

/// The pictures of one page, from the top down.
using Column = std::vector<std::filesystem::path>;

/// Writes the pictures side by side at half their size, each under the name of its file.
void writeContactSheet(const std::vector<Column>& columns, const std::filesystem::path& file);

}  // namespace album
