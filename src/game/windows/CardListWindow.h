#pragma once

#include "game/windows/CardRenderer.h"
#include "ui/windows/ResourcesWindow.h"

// A window that is all cards: two rows that go on to the right. A derived one has only to say what it is
// called.
template <class Card>
class CardListWindow : public FullScreenWithResourcesWindow {
public:
    using FullScreenWithResourcesWindow::FullScreenWithResourcesWindow;

    using Entries = std::vector<velum::ListCollection::Item>;

    MPList& list() const { return *list_; }
    void showCards(Entries entries) {
        showInList(*list_, std::move(entries));
        validateLayout();
    }
    // Cards that come one after the other are read line by line, three in each.
    void showCardsInLines(const Entries& entries) { showCards(inLines(entries)); }

protected:
    virtual std::string headerText() const = 0;

    void initLayout() override {
        FullScreenWithResourcesWindow::initLayout();
        setHeader(headerText());
        list_ = addChild(createCardList(windowWidthDp()));
        list_->template setRenderer<Card>();
        validateLayout();
    }
    void drawLayout() override {
        FullScreenWithResourcesWindow::drawLayout();
        list_->setPosition((windowWidthDp() - list_->width()) / 2,
                           (Layout::Window::fieldY + contentBottom() - list_->height()) / 2);
    }

private:
    std::shared_ptr<MPList> list_;
};
