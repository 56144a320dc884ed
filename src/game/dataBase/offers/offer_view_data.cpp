/*
 * Fills an offer's own view description from configuration data and fetches the graphics of its
 * buttons. parseContent sorts members by their "type" into three maps keyed by name. A button is
 * itself such a view, so the same method parses its content one level down.
 */
#include "game/dataBase/offers/offer_view_data.h"

#include "game/dataBase/data_proxy.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/render/views/definitions.h"

namespace game {

OfferViewData::~OfferViewData() = default;

void OfferViewData::parseContent(const platform::Value& configuration) {
    for (const auto& [name, member] : configuration.fields()) {
        const std::string type = member.text("type");
        if (type == "text") {
            texts_[name] = {member.text("text"), member.text("text")};
        } else if (type == "image") {
            readKey(member, "url", images_[name].url);
            readKey(member, "align", images_[name].align);
        } else if (type == "button") {
            auto& button = buttons_[name];
            // Made only once for each name, so a second parse updates the same object. The button
            // gets the same weak reference to the offer.
            if (!button) button = platform::make<OfferButtonData>(offerData);
            readKey(member, "x", button->x);
            readKey(member, "y", button->y);
            readKey(member, "link", button->link);
            readKey(member, "press", button->action);
            button->parseContent(member);
        }
    }
}

void OfferButtonData::useDefinition(
    const platform::Callback<tarvex::ViewDefinition*, OfferButtonData&>& use) {
    tarvex::Render::getView(link, {this, [this, use](const tarvex::Result& result) {
                                       use(result.data().object<tarvex::ViewDefinition>(), *this);
                                   }});
}

}  // namespace game
