#include "game/phone/PaymentsManager.h"

#include <algorithm>
#include <limits>

#include "game/session/UserIdentificationManager.h"
#include "net/WebApi.h"
#include "services/Constants.h"

using platform::device::services;
using StoreProducts = std::vector<platform::device::Product>;

namespace {

constexpr const char* fixedProducts[] = {"keldrawyn_tiny_pack", "keldrawyn_small_pack"};

// Half a second counts as a whole one, and what is later than the field can say as the latest that it can.
std::int32_t inSeconds(std::int64_t milliseconds) {
    constexpr std::int64_t latest = std::numeric_limits<std::int32_t>::max();
    return static_cast<std::int32_t>(std::min((milliseconds + 500) / 1000, latest));
}

// The server can tell a text that is missing from an empty one.
void fill(wire::Optional<std::string>& field, const std::string& text) {
    if (!text.empty()) field = text;
}

}  // namespace

// Answers of an earlier run of the game are not heard.
template <class T, class Then>
platform::device::Answer<T> PaymentsManager::answer(Then then) {
    return {answers_, then};
}

// A refusal ends the purchase, and the player hears why.
template <class Answer, class Request, class Then>
void PaymentsManager::post(Request& request, Then then) {
    if (!account->sign(request)) return end();
    request.platform = wire::PaymentPlatform::ANDROID;
    web->post<Answer>(request, [this, then](const Answer* reply) {
        if (web->isRefused(reply)) return end();
        then(*reply);
    });
}

// --- What is for sale

void PaymentsManager::start() {
    services().setUpStore(theConstants().IN_APP_BILLING_KEY_ANDROID, answer<bool>([this](bool isReady) {
                              if (isReady) loadProducts();
                          }));
}

void PaymentsManager::takeUp(const std::vector<wire::AndroidPayment>& nonConsumed) {
    nonConsumed_ = nonConsumed;
    isLoggedIn_ = true;
    loadProducts();
}

void PaymentsManager::loadProducts() {
    if (!isLoggedIn_ || !services().isSupported(platform::device::Service::storeBilling)) return;
    std::vector<std::string> ids(std::begin(fixedProducts), std::end(fixedProducts));
    for (const wire::AndroidPayment& payment : nonConsumed_)
        if (!payment.productId->empty() && std::ranges::find(ids, *payment.productId) == ids.end())
            ids.push_back(*payment.productId);
    products_.clear();
    for (const std::string& id : ids) products_.push_back({id, {}});

    services().loadProducts(ids, answer<StoreProducts>([this](const auto& found) { price(found); }));
    services().findUnconsumed(answer<std::vector<Purchase>>([this](const auto& paid) {
        paid_ = paid;
        takeUpNext();
    }));
    takeUpNext();  // what the server knows can be consumed without that list
}

void PaymentsManager::price(const std::vector<platform::device::Product>& found) {
    for (MPProduct& pack : products_)
        for (const platform::device::Product& product : found)
            if (product.id == pack.id) pack.product = product;
}

// --- A purchase

void PaymentsManager::purchase(const std::string& productId) {
    const auto pack = std::ranges::find(products_, productId, &MPProduct::id);
    if (purchase_ || pack == products_.end() || !pack->product) return;
    purchase_ = Purchase{.productId = productId, .developerPayload = {}};
    openAtServer();
}

void PaymentsManager::openAtServer() {
    wire::InitPaymentMessage request;
    request.androidPayment.edit().productId = purchase_->productId;
    post<wire::InitPaymentResponseMessage>(request, [this](const auto& opened) {
        purchase_->developerPayload = *opened.varnRequestId;
        payInStore();
    });
}

void PaymentsManager::payInStore() {
    services().buy(*purchase_, answer<std::optional<Purchase>>([this](const std::optional<Purchase>& paid) {
        if (!paid) return end();
        const std::string payload = purchase_->developerPayload;
        purchase_ = paid;
        purchase_->developerPayload = payload;
        showToServer();
    }));
}

void PaymentsManager::showToServer() {
    wire::PurchasePaymentMessage request;
    wire::AndroidPayment& payment = request.androidPayment.edit();
    fill(payment.orderId, purchase_->receipt);
    fill(payment.productId, purchase_->productId);
    if (purchase_->date != 0) payment.purchaseTime = inSeconds(purchase_->date);
    fill(payment.purchaseToken, purchase_->transactionId);
    fill(payment.varnRequestId, purchase_->developerPayload);
    fill(request.androidRawPayment, purchase_->message);
    fill(request.androidSignature, purchase_->signature);
    post<wire::PurchasePaymentResponseMessage>(request, [this](const auto&) { consumeInStore(); });
}

void PaymentsManager::consumeInStore() {
    services().consume(*purchase_, answer<bool>([this](bool isConsumed) {
        if (isConsumed)
            closeAtServer();
        else
            end();
    }));
}

void PaymentsManager::closeAtServer() {
    wire::ConsumePaymentMessage request;
    fill(request.varnRequestId, purchase_->developerPayload);
    post<wire::ConsumePaymentResponseMessage>(request, [this](const auto&) { end(); });
}

void PaymentsManager::end() {
    std::erase_if(paid_,
                  [&](const Purchase& one) { return one.developerPayload == purchase_->developerPayload; });
    purchase_.reset();
    takeUpNext();
}

// First what the server has seen, the last of it first: it only has to be consumed. Then what it has never
// heard of, because the game ended in the moment after the payment.
void PaymentsManager::takeUpNext() {
    if (purchase_) return;
    if (!nonConsumed_.empty()) {
        const wire::AndroidPayment next = nonConsumed_.back();
        nonConsumed_.pop_back();
        if (next.productId->empty()) return takeUpNext();
        purchase_ = Purchase{.productId = *next.productId, .developerPayload = *next.varnRequestId};
        return consumeInStore();
    }
    if (paid_.empty()) return;
    purchase_ = paid_.back();
    showToServer();
}
