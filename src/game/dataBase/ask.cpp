/*
 * Runs each request as a command of its own, started by `ask` with a body that holds the request,
 * the transfer type and the question. An object answer is transferred first, then DATA_UPDATED
 * goes out, then the sender is told. Any other answer skips the transfer and goes straight to the
 * sender. A failure reaches onFailure alone, and both ways end in complete().
 */
#include "game/dataBase/ask.h"

#include "game/callers.h"
#include "game/dataBase/update_data_vo.h"
#include "game/game_notifications.h"
#include "platform/facade/facade.h"

namespace game {

using platform::Value;

namespace {

/// A command, so that it lives until the transfer is over, whatever becomes of the sender.
class AskCommand final : public platform::Command {
public:
    struct Body final : platform::Object {
        Body(const platform::Class& its, std::string_view type, Question asked)
            : request(its), transferType(type), question(std::move(asked)) {}
        // Only a reference is kept, so the Class object must outlive the request.
        const platform::Class& request;
        const std::string transferType;
        const Question question;
    };

    void execute(const platform::Notification& notification) override {
        asked_ = notification.body<Body>();
        sendRequest(asked_->request, {.data = asked_->question.data,
                                      .server = asked_->question.server,
                                      .onAnswer = {this, &AskCommand::onAnswer},
                                      .onFailure = {this, &AskCommand::onFailure}});
    }

    // onFailure leaves the progress handle alone, so it is failed here. asked_ is still empty if
    // execute never ran.
    void dispose() override {
        if (asked_ && asked_->question.progress)
            asked_->question.progress->fail("Its request got no answer.");
        Command::dispose();
    }

private:
    void onAnswer(const Value& answer) {
        // Kept in a field because onTransferred gets no argument and tellSender still needs the
        // answer.
        answer_ = answer;
        if (answer.isObject()) {
            transferData(answer, asked_->transferType, {this, &AskCommand::onTransferred});
        } else {
            tellSender();
        }
    }

    void onTransferred() {
        send(GameNotifications::DATA_UPDATED);
        tellSender();
    }

    void tellSender() {
        const Question& question = asked_->question;
        // The sender's callback comes before the handle ends, so the sender knows the answer by
        // then.
        platform::guarded("answer", [&] { question.onAnswer(answer_); });
        endHandle(question.progress, answer_);
        complete();
    }

    void onFailure() {
        platform::guarded("failure", asked_->question.onFailure);
        complete();
    }

    platform::Ref<Body> asked_;
    Value answer_;
};

}  // namespace

void ask(const platform::Class& request, std::string_view transferType, Question question) {
    const auto body = platform::make<AskCommand::Body>(request, transferType, std::move(question));
    platform::Facade::instance().control.run(platform::classOf<AskCommand>(), {"ask", body, {}});
}

}  // namespace game
