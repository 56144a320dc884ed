#pragma once

#include <map>
#include <string>
#include <vector>

#include "tarvex/framework/common/raster/rasters.h"

namespace tarvex {

/// The rasters of one content group.
class BitmapsGroup final : public platform::Object {
public:
    explicit BitmapsGroup(std::string name) : name_(std::move(name)) {}

    const std::string& name() const { return name_; }
    /// Replaces an earlier one of the key.
    void putRaster(const std::string& key, platform::Ref<IRaster> raster);
    /// Null when there is none.
    platform::Ref<IRaster> getRaster(const std::string& key) const;
    std::vector<std::string> getBitmapsKeysList() const;

private:
    const std::string name_;
    std::map<std::string, platform::Ref<IRaster>> rasters_;
};

/// Keeps what was drawn, so that a group that left the GPU comes back without being drawn again.
class BitmapsProxy final : public platform::Proxy {
public:
    /// The group of that name, a new one when there is none.
    BitmapsGroup& registerGroup(const std::string& groupName);
    BitmapsGroup* getGroup(const std::string& groupName) const;
    platform::Ref<IRaster> getBitmap(const std::string& bitmapName, const std::string& groupName) const;
    void clearGroup(const std::string& groupName) { groups_.erase(groupName); }
    void clearAllGroups() { groups_.clear(); }

private:
    std::map<std::string, platform::Ref<BitmapsGroup>> groups_;
};

}  // namespace tarvex
