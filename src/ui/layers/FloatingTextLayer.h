#pragma once

#include <functional>
#include <memory>
#include <string>

#include "context/Mediator.h"
#include "ui/MPSprite.h"
#include "ui/TextFields.h"

// Says what the player should hear, in large glowing letters over everything else: warnings red, in the upper
// part of the screen and with a sound, help white and near its foot, or in its middle if it has to stay. A
// new text of a kind replaces the old one at once.
class FloatingTextLayer : public MPSprite {
public:
    FloatingTextLayer();

    void showWarningNotification(const std::string& text, double delay = 0);
    void showInfoNotification(const std::string& text, double delay = 0);
    // Stays until it is taken away; meanwhile no other help is shown.
    void showStaticInfoNotification(const std::string& text, double delay = 0);
    void hideStaticInfoNotification();
    // What stays would lie across them.
    void makeRoomForWindows(bool areOpen);

    // How much of the screen's foot the HUD needs now. Help stands above that.
    std::function<double()> takenBelow = [] { return 0.0; };

protected:
    void drawLayout() override;

private:
    std::shared_ptr<MPTextField> addLabel(std::uint32_t color, const FilterDefinitions& filters);
    void say(MPTextField& label, const std::string& text);
    void comeAndGo(MPTextField& label, double delay);

    std::shared_ptr<MPTextField> warning_, info_;
    bool isInfoStatic_ = false, areWindowsOpen_ = false;
};

class FloatingTextLayerMediator : public Mediator<FloatingTextLayer> {
public:
    using Mediator::Mediator;
    void start() override;
};
