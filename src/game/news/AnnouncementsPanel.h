#pragma once

#include "ui/Lists.h"
#include "ui/MPSprite.h"
#include "wire/SupportMessages.h"

// One piece of news: a picture, a coloured title and a few lines.
class AnnouncementView : public MPSprite {
public:
    AnnouncementView(const wire::Announcement& announcement, double width);
};

// What the makers of the game have to tell, the newest on top.
class AnnouncementsPanel : public MPSprite {
public:
    AnnouncementsPanel(double panelWidth, double panelHeight);
    void update(const std::vector<wire::Announcement>& announcements);

private:
    double width_;
    std::shared_ptr<MPScrollPane> pane_;
};

class AnnouncementsPanelMediator : public Mediator<AnnouncementsPanel> {
public:
    using Mediator::Mediator;
    void start() override;

private:
    Needs<class AnnouncementManager> news{this};
};
