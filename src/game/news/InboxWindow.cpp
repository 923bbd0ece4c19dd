#include "game/news/InboxWindow.h"

#include <algorithm>

#include "base/JsonRead.h"
#include "base/i18n.h"
#include "game/news/AnnouncementManager.h"
#include "services/AssetRepository.h"
#include "state/StateEvents.h"

using namespace UIComponentFactory;

AnnouncementView::AnnouncementView(const wire::Announcement& announcement, double width) {
    constexpr double pictureColumn = 200, margin = 16;
    auto background = addChild(getScale9DisplayObject("VerticalListItemBg"));
    auto picture = addChild(getDisplayObject(*announcement.assetId));
    picture->setScale(std::min<double>(*announcement.scale, pictureColumn / picture->width()));

    const std::string key = "announcements." + std::to_string(*announcement.id);
    const double textLeft = pictureColumn + 2 * margin, textWidth = width - textLeft - margin;
    const auto color = static_cast<std::uint32_t>(jsonInt64(Json(*announcement.color)));
    auto title = createAndAddTextField(
        *this, textWidth, getTextFormat(24, velum::TextAlign::left, color, TextFormats::CAPTION_FILTERS),
        i18n(key + ".title"));
    auto description = createAndAddTextField(
        *this, textWidth, getTextFormat(19, velum::TextAlign::left, 0x404040, TextFormats::NO_FILTER),
        i18n(key + ".description"));
    for (const auto& text : {title, description}) text->setWordWrap(true);

    const double height =
        std::max(picture->height(), title->height() + description->height() + 10) + 2 * margin;
    background->setWidth(width);
    background->setHeight(height);
    picture->setPosition(margin + (pictureColumn - picture->width()) / 2, (height - picture->height()) / 2);
    title->setPosition(textLeft, margin);
    description->setPosition(textLeft, margin + title->height() + 10);
}

void InboxWindow::initLayout() {
    GenericWindow::initLayout();
    setHeader(i18n("ui.window.inbox.tab.announcements.title"));
    pane_ =
        addChild(createScrollPane(Direction::vertical, windowWidthDp() - 48, windowHeightDp() - 104, 10, 0));
    validateLayout();
}
void InboxWindow::drawLayout() {
    GenericWindow::drawLayout();
    pane_->setPosition(24, 72);
}
void InboxWindow::update(const std::vector<wire::Announcement>& announcements) {
    pane_->removeItems(true);
    for (const wire::Announcement& one : announcements)
        pane_->addItem(std::make_shared<AnnouncementView>(one, windowWidthDp() - 48));
}

void InboxWindowMediator::start() {
    GenericWindowMediator::start();
    listen(ModelUpdateEvent::ANNOUNCEMENTS_UPDATED, [this] { show(); });
    AnnouncementManager& news = context().get<AnnouncementManager>();
    if (news.announcements().empty()) return news.getAnnouncements();
    show();
}

// What is shown counts as read.
void InboxWindowMediator::show() {
    AnnouncementManager& news = context().get<AnnouncementManager>();
    view.update(news.announcements());
    news.updateReadAnnouncementId();
    dispatch(NotificationSeenEvent::ANNOUNCEMENTS_SEEN);
}
