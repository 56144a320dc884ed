#pragma once

#include <string>

#include "platform/app/timers.h"
#include "tarvex/framework/render/compositions/composition.h"

namespace game {

struct ChestData;

/// An episode's chest on the map or the moon. Shut, it tells how many stars it wants; open, a tap brings the
/// window with its rewards; taken, it is gone.
class ChestController final : public platform::Object {
public:
    ChestController(tarvex::Composition2D& chest, std::string episodeAlias, int countStars);

    /// After every change of the data.
    void refresh();
    /// After a change of the language.
    void dataText();

private:
    const ChestData* data() const;
    void showClosed();
    void showOpen();
    void rattle();

    platform::Ref<tarvex::Composition2D> chest_;
    std::string episodeAlias_;
    int countStars_;
    bool dressed_ = false;
};

}  // namespace game
