/*
 * Finds the content and private folders, reads whole files, and replaces them so that a crash
 * leaves either the old or the new contents. The folders are looked for at first use and then
 * remembered in two statics, which the setters overwrite. SavedFile builds on Files: a write first
 * turns the current file into the previous version and then replaces it, and a read falls back
 * from the current file to the previous one, moving aside what it could not use.
 */
#include "platform/app/files.h"

#include <fcntl.h>
#include <pwd.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <cstring>

#include "platform/core/log.h"

namespace platform {

namespace fs = std::filesystem;

namespace {

Path& contentPlace() {
    static Path place;
    return place;
}

Path& privatePlace() {
    static Path place;
    return place;
}

// For a program /opt/game/bin/run this tries /opt/game/bin/content and otherwise answers
// /opt/game/content, whether or not that exists.
Path findContent() {
    std::error_code none;
    const Path program = fs::read_symlink("/proc/self/exe", none).parent_path();
    const Path beside = program / "content";
    return fs::exists(beside, none) ? beside : program.parent_path() / "content";
}

Path findPrivate() {
    const char* data = std::getenv("XDG_DATA_HOME");
    // A relative path is passed over, as the XDG rules demand; it would depend on the working
    // directory.
    if (data && *data == '/') return Path(data) / "zovedu-reduzu";
    const char* home = std::getenv("HOME");
    if (!home || !*home) {
        const passwd* user = getpwuid(getuid());
        home = user ? user->pw_dir : "/tmp";
    }
    return Path(home) / ".local/share/zovedu-reduzu";
}

/// Nothing of the game comes near it: a larger file is a mistake.
constexpr std::size_t largestFile = std::size_t{256} << 20;

class Descriptor {
public:
    /// What the game writes (keys, purchases, the player's state) is its owner's alone.
    Descriptor(const Path& path, int flags) : number_(::open(path.c_str(), flags | O_CLOEXEC, 0600)) {}
    // A copy would close the same number twice, and by then the number may belong to another file.
    Descriptor(const Descriptor&) = delete;
    Descriptor& operator=(const Descriptor&) = delete;
    ~Descriptor() {
        if (number_ >= 0) ::close(number_);
    }
    explicit operator bool() const { return number_ >= 0; }
    int number() const { return number_; }

