#pragma once

#include <string_view>

namespace tarvex {

/// The events of the engine's bus. An event carries at most one entity; the comment names it.
struct EngineEvents {
    static constexpr std::string_view BUBBLES_OVER = "bubblesOver";  // nobody here sends it
    static constexpr std::string_view FALLING_BALLS_OVER = "fallingBallsOver";
    static constexpr std::string_view BULLETS_OVER = "bulletsOver";
    static constexpr std::string_view GRID_COLLIDE_END = "collideEnd";      // the collision
    static constexpr std::string_view GRID_COLLIDE_START = "collideStart";  // the collision
    static constexpr std::string_view FIRE = "fire";                        // the bubble
    static constexpr std::string_view MISSED = "missed";
    static constexpr std::string_view REVOKE_MISS = "revokeMiss";  // the grid
    static constexpr std::string_view SCORE_CHANGED = "scoreChanged";
    static constexpr std::string_view GOAL_CHANGED = "goalChanged";            // nobody here sends it
    static constexpr std::string_view BUILDING_COMPLETE = "buildingComplete";  // the grid
    static constexpr std::string_view START_WIN = "StartWin";
    static constexpr std::string_view GRID_ITEM_DISCONNECTED = "gridItemDisconnected";    // the bubble
    static constexpr std::string_view GRID_ITEM_CONNECTED = "gridItemConnected";          // the bubble
    static constexpr std::string_view GRID_MODIFIED = "gridModified";                     // the grid
    static constexpr std::string_view NOTHING_TO_DROP = "nothingToDrop";                  // the grid
    static constexpr std::string_view BULLET_COLLISION = "bulletCollision";               // the bullet
    static constexpr std::string_view GROUP_WAS_CREATED = "groupWasCreated";              // the group
    static constexpr std::string_view ON_BUBBLE_GENERATION = "onBubbleGeneration";        // the bubble
    static constexpr std::string_view FIND_SIMILAR_COLORS = "findSimilarColors";          // the bubble
    static constexpr std::string_view HIT_TARGET = "hitTarget";                           // the match
    static constexpr std::string_view CHECK_ANCHOR_CONNECTION = "checkAnchorConnection";  // the grid
    static constexpr std::string_view UNCONNECTED_GROUP = "unconnectedGroup";             // the loose bubbles
    static constexpr std::string_view GRID_UPDATED = "gridUpdated";  // nobody here sends it
    static constexpr std::string_view COLORS_MIXED = "ColorsMixed";
    static constexpr std::string_view BUBBLE_JUMP = "BubbleJump";                               // the bubble
    static constexpr std::string_view BUBBLE_JOIN_TO_GRID = "BubbleJoinToGrid";                 // the bubble
    static constexpr std::string_view GRID_COMBINED_BUBBLE = "GridCombinedBubble";              // the grid
    static constexpr std::string_view COLORS_COLLECTION_COMPLETE = "ColorsCollectionComplete";  // the grid
    static constexpr std::string_view AMMO = "ChangesInAmmo";                                   // the cannon
};

/// The groups of an event's listeners, in the order in which they are called.
struct ListenerPriority {
    static constexpr std::string_view FIRST = "first";
    static constexpr std::string_view ONE_OF_THE_FIRST = "oneOfTheFirst";
    static constexpr std::string_view NORMAL = "normal";
    static constexpr std::string_view ONE_OF_THE_LAST = "oneOfTheLast";
    static constexpr std::string_view LAST = "last";
};

}  // namespace tarvex
