#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "platform/app/files.h"

struct z_stream_s;

namespace platform {

/// A file of text that grows, kept as one DEFLATE stream without a header. The stream is complete after each
/// `append`, which costs what the new text costs. Nothing here logs or throws: the log itself is kept so.
class PackedTextFile {
public:
    explicit PackedTextFile(Path path);
    ~PackedTextFile();

    const Path& path() const { return path_; }
    /// False when the disk has refused; the file then holds what it held.
    bool append(std::string_view text);
    /// Takes the place of a file that is there. The text goes on in the new place, moved or not.
    void moveTo(Path path);

    /// As much of such a file as can be read.
    static std::string read(const Path& path);

private:
    Bytes pack(std::string_view text);

    Path path_;
    std::unique_ptr<z_stream_s> stream_;
    std::int64_t end_ = 0;  // where the closing block begins
};

/// One gzip member without a name, packed quickly.
Bytes gzip(std::string_view text, std::int64_t epochSeconds);
/// As much of one as can be read.
std::string gunzip(ByteView member);

}  // namespace platform
