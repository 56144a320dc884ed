#pragma once

#include <deque>
#include <map>
#include <string>
#include <vector>

#include "tarvex/framework/render/atlas/rectangle_packer.h"
#include "tarvex/framework/render/controller/definition_requests.h"
#include "tarvex/framework/render/datas/data_hbr.h"
#include "tarvex/framework/render/datas/sheet_loader.h"

namespace tarvex {

class ContentUnion;

/// Brings a pre-rasterised file to the GPU: its group gets one sheet, and the groups of a union share one.
/// Files are read together, and worked on one after the other. Where a file or its sheet cannot be had,
/// everybody who waits for the group is answered all the same, and its views stay empty.
class HybridContentFactory final : public BaseFactory {
public:
    void build(const FactoryVO& request) override;
    void longTimeReason() const override;

private:
    friend class HybridTurns;

    void takeTurn();
    void onFile(const Result& result);
    void fill();
    void onFilled(bool missing);
    void loadSheet();
    void onSheet(platform::Ref<platform::Texture>& sheet);
    void finish(const platform::Body& data);
    void giveUp(const std::string& message);
    void abandon();

    std::string groupName_;
    std::string fileLink_;
    platform::Body read_;  // until its turn comes: the file, or why there is none
    bool hasTurn_ = false;
    platform::Ref<DataHBR> file_;

    // While it makes a sheet, for itself or for all members of its union.
    std::vector<platform::Ref<HybridContentFactory>> members_;
    platform::Weak<ContentUnion> union_;
    Places places_;
    platform::Ref<SheetLoader> loader_;
};

/// Whose turn it is, and who waits for the rest of a union.
class HybridTurns final : public platform::Proxy {
public:
    void ask(const platform::Ref<HybridContentFactory>& factory);
    void pass(const HybridContentFactory& factory);
    void park(const platform::Ref<HybridContentFactory>& factory, const ContentUnion& contentUnion);
    std::vector<platform::Ref<HybridContentFactory>> takeParked(const ContentUnion& contentUnion);
    /// Nobody wants these pictures any more.
    void unionCleared(const ContentUnion& contentUnion);
    void dispose() override;

private:
    platform::Ref<HybridContentFactory> current_;
    std::deque<platform::Ref<HybridContentFactory>> waiting_;
    std::map<std::string, std::vector<platform::Ref<HybridContentFactory>>> parked_;  // by the union's name
};

}  // namespace tarvex
