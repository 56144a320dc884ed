/*
 * Stores finished rasters in named groups, each a map from key to raster, and finds them again by
 * group and key. Lookups create nothing and give null for an unknown group or key; only
 * `registerGroup` makes a group. Rasters are handed out as counted references, so clearing a group
 * does not take one from a holder.
 */
#include "tarvex/framework/common/raster/bitmaps_proxy.h"

#include "tarvex/framework/common/debug.h"
#include "tarvex/utils/log.h"

namespace tarvex {

using platform::Ref;

void BitmapsGroup::putRaster(const std::string& key, Ref<IRaster> raster) {
    Ref<IRaster>& place = rasters_[key];
    // A new key has just got a null entry from the line above, so only a real replacement is
    // reported.
    if (place && Debug::ENABLE)
        log::warning("Замена растрового контента \"", key, "\" в группе \"", name_, "\"");
    place = std::move(raster);
}

Ref<IRaster> BitmapsGroup::getRaster(const std::string& key) const {
    const auto found = rasters_.find(key);
    return found == rasters_.end() ? Ref<IRaster>() : found->second;
}

std::vector<std::string> BitmapsGroup::getBitmapsKeysList() const {
    std::vector<std::string> keys;
    for (const auto& [key, raster] : rasters_) keys.push_back(key);
    return keys;
}

BitmapsGroup& BitmapsProxy::registerGroup(const std::string& groupName) {
    Ref<BitmapsGroup>& group = groups_[groupName];
    if (!group) group = platform::make<BitmapsGroup>(groupName);
    return *group;
}

// The plain pointer does not keep the group alive past `clearGroup`.
BitmapsGroup* BitmapsProxy::getGroup(const std::string& groupName) const {
    const auto found = groups_.find(groupName);
    return found == groups_.end() ? nullptr : found->second.get();
}

Ref<IRaster> BitmapsProxy::getBitmap(const std::string& bitmapName, const std::string& groupName) const {
    const BitmapsGroup* group = getGroup(groupName);
    return group ? group->getRaster(bitmapName) : Ref<IRaster>();
}

}  // namespace tarvex
