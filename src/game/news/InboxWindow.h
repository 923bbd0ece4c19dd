#pragma once

#include "ui/windows/GenericWindow.h"

class InboxWindow;
struct InboxWindowParams : FullScreenWindowParamsOf<InboxWindow, InboxWindowParams> {};

// Reports of past battles, and the news of the game. What is looked at counts as read.
class InboxWindow : public ButtonTabbedWindow {
public:
    using ButtonTabbedWindow::ButtonTabbedWindow;
    static constexpr std::size_t battleReports = 0, announcements = 1;  // the tabs

protected:
    void initLayout() override;
};

class InboxWindowMediator : public GenericWindowMediator<InboxWindow> {
public:
    using GenericWindowMediator::GenericWindowMediator;
    void start() override;

private:
    void show(std::size_t tab);
    void markAsRead();

    Needs<class AnnouncementManager> news{this};
    Needs<class BattleReportManager> reports{this};
    Needs<class MarkerManager> markers{this};
};
