#pragma once

#include <array>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "tarvex/framework/common/raster/rasters.h"
#include "tarvex/framework/data/loading/types/base_data.h"
#include "tarvex/framework/render/datas/hbr_content.h"

namespace tarvex {

/// A graphics library whose items are drawn already. Its rasters carry the places of their pictures in the
/// file; the pictures themselves are decoded when their places on a sheet are known.
class DataHBR final : public BaseData {
public:
    static constexpr std::array<std::string_view, 1> EXTENSIONS{".hbr"};
    static constexpr std::string_view PRODUCTIVE_LOADING_MODE = "productiveLoadingMode";
    /// As addition to the request: fetches the file ahead of its use, and reads nothing of it.
    static constexpr std::string_view BACKGROUND_LOADING_MODE = "backgroundLoadingMode";

    bool cacheIt() const override { return false; }

    /// In reverse order of the file.
    std::vector<std::string> fillNames() const;
    /// Null when there is no item of that name.
    platform::Ref<IRaster> getRaster(const std::string& name) const;
    /// How many pictures there are; an item may have several.
    std::size_t itemsCount() const { return content_ ? content_->images.size() : 0; }
    const std::shared_ptr<const HbrContent>& content() const { return content_; }

    void dispose() override;

protected:
    void onRead(platform::Bytes& bytes) override;

private:
    void onInflated(std::shared_ptr<const HbrContent>& content);

    std::shared_ptr<const HbrContent> content_;
    std::map<std::string, platform::Ref<IRaster>> items_;
};

}  // namespace tarvex
