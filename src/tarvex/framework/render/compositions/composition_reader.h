#pragma once

#include <functional>

#include "platform/core/value.h"
#include "tarvex/framework/render/compositions/composition_definition.h"

namespace tarvex {

/// The short keys of a composition file.
struct CompositionFieldKeys {
    static constexpr std::string_view STR_CHILDREN = "c";
    static constexpr std::string_view STR_ALPHA = "a";
    static constexpr std::string_view STR_TINT_RED = "r";
    static constexpr std::string_view STR_TINT_GREEN = "g";
    static constexpr std::string_view STR_TINT_BLUE = "b";
    static constexpr std::string_view STR_TINT_AMOUNT = "ta";
    /// Six numbers; anything else repeats the child's latest six.
    static constexpr std::string_view STR_MATRIX = "m";
    static constexpr std::string_view STR_EXEMPLAR = "e";
    static constexpr std::string_view STR_ITEM_NAME = "n";
    static constexpr std::string_view STR_LAYER_INDEX = "i";
    static constexpr std::string_view STR_TYPE = "t";
    static constexpr std::string_view STR_JSON_PATH = "p";
    static constexpr std::string_view STR_KIT = "k";
};

constexpr std::string_view compositionVersion = "1.1.2";
constexpr std::string_view kitElementType = "kit element";
constexpr std::string_view compositionType = "composition";
constexpr std::string_view textType = "text";

/// Where the reader finds the blueprints of the children. An answer may be null: the composition is then
/// built without that child.
struct CompositionParts {
    std::function<platform::Ref<ViewDefinition>(const std::string& kit, const std::string& item)> kitElement;
    std::function<platform::Ref<ViewDefinition>(const std::string& link)> composition;
};

/// Reads a composition file. Throws when it is none, or of another version; forgives all that can be
/// forgiven.
platform::Ref<CompositionDefinition> readComposition(const platform::Value& json,
                                                     const CompositionParts& parts);

}  // namespace tarvex
