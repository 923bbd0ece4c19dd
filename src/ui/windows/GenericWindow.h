#pragma once

#include <memory>
#include <string>
#include <vector>

#include "context/Mediator.h"
#include "ui/Layout.h"
#include "ui/MPSprite.h"
#include "ui/UIComponentFactory.h"
#include "ui/windows/WindowParams.h"

// Two pictures: the window's body and a lighter field on it for the content.
class WindowBackground : public MPSprite {
public:
    WindowBackground(double width, double height, double fieldHeight, double fieldY);
    void updateBg(double width, double height, double fieldHeight, double fieldY);

private:
    std::shared_ptr<velum::DisplayObject> body_, field_;
};

// A titled frame that groups the rows of a window.
class FrameView : public MPSprite {
public:
    FrameView(double width, double height, const std::string& title);
    void updateLabel(const std::string& title);

protected:
    void drawLayout() override;

private:
    std::shared_ptr<velum::DisplayObject> frame_;
    std::shared_ptr<AutoSizingTextField> label_;
};

// The base of every window: background, header, close button. A derived window adds its content in
// initLayout(), after the base's, ends it with validateLayout(), and places the content in drawLayout(),
// after the base's.
//
// It is built when its mediator calls init(), once it stands on the stage.
class GenericWindow : public MPSprite {
public:
    explicit GenericWindow(std::shared_ptr<const WindowParams> params) : params_(std::move(params)) {}

    void init();
    void setHeader(const std::string& text);
    void setHeaderSize(double size);  // of its letters, where it is not the usual one

    const WindowParams* windowParams() const { return params_.get(); }
    double windowWidthDp() const { return params_->windowWidth; }
    double windowHeightDp() const { return params_->windowHeight; }
    MPRigidButton* closeButton() const { return closeButton_.get(); }
    // What Return presses. None where several answers lead on, and never one that spends gems.
    virtual MPButton* agreeingButton() const { return nullptr; }

    // It is on its way out, and what is tapped now was meant for what comes after it.
    bool isClosing() const { return closing_; }
    virtual void beginToClose() {
        closing_ = true;
        setTouchable(false);
    }

protected:
    virtual void initLayout();
    virtual std::shared_ptr<velum::DisplayObject> createBackground();  // none: a window without
    void drawLayout() override;

    velum::DisplayObject* background() const { return background_.get(); }
    velum::DisplayObject& header() const { return *header_; }

private:
    std::shared_ptr<const WindowParams> params_;
    std::shared_ptr<velum::DisplayObject> background_;
    std::shared_ptr<AutoSizingTextField> header_;
    std::shared_ptr<MPRigidButton> closeButton_;
    bool closing_ = false;
};

// As large as the stage allows, in the shape of 4 to 3.
struct FullScreenSize {
    double width, height;
    static FullScreenSize ofStage();
};
template <class Window, class Params>
struct FullScreenWindowParamsOf : WindowParamsOf<Window, Params> {
    FullScreenWindowParamsOf()
        : WindowParamsOf<Window, Params>(FullScreenSize::ofStage().width, FullScreenSize::ofStage().height) {}
};

// A window whose tab buttons each show a panel.
class ButtonTabbedWindow : public GenericWindow {
public:
    using GenericWindow::GenericWindow;

    void activateTab(std::size_t index);
    static constexpr std::size_t none = static_cast<std::size_t>(-1);
    std::size_t activeTab() const { return active_; }
    MPButton& tabButton(std::size_t index) const { return *tabs_[index].button; }
    Signal<std::size_t> tabChosen;

protected:
    // Both are children of the container that is given; the panel is hidden until its tab is activated.
    std::size_t addTab(velum::Container& parent, const std::string& label, std::shared_ptr<MPSprite> panel,
                       Point panelPosition = {}, double buttonWidth = Layout::Window::tabWidth,
                       const MPTextFormat* format = nullptr, const MPTextFormat* selectedFormat = nullptr);

private:
    struct Tab {
        std::shared_ptr<MPButton> button;
        std::shared_ptr<MPSprite> panel;
    };
    std::vector<Tab> tabs_;
    std::size_t active_ = none;
};

// The base of every window's mediator. start() builds the window and lets it be closed; a derived one calls
// it first.
template <class Window>
class GenericWindowMediator : public Mediator<Window> {
public:
    using Mediator<Window>::Mediator;

    void start() override {
        this->view.init();
        this->listen(WindowCloseEvent::NOTIFY_CLOSING, [this](const WindowCloseEvent& event) {
            if (event.window.lock().get() == &this->view) closeWindow();
        });
        if (this->view.closeButton())
            this->listen(this->view.closeButton()->triggered, [this] { closeWindow(); });
    }

protected:
    void closeWindow() {
        this->dispatch(WindowCloseEvent::CLOSE,
                       {std::static_pointer_cast<GenericWindow>(this->view.shared_from_this())});
    }
};

// The same for a window with tabs. It begins without a panel: a derived one activates the first tab.
template <class Window>
class ButtonTabbedWindowMediator : public GenericWindowMediator<Window> {
public:
    using GenericWindowMediator<Window>::GenericWindowMediator;

    void start() override {
        GenericWindowMediator<Window>::start();
        this->listen(this->view.tabChosen, [this](std::size_t index) { onTabButtonChanged(index); });
    }

protected:
    virtual void onTabButtonChanged(std::size_t index) { this->view.activateTab(index); }
};
