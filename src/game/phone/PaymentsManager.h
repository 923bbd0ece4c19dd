#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "context/Context.h"
#include "platform/Device.h"
#include "wire/PaymentMessages.h"

class UserIdentificationManager;
class WebApi;

// A gem pack of the store.
struct MPProduct {
    std::string id;
    std::optional<platform::device::Product> product;  // title and price, once the store has told them
};

// Gems for money. A purchase has five steps, at the game's server and in the device's store by turns, and may
// be cut off after any of them: the next start takes it up where it was. There is one at a time.
//
// The gems themselves come as news of the game server, like all others.
class PaymentsManager : public Service {
public:
    using Service::Service;
    void start() override;

    const std::vector<MPProduct>& products() const { return products_; }
    // Ignored while another purchase is under way, and for a pack without a price.
    void purchase(const std::string& productId);

    // After each login: what the account has paid for, but not consumed.
    void takeUp(const std::vector<wire::AndroidPayment>& nonConsumed);

private:
    using Purchase = platform::device::Purchase;

    void loadProducts();
    void price(const std::vector<platform::device::Product>& found);
    void takeUpNext();

    // The steps.
    void openAtServer();
    void payInStore();
    void showToServer();
    void consumeInStore();
    void closeAtServer();
    void end();

    template <class Answer, class Request, class Then>
    void post(Request& request, Then then);
    template <class T, class Then>
    platform::device::Answer<T> answer(Then then);

    std::vector<MPProduct> products_;
    std::optional<Purchase> purchase_;  // the one under way; its payload is the server's number for it
    bool isLoggedIn_ = false;
    std::vector<wire::AndroidPayment> nonConsumed_;  // as the server knows them
    std::vector<Purchase> paid_;                     // as the store does
    Connections answers_;
    Needs<UserIdentificationManager> account{this};
    Needs<WebApi> web{this};
};
