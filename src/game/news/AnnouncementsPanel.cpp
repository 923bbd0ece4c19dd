#include "game/news/AnnouncementsPanel.h"

#include <algorithm>

#include "base/JsonRead.h"
#include "base/i18n.h"
#include "game/news/AnnouncementManager.h"
#include "services/AssetRepository.h"
#include "state/StateEvents.h"
#include "ui/UIComponentFactory.h"

using namespace UIComponentFactory;

AnnouncementView::AnnouncementView(const wire::Announcement& announcement, double width) {
    constexpr double pictureColumn = 200, descriptionWidth = 600;
    auto background = addChild(getScale9DisplayObject("VerticalListItemBg"));
    auto picture = addChild(getDisplayObject(*announcement.assetId));
    picture->setScale(std::min<double>(*announcement.scale, pictureColumn / picture->width()));

    const std::string key = "announcements." + std::to_string(*announcement.id);
    const double titleWidth = width - pictureColumn;
    const auto color = static_cast<std::uint32_t>(jsonInt64(Json(*announcement.color)));
    auto title = createAndAddTextField(
        *this, titleWidth, getTextFormat(28, velum::TextAlign::left, color, TextFormats::CAPTION_FILTERS),
        i18n(key + ".title"));
    auto description =
        createAndAddTextField(*this, std::min(descriptionWidth, titleWidth),
                              getPaperTextFormat(19, velum::TextAlign::left, TextFormats::COLOR_DARK_GREY),
                              i18n(key + ".description"));
    for (const auto& text : {title, description}) text->setWordWrap(true);

    constexpr double room = 100;  // above and below, together
    const double texts = title->height() + description->height();
    const double height = std::max(picture->height(), texts) + room;
    background->setWidth(width);
    background->setHeight(height);
    picture->setPosition((pictureColumn - picture->width()) / 2, (height - picture->height()) / 2);
    title->setPosition(pictureColumn, (height - texts) / 2);
    description->setPosition(pictureColumn, title->y() + title->height());
}

AnnouncementsPanel::AnnouncementsPanel(double panelWidth, double panelHeight)
    : width_(panelWidth),
      pane_(addChild(createScrollPane(Direction::vertical, panelWidth, panelHeight, 10, 0))) {}

void AnnouncementsPanel::update(const std::vector<wire::Announcement>& announcements) {
    pane_->removeItems(true);
    for (const wire::Announcement& one : announcements)
        pane_->addItem(std::make_shared<AnnouncementView>(one, width_));
}

void AnnouncementsPanelMediator::start() {
    listen(ModelUpdateEvent::ANNOUNCEMENTS_UPDATED, [this] { view.update(news->announcements()); });
    // Nothing disturbs the window while it slides in.
    connections_ += bus->listenOnce(ModelUpdateEvent::SHOW_WINDOW_TWEEN_COMPLETED, [this] {
        if (news->announcements().empty())
            news->getAnnouncements();
        else
            view.update(news->announcements());
    });
}
