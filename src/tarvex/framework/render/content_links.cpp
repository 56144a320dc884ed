/*
 * Recognises library links by plain text search, without asking whether the library exists, and
 * translates between the two spellings. Both spellings yield the same library name, so their
 * content belongs to one group.
 */
#include "tarvex/framework/render/content_links.h"

namespace tarvex {
namespace {

// The last path piece behind the file name, unless it looks like another file.
std::string itemBehind(std::string_view rest, std::string_view extension) {
    // Behind "kits/inGame.kit", the rest "/icons/gun" gives "gun", while "/gun.png" gives an empty
    // string because of its dot. Without a second extension the rest stays whole, as find() then
    // returns npos.
    rest = rest.substr(0, rest.find(extension));
    const std::size_t slash = rest.rfind(LinksObject::FOLDER_SEPARATOR);
    if (slash != rest.npos) rest = rest.substr(slash + 1);
    return rest.find(LinksObject::DOT) == rest.npos ? std::string(rest) : std::string();
}

}  // namespace

std::optional<LinksObject> LinkageFormat::format(std::string_view link) {
    LinksObject parsed;
    if (const std::size_t at = link.find(LinksObject::LIBRARY_SEPARATOR); at != link.npos) {
        const std::size_t end = at + LinksObject::LIBRARY_SEPARATOR.size();
        parsed.libraryLink = link.substr(0, end);
        parsed.itemLink = itemBehind(link.substr(end), LinksObject::LIBRARY_SEPARATOR);
        return parsed;
    }
    if (const std::size_t at = link.find(LinksObject::HYBRID_SEPARATOR); at != link.npos) {
        // "hbr/kits/inGame.hbr/gun" is split into HBRLink "hbr/kits/inGame.hbr", library
        // "kits/inGame.kit" and item "gun".
        const std::size_t end = at + LinksObject::HYBRID_SEPARATOR.size();
        parsed.HBRLink = link.substr(0, end);
        parsed.libraryLink = link.substr(0, at);
        if (const std::size_t folder = parsed.libraryLink.find(LinksObject::HYBRID_FOLDER);
            folder != std::string::npos) {
            parsed.libraryLink.erase(folder, LinksObject::HYBRID_FOLDER.size());
        }
        parsed.libraryLink += LinksObject::LIBRARY_SEPARATOR;
        parsed.itemLink = itemBehind(link.substr(end), LinksObject::HYBRID_SEPARATOR);
        return parsed;
    }
    return std::nullopt;
}

// "kits/inGame.kit/gun" becomes "hbr/kits/inGame.hbr/gun"; a link without ".kit" in it just gains
// the folder.
std::string LinkageFormat::toHybrid(std::string_view libraryLink) {
    std::string link(LinksObject::HYBRID_FOLDER);
    link += libraryLink;
    if (const std::size_t at = link.find(LinksObject::LIBRARY_SEPARATOR); at != std::string::npos) {
        link.replace(at, LinksObject::LIBRARY_SEPARATOR.size(), LinksObject::HYBRID_SEPARATOR);
    }
    return link;
}

}  // namespace tarvex
