/*
 * Builds one message from the part's name, with a localized introduction and a blank line in front
 * when the texts are registered.
 */
#include "tarvex/framework/common/missing_part.h"

#include "platform/app/device.h"
#include "platform/facade/facade.h"
#include "tarvex/framework/data/texts/localization_proxy.h"

namespace tarvex {

void tellOfMissingPart(const std::string& part) {
    const auto* texts = platform::Facade::instance().model.get<LocalizationProxy>();
    platform::Device::tell((texts ? texts->getText("missing_part") + "\n\n" : "") + part);
}

}  // namespace tarvex
