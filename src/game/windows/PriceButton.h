#pragma once

#include <string>

#include "ui/MPButton.h"

struct UserInfo;

enum class Currency { gold, gems };

// A large green button that says what it costs. The price is red while the player cannot pay it; a tap then
// leads to the question how to get the rest.
class PriceButton : public MPSprite {
public:
    PriceButton(Currency currency, double width);

    void setPrice(int price);
    void setTextKey(const std::string& key);  // of a text with a place for the price
    void setBalance(int amount);              // what the player has of the currency
    Currency currency() const { return currency_; }
    LargeButton& button() const { return *button_; }

private:
    void show();

    Currency currency_;
    std::string textKey_;
    int price_ = 0, balance_ = 0;
    std::shared_ptr<LargeButton> button_;
};

class PriceButtonMediator : public Mediator<PriceButton> {
public:
    using Mediator::Mediator;
    void start() override;

private:
    Needs<UserInfo> user{this};
};
