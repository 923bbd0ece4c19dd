#pragma once

#include "ui/windows/GenericWindow.h"
#include "wire/Messages.h"

class InboxWindow;
struct InboxWindowParams : FullScreenWindowParamsOf<InboxWindow, InboxWindowParams> {};

// One piece of news: a picture, a coloured title and a few lines.
class AnnouncementView : public MPSprite {
public:
    AnnouncementView(const wire::Announcement& announcement, double width);
};

// What the makers of the game have to tell, the newest on top.
class InboxWindow : public GenericWindow {
public:
    using GenericWindow::GenericWindow;
    void update(const std::vector<wire::Announcement>& announcements);

protected:
    void initLayout() override;
    void drawLayout() override;

private:
    std::shared_ptr<MPScrollPane> pane_;
};

class InboxWindowMediator : public GenericWindowMediator<InboxWindow> {
public:
    using GenericWindowMediator::GenericWindowMediator;
    void start() override;

private:
    void show();
};
