#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "platform/app/bytes.h"

namespace platform {

using Path = std::filesystem::path;

/// The two places that the game knows, and whole files in them.
class Files {
public:
    /// What the game is delivered with. Found beside the program unless it was set.
    static const Path& contentFolder();
    static void setContentFolder(Path folder);
    /// The player's own data, where the desktop expects them.
    static const Path& privateFolder();
    static void setPrivateFolder(Path folder);
    /// Nobody else may look into the folder. Two running games would write over each other's state: false
    /// while another one has it.
    static bool claimPrivateFolder();

    /// Nothing where the file cannot be read; the reason goes to `error`.
    static std::optional<Bytes> read(const Path& path, std::string* error = nullptr);
    /// The file has its former contents or the new ones, whole, whenever the machine stops. Folders on the
    /// way are made.
    static bool replace(const Path& path, ByteView bytes);
    static bool remove(const Path& path);
};

/// A file that a player's progress depends on. Its previous version is kept, and what cannot be read is set
/// aside, never overwritten.
class SavedFile {
public:
    explicit SavedFile(Path path) : path_(std::move(path)) {}

    bool exists() const;
    /// Hands the contents to `accept`, which answers whether it can read them; the previous version is next.
    /// Answers whether one was accepted.
    bool read(const std::function<bool(ByteView)>& accept);
    bool write(ByteView bytes);
    /// With its previous version.
    void remove();
    const Path& path() const { return path_; }

private:
    Path previous() const;
    Path path_;
};

}  // namespace platform
