#include "game/dataBase/balloons/balloons.h"

namespace game {

using platform::Value;

struct BalloonsParser {
    static void parse(BalloonsProxy& balloons, const Value& data) {
        const Value& block = data["balloons"];
        balloons.read(block, {"BalloonParser", "balloons_count", "balloons_time", "balloons_unlimit_time"});
        if (block.integer("balloons_count") >= LivesProxy::FULL_SET) balloons.stopRestoring();
    }
};

namespace {

struct BalloonsUpdateDataCommand final : UpdateCommand<BalloonsProxy> {
    std::string wrongBodyMessage() const override {
        return "Ожидается объект UpdateDataVO в качестве body оповещения.";
    }
};

}  // namespace

void BalloonsProxy::onRegister() { onTransfer<BalloonsUpdateDataCommand>(); }

void BalloonsProxy::updateData(const Value& data) { BalloonsParser::parse(*this, data); }

}  // namespace game
