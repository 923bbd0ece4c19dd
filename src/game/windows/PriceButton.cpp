#include "game/windows/PriceButton.h"

#include "base/NumberUtil.h"
#include "base/i18n.h"
#include "state/StateEvents.h"
#include "state/UserInfo.h"
#include "ui/UIComponentFactory.h"

using namespace UIComponentFactory;

PriceButton::PriceButton(Currency currency, double width)
    : currency_(currency),
      button_(createAndAddButton<LargeButton>(
          *this, {.width = width,
                  .color = Colors::green,
                  .iconAssetId = currency == Currency::gold ? "Ore" : "MFDiamond"})) {}

void PriceButton::setPrice(int price) {
    price_ = price;
    show();
}
void PriceButton::setTextKey(const std::string& key) {
    textKey_ = key;
    show();
}
void PriceButton::setBalance(int amount) {
    balance_ = amount;
    show();
}

void PriceButton::show() {
    showAffordable(*button_, price_ <= balance_);
    const std::string price = NumberUtil::format(price_);
    button_->setLabel(textKey_.empty() ? price : i18n1(textKey_, price));
}

void PriceButtonMediator::start() {
    const auto refresh = [this] {
        view.setBalance(view.currency() == Currency::gold ? user->getPrimaryResourceAmount()
                                                          : user->gemAmount);
    };
    for (const auto& news :
         {ModelUpdateEvent::RESOURCES_UPDATED, ModelUpdateEvent::HARD_CURRENCY_AMOUNT_UPDATED})
        listen(news, refresh);
    refresh();
}
