#pragma once

#include "platform/core/value.h"
#include "tarvex/ecengine/process.h"

namespace game {

/// All that the game knows of a type or modifier of balls. The types themselves lie in balls/, and
/// processes.cpp lists them. There is one of each for the whole life of the game; it runs during a level.
class BallType : public tarvex::Process {
public:
    /// The whole settings of the mechanics, once.
    virtual void setConfigs(const platform::Value&) {}
    /// Whether the process takes the ball, which is then connected to it. One that does not take it lets go
    /// of whatever it had added to that ball before.
    virtual bool checkBubble(tarvex::Entity*) { return false; }
    /// Whether its balls still do something that may change the field: no level ends before.
    virtual bool atWork() { return false; }
    /// What makes this shot special to those who hear of its match, if it is one of its own.
    virtual platform::Object* specialBallOf(tarvex::Entity*) { return nullptr; }
};

}  // namespace game
