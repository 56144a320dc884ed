#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/app/bytes.h"

namespace platform {

/// One item of a library (".kit"), which is a zip of its items.
struct ZipItem {
    std::string name;
    Bytes bytes;
};

/// The items in the order of the file; nothing when it is damaged, or larger than `limit` when unpacked.
std::optional<std::vector<ZipItem>> readZip(ByteView file, std::size_t limit = std::size_t{256} << 20);

/// Items are packed where that makes them smaller.
Bytes writeZip(const std::vector<ZipItem>& items);

}  // namespace platform
