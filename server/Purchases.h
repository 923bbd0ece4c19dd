#pragma once

#include <string>
#include <vector>

#include "server/Accounts.h"
#include "server/Content.h"
#include "server/GameService.h"
#include "wire/PaymentMessages.h"
#include "wire/ResultCodes.h"

// Gem packs on their way from a store to the player: opened here, paid there, shown here, consumed there,
// closed here. The gems come when the payment is shown, and once, however often it is.
class Purchases {
public:
    // Nothing can be bought without a key.
    Purchases(const Content& content, Accounts& accounts, GameService& game, std::string testKey)
        : content_(content), accounts_(accounts), game_(game), testKey_(std::move(testKey)) {}

    wire::ResultCodes open(std::int64_t account, const std::string& product,
                           wire::InitPaymentResponseMessage& answer);
    // The record that the store has signed says all that counts. Whoever brings it, the gems go to the
    // account that opened the purchase: another one may play on the device by now.
    wire::ResultCodes pay(const std::string& record, const std::string& signature);
    wire::ResultCodes close(const std::string& request);

    // Paid, but not closed.
    std::vector<wire::AndroidPayment> unconsumed(std::int64_t account);

private:
    struct Purchase {
        std::int64_t account;
        std::string product, order;
        wire::PaymentStatus status;
    };
    std::optional<Purchase> find(const std::string& request);
    bool isUsed(const std::string& order);

    const Content& content_;
    Accounts& accounts_;
    GameService& game_;
    std::string testKey_;
};
