#include "server/Purchases.h"

#include <openssl/crypto.h>

#include "base/Json.h"
#include "server/TestSignature.h"

using wire::PaymentStatus;
using wire::ResultCodes;
using Query = Database::Query;

ResultCodes Purchases::open(std::int64_t account, const std::string& product,
                            wire::InitPaymentResponseMessage& answer) {
    if (testKey_.empty() || !content_.gemPacks().contains(product)) return ResultCodes::RESULT_FAIL_GENERIC;
    const std::string request = randomName();
    Query(accounts_.database(),
          "INSERT INTO purchases (request, account, product, status) VALUES (?, ?, ?, ?)")
        .with(request)
        .with(account)
        .with(product)
        .with(static_cast<std::int64_t>(PaymentStatus::INIT))
        .next();
    answer.varnRequestId = request;
    return ResultCodes::RESULT_SUCCESS;
}

ResultCodes Purchases::pay(const std::string& record, const std::string& signature) {
    if (testKey_.empty()) return ResultCodes::RESULT_FAIL_GENERIC;
    const std::string right = testSignature(testKey_, record);
    if (signature.size() != right.size() || CRYPTO_memcmp(signature.data(), right.data(), right.size()) != 0)
        return ResultCodes::INVALID_PAYMENT;

    const Json paid = Json::parse(record, nullptr, false);
    const auto text = [&](const char* name) {
        const bool isText = paid.is_object() && paid.contains(name) && paid[name].is_string();
        return isText ? paid[name].get<std::string>() : "";
    };
    const std::string request = text("developerPayload"), order = text("orderId");
    const auto purchase = find(request);
    if (!purchase || order.empty() || purchase->product != text("productId"))
        return ResultCodes::INVALID_PAYMENT;
    if (purchase->status != PaymentStatus::INIT)  // told again
        return purchase->order == order ? ResultCodes::RESULT_SUCCESS : ResultCodes::INVALID_PAYMENT;
    if (isUsed(order)) return ResultCodes::INVALID_PAYMENT;

    const bool isKept = game_.giveGems(purchase->account, content_.gemPacks().at(purchase->product), [&] {
        Query(accounts_.database(), "UPDATE purchases SET status = ?, store_order = ? WHERE request = ?")
            .with(static_cast<std::int64_t>(PaymentStatus::PURCHASED))
            .with(order)
            .with(request)
            .next();
    });
    return isKept ? ResultCodes::RESULT_SUCCESS : ResultCodes::RESULT_FAIL_GENERIC;
}

ResultCodes Purchases::close(const std::string& request) {
    const auto purchase = find(request);
    if (!purchase) return ResultCodes::RESULT_FAIL_GENERIC;
    if (purchase->status == PaymentStatus::INIT) return ResultCodes::INVALID_PAYMENT;
    Query(accounts_.database(), "UPDATE purchases SET status = ? WHERE request = ?")
        .with(static_cast<std::int64_t>(PaymentStatus::CONSUMED))
        .with(request)
        .next();
    return ResultCodes::RESULT_SUCCESS;
}

std::vector<wire::AndroidPayment> Purchases::unconsumed(std::int64_t account) {
    std::vector<wire::AndroidPayment> all;
    Query query(accounts_.database(),
                "SELECT request, product FROM purchases WHERE account = ? AND status = ? ORDER BY id");
    query.with(account).with(static_cast<std::int64_t>(PaymentStatus::PURCHASED));
    while (query.next()) {
        wire::AndroidPayment& payment = all.emplace_back();
        payment.varnRequestId = query.text(0);
        payment.productId = query.text(1);
        payment.status = PaymentStatus::PURCHASED;
    }
    return all;
}

std::optional<Purchases::Purchase> Purchases::find(const std::string& request) {
    Query query(accounts_.database(),
                "SELECT account, product, store_order, status FROM purchases WHERE request = ?");
    if (!query.with(request).next()) return {};
    return Purchase{query.number(0), query.text(1), query.text(2),
                    static_cast<PaymentStatus>(query.number(3))};
}

bool Purchases::isUsed(const std::string& order) {
    return Query(accounts_.database(), "SELECT 1 FROM purchases WHERE store_order = ?").with(order).next();
}
