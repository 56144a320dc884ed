#pragma once

#include <vector>

#include "game/mechanics/balls/base_bubble_process.h"

namespace game {

/// A web around a ball.
class WebModifierComponent final : public platform::Object {
private:
    friend class WebModifierProcess;
    enum class Phase { enter, idle, out };
    tarvex::Ref<tarvex::Sequence> view_;
    Phase phase_ = Phase::enter;
    int time_ = 0;    // when the phase began, or when the next idle frame comes
    int frames_ = 0;  // shown in this burst of idling
};

/// A webbed ball matches nothing. A match beside it tears the web; after a shot that tears none, the web
/// spreads to one more ball.
class WebModifierProcess final : public BallProcess<WebModifierComponent> {
public:
    static constexpr std::string_view WEB_MATCH_BLOCKER = "WebMatchBlocker";

    bool checkBubble(tarvex::Entity* bubble) override;

protected:
    void start() override;
    WebModifierComponent* onEntityConnected(tarvex::Entity* bubble) override;
    void updateBefore() override;
    void updateComponent(tarvex::Entity* bubble, WebModifierComponent* web) override;
    void updateAfter() override;
    void onHandlingOver(tarvex::Entity* bubble, WebModifierComponent* web) override;

private:
    void onMatch(tarvex::Entity* match);
    void idle(WebModifierComponent* web) const;
    int pause() const;

    int joinTime_ = -1;
    bool spreading_ = false;
    std::vector<platform::Weak<tarvex::Entity>> candidates_;
};

}  // namespace game
