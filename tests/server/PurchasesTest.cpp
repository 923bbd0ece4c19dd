/*
 * Buys gems the way a client and its store do: open gives a request id, a signed receipt with that
 * id is paid, and close ends the purchase. The fixture offers short forms of these steps for Anna,
 * who begins without gems, so that her balance counts the packs that were granted.
 */
#include "server/Purchases.h"

#include <gtest/gtest.h>

#include "server/TestSignature.h"
#include "server/Visit.h"
#include "wire/BuildingMessages.h"

using namespace wire;

namespace {

class PurchasesTest : public testing::Test {
protected:
    static constexpr char key[] = "a key", bag[] = "keldrawyn_tiny_pack";

    // Gives the id of the request, which a receipt carries as its developerPayload. That is how a
    // payment finds the player and the product.
    std::string open(const std::string& product = bag) {
        InitPaymentResponseMessage answer;
        EXPECT_EQ(purchases.open(anna.id, product, answer), ResultCodes::RESULT_SUCCESS);
        return *answer.varnRequestId;
    }
    static std::string receipt(const std::string& request, const std::string& order,
                               const std::string& product = bag) {
        return Json{{"developerPayload", request}, {"orderId", order}, {"productId", product}}.dump();
    }
    ResultCodes pay(const std::string& record) { return purchases.pay(record, testSignature(key, record)); }

    // The order of these members matters: Anna and the purchases refer to the world, so it has to
    // be made before them and go after them.
    World world;
    Visitor anna{world, [](PlayerState& my) { my.gems = 0; }};
    Purchases purchases{content(), world.accounts, *world.game, key};
    const std::int64_t gems = content().gemPacks().at(bag);
};

}  // namespace

TEST_F(PurchasesTest, giveGemsOnceToWhoeverHasPaid) {
    const std::string request = open();
    // The second time is the same receipt again. It succeeds and she is told her gems once more,
    // but they stay at one pack.
    for (int times = 0; times < 2; ++times) {
        EXPECT_EQ(pay(receipt(request, "order 1")), ResultCodes::RESULT_SUCCESS);
        EXPECT_EQ(anna.state().gems, gems) << "on the disk before the answer";
        EXPECT_EQ(*anna.hear<HardCurrencyAmountChangedEventNotification>().amountOfHardCurrency, gems);
    }
    ASSERT_EQ(purchases.unconsumed(anna.id).size(), 1u);
    // Closing twice is no error either, and neither is the receipt that comes again after that.
    for (int times = 0; times < 2; ++times) EXPECT_EQ(purchases.close(request), ResultCodes::RESULT_SUCCESS);
    EXPECT_TRUE(purchases.unconsumed(anna.id).empty());
    EXPECT_EQ(pay(receipt(request, "order 1")), ResultCodes::RESULT_SUCCESS) << "a late store";

    anna.leave();
    EXPECT_EQ(pay(receipt(open(), "order 2")), ResultCodes::RESULT_SUCCESS);
    EXPECT_EQ(anna.state().gems, 2 * gems) << "she was not there";
}

TEST_F(PurchasesTest, believeNoReceiptThatIsNotRight) {
    const std::string paid = open(), unpaid = open();
    ASSERT_EQ(pay(receipt(paid, "order 1")), ResultCodes::RESULT_SUCCESS);
    const std::string good = receipt(unpaid, "order 2");
    const struct {
        const char* what;
        std::string record;
        // Made from the record above it, which is why it has to stand second. A case that names no
        // signature is thus signed correctly, and must fail for what the record says.
        std::string signature = testSignature(key, record);
    } cases[] = {
        {"signed by somebody else", good, testSignature("another key", good)},
        {"not signed", good, ""},
        {"changed after the signature", receipt(unpaid, "order 3"), testSignature(key, good)},
        {"an order that has counted already", receipt(unpaid, "order 1")},
        {"another order for the same purchase", receipt(paid, "order 2")},
        {"another product", receipt(unpaid, "order 2", "keldrawyn_small_pack")},
        {"a purchase that nobody opened", receipt("nobody", "order 2")},
        {"no receipt", "[1]"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(purchases.pay(c.record, c.signature), ResultCodes::INVALID_PAYMENT) << c.what;
    // None of the refused receipts has paid for this request, so it cannot be closed. Her gems are
    // still those of the first order.
    EXPECT_EQ(purchases.close(unpaid), ResultCodes::INVALID_PAYMENT);
    EXPECT_EQ(anna.state().gems, gems);

    Purchases ordinary(content(), world.accounts, *world.game, "");
    InitPaymentResponseMessage answer;
    EXPECT_EQ(ordinary.open(anna.id, bag, answer), ResultCodes::RESULT_FAIL_GENERIC);
    EXPECT_EQ(ordinary.pay(good, testSignature("", good)), ResultCodes::RESULT_FAIL_GENERIC);
}
