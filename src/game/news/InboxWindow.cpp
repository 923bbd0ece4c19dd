#include "game/news/InboxWindow.h"

#include "base/i18n.h"
#include "game/news/AnnouncementManager.h"
#include "game/news/AnnouncementsPanel.h"
#include "game/news/BattleReportManager.h"
#include "game/news/BattleReportsPanel.h"
#include "game/news/MarkerManager.h"
#include "state/StateEvents.h"

void InboxWindow::initLayout() {
    ButtonTabbedWindow::initLayout();
    constexpr double margin = 20, top = 72, tabsY = 10, gap = 6, reportsWidth = 220;
    const double width = windowWidthDp() - 2 * margin, height = windowHeightDp() - 100;
    const auto letters = [](std::uint32_t color, const FilterDefinitions& filters) {
        return &getTextFormat(22, velum::TextAlign::left, color, filters);
    };
    const MPTextFormat* onDark = letters(0xFFFFFF, TextFormats::TAB_FILTERS_DARK);
    const MPTextFormat* onLight = letters(TextFormats::COLOR_DARK_BROWN, TextFormats::TAB_FILTERS_LIGHT);
    const auto add = [&](const char* title, std::shared_ptr<MPSprite> panel, double x, double tabWidth) {
        const std::size_t tab =
            addTab(*this, i18n(title), std::move(panel), {margin, top}, tabWidth, onDark, onLight);
        tabButton(tab).setPosition(x, tabsY);
    };
    add("ui.window.inbox.tab.battlereports.title", std::make_shared<BattleReportsPanel>(width, height),
        margin, reportsWidth);
    add("ui.window.inbox.tab.announcements.title", std::make_shared<AnnouncementsPanel>(width, height),
        margin + reportsWidth + gap, Layout::Window::tabWidth);
    validateLayout();
}

void InboxWindowMediator::start() {
    GenericWindowMediator::start();
    listen(view.tabChosen, [this](std::size_t tab) { show(tab); });
    for (const auto& type :
         {ModelUpdateEvent::ANNOUNCEMENTS_UPDATED, ModelUpdateEvent::BATTLE_REPORTS_UPDATED})
        listen(type, [this] { markAsRead(); });
    show(markers->getUnreadAnnouncementsCount() > 0 ? InboxWindow::announcements
                                                    : InboxWindow::battleReports);
}

void InboxWindowMediator::show(std::size_t tab) {
    view.activateTab(tab);
    markAsRead();
}

// Reports count as read whichever tab is open: their number in the city says no more than that there are new
// ones.
void InboxWindowMediator::markAsRead() {
    reports->updateReadBattleReportId();
    dispatch(NotificationSeenEvent::BATTLE_REPORTS_SEEN);
    if (view.activeTab() != InboxWindow::announcements) return;
    news->updateReadAnnouncementId();
    dispatch(NotificationSeenEvent::ANNOUNCEMENTS_SEEN);
}
