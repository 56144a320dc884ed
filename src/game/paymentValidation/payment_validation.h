#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "game/dataBase/data_proxy.h"
#include "platform/app/files.h"
#include "platform/core/guard.h"
#include "platform/services/store.h"

// Whatever a player pays for he gets exactly once, wherever the game is stopped. Somebody always holds the
// purchase, and lets go only when the next one has it:
//
//   the store      until its file is written;
//   its file       until the game server has agreed, and the goods are in the saved state;
//   the state      remembers the order, so that it counts once however often it comes again.
//
// A hosting page tells of a payment once, so its file is written at once, and the server is asked until it
// answers.

namespace game {

/// The body of "SavePaymentInfoInLog". What was paid for on a hosting page has the alias of its bank item.
struct PaymentVO final : platform::Object {
    PaymentVO(platform::PurchaseRecord record, double price, std::optional<double> when = {},
              std::string pageItem = {})
        : purchaseRespond(std::move(record)),
          paymentPrice(price),
          time(when),
          paymentId(std::move(pageItem)) {}

    const platform::PurchaseRecord purchaseRespond;
    const double paymentPrice;
    const std::optional<double> time;
    const std::string paymentId;
};

struct PendingPurchase {
    platform::Path file;
    platform::PurchaseRecord record;
    double price = 0;
    std::string paymentId{};

    /// Paid for on a hosting page, not in the device's store.
    bool isFromPage() const { return !paymentId.empty(); }
};

/// The purchases that wait for the game server. "ValidationPaymentInfo" puts them all before it; of the type
/// `JUST_PAID` it also tells the player when the goods take longer.
class PaymentValidationProxy final : public DataProxy {
public:
    static constexpr std::string_view LOG_DIR_PAY = "validation";
    static constexpr std::string_view JUST_PAID = "justPaid";

    void onRegister() override;

    /// False when the disk has refused.
    bool writePaymentDataInLog(const platform::PurchaseRecord& data, double price,
                               std::optional<double> time = {}, std::string_view paymentId = {});
    /// The oldest first. A file that does not read stays where it is, and is left out.
    std::vector<PendingPurchase> directoryContent() const;
    bool isPending(const platform::PurchaseRecord& record) const;
    /// It waits here or has been credited: the store may forget it.
    bool knows(const platform::PurchaseRecord& record) const;

private:
    friend class ValidationPaymentCommand;
    void askAgain();

    platform::Switch validating_;
    bool validateAgain_ = false;
    bool isAwaited_ = false;  // the player has just paid, and has heard nothing since
    bool asksAgain_ = false;  // in some seconds, for a hosting page's payment
};

}  // namespace game
