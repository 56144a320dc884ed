#pragma once

#include <string_view>

#include "game/httpProtocol/request.h"

namespace game {

/// Sends a request and hands its translated answer to the proxies: "DataTransfer", then "DataUpdated". Only
/// then does the sender hear of it. A refusal ("NoMoney", "NoLives") reaches him alone.
///
///     ask<RequestLifeRefill>({.progress = handle, .onAnswer = {this, &BuyLifeCommand::onBought}});
///
/// The transfer takes place even when the sender has gone meanwhile.
void ask(const platform::Class& request, std::string_view transferType, Question question);
template <class Request>
void ask(Question question = {}) {
    ask(platform::classOf<Request>(), Request::NAME, std::move(question));
}

}  // namespace game
