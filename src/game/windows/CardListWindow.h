#pragma once

#include "game/windows/CardRenderer.h"
#include "ui/windows/ResourcesWindow.h"

// A window that is all cards: two rows that go on to the right. A derived one has only to say what it is
// called.
template <class Card>
class CardListWindow : public FullScreenWithResourcesWindow {
public:
    using FullScreenWithResourcesWindow::FullScreenWithResourcesWindow;

    MPList& list() const { return *list_; }
    void showCards(std::vector<velum::ListCollection::Item> entries) {
        list_->setDataProvider(std::make_shared<velum::ListCollection>(std::move(entries)));
        list_->validate();
    }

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
        list_->setPosition(20, (Layout::Window::fieldY + contentBottom() - list_->height()) / 2);
    }

private:
    std::shared_ptr<MPList> list_;
};
