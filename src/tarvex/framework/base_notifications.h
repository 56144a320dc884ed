/*
 * Gathers the texts by which notifications are told apart, and the two outcomes of a connection
 * check, so that sender and receiver share one constant and a misspelt name does not compile.
 */
#pragma once

#include <string_view>

namespace tarvex {

/// The framework's notification names. Bodies stand beside the names that carry one.
struct BaseNotifications {
    static constexpr std::string_view STARTUP = "Startup";  // the stage holder
    static constexpr std::string_view STARTUP_COMPLETE = "StartupComplete";
    // The answer comes through the Progress inside the body, not as another notification; AppProxy
    // sends one of these for each settings file.
    static constexpr std::string_view CONTENT_REQUEST = "ContentRequest";  // ContentRequestVO
    static constexpr std::string_view LOADING_STACK_COMPLETED = "LoadingStackCompleted";
    static constexpr std::string_view FLUSH_LOCAL_DATA = "FlushLocalData";      // optional object
    // The text lacks the "Local" of the constant, so a search for one does not find the other.
    static constexpr std::string_view WRITE_LOCAL_FILE_DATA = "WriteFileData";  // optional object
    static constexpr std::string_view CLEAR_LOCAL_DATA = "ClearLocalData";
    static constexpr std::string_view LOAD_LOCAL_DATA = "LoadLocalData";
    static constexpr std::string_view APP_DEACTIVATED = "appDeactivated";
    static constexpr std::string_view APP_ACTIVATED = "appActivated";
    static constexpr std::string_view LOCAL_DATA_MODIFIED = "LocalDataModified";
    static constexpr std::string_view TICKER_STEP_FRAME = "TickerStepFrame";
    static constexpr std::string_view TICKER_STEP_SECOND = "TickerStepSecond";
    static constexpr std::string_view CHECK_CONNECTION = "CheckInternetConnection";  // Progress
    // Read the body before acting: the text speaks of a loss, but the body is a ConnectionResult,
    // which can also say that the connection exists.
    static constexpr std::string_view CHECK_CONNECTION_RESULT = "ConnectionLost";    // ConnectionResult text
    static constexpr std::string_view EDIT_LOADED_CONTENT = "EditLoadedContent";     // the loaded BaseData
    // Differs from the next text only in its ending; the two are separate notifications.
    static constexpr std::string_view ORIENTATION_CHANGE = "orientationChange";
    static constexpr std::string_view ORIENTATION_CHANGING = "orientationChanging";
    static constexpr std::string_view CONTEXT3D_CREATE = "contextCreate";
    static constexpr std::string_view BIND_FB_ID = "BindNewFbId";            // social user id
    static constexpr std::string_view SAVE_ERROR_IN_LOG = "SaveErrorInLog";  // the error text
};

struct ConnectionResult {
    static constexpr std::string_view LOST = "Connection lost";
    static constexpr std::string_view EXISTS = "Connection exists";
};

}  // namespace tarvex