    // The system may take fewer bytes than offered, so the rest is offered again. A result of 0
    // counts as failure, or the loop could turn forever.
    bool write(ByteView bytes) const {
        while (!bytes.empty()) {
            const ssize_t written = ::write(number_, bytes.data(), bytes.size());
            if (written < 0 && errno == EINTR) continue;
            if (written <= 0) return false;
            bytes = bytes.subspan(static_cast<std::size_t>(written));
        }
        return true;
    }
    bool sync() const { return ::fsync(number_) == 0; }

private:
    int number_;
};

// Appends to the name itself, where the operator / would begin a new component: "state.json"
// becomes "state.json.new" in the same folder.
Path with(Path path, const char* ending) { return path += ending; }

}  // namespace

const Path& Files::contentFolder() {
    // An empty path means not looked for yet, so setting an empty folder brings the search back.
    if (contentPlace().empty()) contentPlace() = findContent();
    return contentPlace();
}
void Files::setContentFolder(Path folder) { contentPlace() = std::move(folder); }

const Path& Files::privateFolder() {
    if (privatePlace().empty()) privatePlace() = findPrivate();
    return privatePlace();
}
void Files::setPrivateFolder(Path folder) { privatePlace() = std::move(folder); }

bool Files::claimPrivateFolder() {
    std::error_code none;
    fs::create_directories(privateFolder(), none);
    fs::permissions(privateFolder(), fs::perms::owner_all, none);
    // Never closed: the claim ends with the program, however that ends.
    const int file = ::open((privateFolder() / "running").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);
    // Only a lock held elsewhere answers false. Where the file cannot be opened or locked for
    // another reason, the game may still start. A second call in the same program opens the file
    // anew and meets its own lock, so claim once.
    return file < 0 || ::flock(file, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
}

std::optional<Bytes> Files::read(const Path& path, std::string* error) {
    // Without a reason of its own it reports errno, so it must be called before anything else can
    // change that.
    const auto failed = [&](const char* why = nullptr) {
        if (error) *error = why ? why : std::strerror(errno);
        return std::nullopt;
    };
    // A pipe would make the game wait for its writer, and some devices never end.
    const Descriptor file(path, O_RDONLY | O_NONBLOCK);
    struct stat state{};
    if (!file || ::fstat(file.number(), &state) != 0) return failed();
    if (!S_ISREG(state.st_mode)) return failed("no ordinary file");
    // One byte more than there are, to see the end without growing.
    Bytes bytes(std::min(static_cast<std::size_t>(state.st_size), largestFile) + 1);
    std::size_t filled = 0;
    for (;;) {
        // A file of 10 bytes gets 11: the first read fills 10, the next finds room for one and
        // returns 0. Only a file that has grown meanwhile, or that states too small a size, comes
        // here.
        if (filled == bytes.size()) bytes.resize(filled + 4096);
        const ssize_t count = ::read(file.number(), bytes.data() + filled, bytes.size() - filled);
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) return failed();
        if (count == 0) break;
        filled += static_cast<std::size_t>(count);
        if (filled > largestFile) {
            errno = EFBIG;
            return failed();
        }
    }
    bytes.resize(filled);
    return bytes;
}

// Writes to a neighbour and renames it over the file. The neighbour lies in the same folder
// because a rename cannot cross file systems.
bool Files::replace(const Path& path, ByteView bytes) {
    const Path beside = with(path, ".new");
    const auto failed = [&](const Path& part) {
        // The message comes before the unlink, which may change errno.
        Log::error("cannot write " + part.string() + ": " + std::strerror(errno));
        ::unlink(beside.c_str());
        return false;
    };
    std::error_code none;
    const Path folder = path.has_parent_path() ? path.parent_path() : Path(".");
    fs::create_directories(folder, none);

    {
        // The contents must be on the disk before the rename, or a power cut could leave the new
        // name with nothing behind it. The braces close the file first.
        const Descriptor file(beside, O_WRONLY | O_CREAT | O_TRUNC);
        if (!file || !file.write(bytes) || !file.sync()) return failed(beside);
    }
    if (::rename(beside.c_str(), path.c_str()) != 0) return failed(path);
    // Makes the rename itself last. Its result does not count, since the new contents are already
    // in place.
    if (const Descriptor entries(folder, O_RDONLY | O_DIRECTORY); entries) entries.sync();
    return true;
}

bool Files::remove(const Path& path) {
    std::error_code error;
    // A file that is not there is no error, so the answer is true.
    fs::remove(path, error);
    return !error;
}

Path SavedFile::previous() const { return with(path_, ".previous"); }

bool SavedFile::exists() const {
    std::error_code none;
    return fs::exists(path_, none) || fs::exists(previous(), none);
}

bool SavedFile::read(const std::function<bool(ByteView)>& accept) {
    for (const Path& version : {path_, previous()}) {
        std::error_code none;
        if (!fs::exists(version, none)) continue;
        // Stays so when the bytes could be read but were not accepted; otherwise Files::read puts
        // the system's reason here.
        std::string reason = "damaged";
        const std::optional<Bytes> bytes = Files::read(version, &reason);
        if (bytes && accept(*bytes)) return true;

        Path aside = with(version, ".unreadable");
        // Takes the first free name: ".unreadable", then ".unreadable2", ".unreadable3".
        for (int i = 2; fs::exists(aside, none); ++i)
            aside = with(version, (".unreadable" + std::to_string(i)).c_str());
        // With the bad file gone from its name, the next write finds nothing to link there and
        // leaves the good previous version alone.
        fs::rename(version, aside, none);
        Log::error("cannot read " + version.string() + " (" + reason + "): kept as " +
                   aside.filename().string());
    }
    return false;
}

bool SavedFile::write(ByteView bytes) {
    // The link is made beside and renamed, so that there is always a previous version once there was one.
    const Path link = with(path_, ".link");
    ::unlink(link.c_str());
    // Both names now lead to the same contents. The replacement below puts a new file under path_
    // and leaves those contents to the previous name.
    if (::link(path_.c_str(), link.c_str()) == 0) {
        ::rename(link.c_str(), previous().c_str());
        ::unlink(link.c_str());  // stays when both named the same version
    } else if (errno != ENOENT) {
        // Here the file exists but could not be linked, as on file systems without hard links, so
        // its contents are copied. ENOENT means there is no former version to keep.
        if (const auto former = Files::read(path_)) Files::replace(previous(), *former);
    }
    return Files::replace(path_, bytes);
}

void SavedFile::remove() {
    Files::remove(path_);
    Files::remove(previous());
}

}  // namespace platform
