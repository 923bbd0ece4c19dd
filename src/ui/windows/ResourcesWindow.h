#pragma once

#include "ui/windows/GenericWindow.h"

struct UserInfo;

// The player's gold and gems in one row, for windows that cover the HUD.
class ResourcesPanel : public MPSprite {
public:
    ResourcesPanel();
    void updateWithResourceInfo(int gemAmount, int goldAmount);
    double width() const override;  // of the row, whatever its letters need

protected:
    void drawLayout() override;

private:
    std::shared_ptr<MPTextField> gold_, gems_;
    std::shared_ptr<velum::DisplayObject> goldIcon_, gemIcon_;
};
class ResourcesPanelMediator : public Mediator<ResourcesPanel> {
public:
    using Mediator::Mediator;
    void start() override;

private:
    Needs<UserInfo> user{this};
};

// A full-screen window about things that cost something. Its content ends at contentBottom().
class FullScreenWithResourcesWindow : public GenericWindow {
public:
    using GenericWindow::GenericWindow;

protected:
    void initLayout() override;
    std::shared_ptr<velum::DisplayObject> createBackground() override;
    void drawLayout() override;
    double contentBottom() const { return windowHeightDp() - Layout::Window::resourcesFooter; }

private:
    std::shared_ptr<ResourcesPanel> resources_;
};
