#pragma once

#include <string_view>

namespace tarvex {

/// What the parts of the picture pipeline tell one another through the facade.
struct RenderNotifications {
    static constexpr std::string_view REQUEST_RENDERER = "RequestRendererMediator";
    static constexpr std::string_view CREATE_RASTER = "CreateRaster";
    static constexpr std::string_view RASTER_TO_TEXTURE = "RasterToTexture";
    static constexpr std::string_view GET_COMPOSITION = "GetComposition";
    static constexpr std::string_view BUILD_COMPOSITION = "BuildComposition";
    static constexpr std::string_view CREATE_DEFINITION = "GetTextureGroup";
    static constexpr std::string_view ADD_DEFINITION_LISTENER = "AddDefinitionListener";
    static constexpr std::string_view ERASE_GROUP = "EraseGroup";
    static constexpr std::string_view CLEAN_GROUP = "ClearGroup";
    static constexpr std::string_view VIEW_PORT_RESIZED = "ViewPortResized";
    static constexpr std::string_view RENDERER_READY = "RendererReady";
    static constexpr std::string_view GROUP_UPDATED = "ContentGroupUpdated";
    static constexpr std::string_view GROUP_FILLED = "ContentGroupReadyForUploadToGPU";
    static constexpr std::string_view GROUP_READY = "ContentGroupReadyForUse";
    static constexpr std::string_view UNION_COMPLETE = "UnionComplete";
    static constexpr std::string_view PREPARE_IMAGE = "PrepareImage";
};

/// Events of the render root.
struct RenderEvents {
    /// Textures came or went: whoever keeps a drawn copy of some draws it again.
    static constexpr std::string_view REFRESH_TEXTURES = "RecomposeTextFields";
    /// A bitmap font is ready; its name is the event's data.
    static constexpr std::string_view FONT_COMPLETE = "FontComplete";
    /// Every picture is back after a lost GPU context: texts draw themselves again.
    static constexpr std::string_view UPDATE_TEXT = "Text2D_updateText";
};

}  // namespace tarvex
