#pragma once

#include <map>
#include <string>

#include "platform/core/callback.h"
#include "platform/core/value.h"

// An offer may describe a view of its own: texts, pictures and buttons by name. The windows of this game have
// their own layouts and ask for none.

namespace tarvex {
class ViewDefinition;
}

namespace game {

struct OfferData;
class OfferButtonData;

struct OfferTextData {
    std::string text;
    std::string text2;
};

struct OfferImageData {
    std::string url;
    /// "topLeft", "topRight", "bottomLeft", "bottomRight", "center" or "fill".
    std::string align;
};

class OfferViewData : public platform::Object {
public:
    explicit OfferViewData(platform::Weak<OfferData> offer) : offerData(std::move(offer)) {}
    ~OfferViewData() override;

    /// Takes every member that has a "type" of "text", "image" or "button"; one that is known is updated.
    void parseContent(const platform::Value& configuration);

    template <class Visitor>
    void forEachText(Visitor visit) const {
        for (const auto& [name, text] : texts_) visit(name, text);
    }
    template <class Visitor>
    void forEachImage(Visitor visit) const {
        for (const auto& [name, image] : images_) visit(name, image);
    }
    template <class Visitor>
    void forEachButton(Visitor visit) const {
        for (const auto& [name, button] : buttons_) visit(name, *button);
    }

    const platform::Weak<OfferData> offerData;

private:
    std::map<std::string, OfferTextData> texts_;
    std::map<std::string, OfferImageData> images_;
    std::map<std::string, platform::Ref<OfferButtonData>> buttons_;
};

class OfferButtonData final : public OfferViewData {
public:
    using OfferViewData::OfferViewData;

    /// Loads its graphics. The blueprint is null where they cannot be had.
    void useDefinition(const platform::Callback<tarvex::ViewDefinition*, OfferButtonData&>& use);

    double x = 0;
    double y = 0;
    std::string link;
    /// What a press does.
    std::string action;
};

}  // namespace game
