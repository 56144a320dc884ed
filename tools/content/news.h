#pragma once
#include "content/layout.h"

namespace content {

/// Holds the news (offline/first_auth.json) against the code, whose screens they wait for, and against the
/// texts, pictures and levels that they name; and likewise the kinds of daily tasks, which the code counts
/// (settings/daily_quests.json). `code`: the game's sources. `built`: the compiled content.
void checkNews(const fs::path& source, const fs::path& code, const fs::path& built, const Library& library,
               std::vector<std::string>& mistakes);

}  // namespace content
