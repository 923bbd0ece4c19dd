#pragma once

#include "game/windows/CardRenderer.h"
#include "ui/windows/GenericWindow.h"

// A window that is all cards: two rows that go on to the right. A derived one has only to say what it is called.
template <class Card>
class CardListWindow : public GenericWindow {
public:
    using GenericWindow::GenericWindow;

    MPList& list() const { return *list_; }
    void showCards(std::vector<velum::ListCollection::Item> entries) {
        list_->setDataProvider(std::make_shared<velum::ListCollection>(std::move(entries)));
        list_->validate();
    }

protected:
    virtual std::string headerText() const = 0;

    void initLayout() override {
        GenericWindow::initLayout();
        setHeader(headerText());
        list_ = addChild(createCardList(windowWidthDp()));
        list_->template setRenderer<Card>();
        validateLayout();
    }
    void drawLayout() override {
        GenericWindow::drawLayout();
        list_->setPosition(20, 60 + (windowHeightDp() - 78 - list_->height()) / 2);
    }

private:
    std::shared_ptr<MPList> list_;
};
