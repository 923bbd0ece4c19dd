#pragma once

#include <memory>
#include <string>

#include "context/Mediator.h"
#include "ui/MPSprite.h"
#include "ui/TextFields.h"
#include "velum/Juggler.h"

// Notices in large letters across the screen: red warnings near the top, white ones near the bottom, and
// standing ones in the middle, which stay until they are taken away. A new text of a kind replaces the old
// one at once.
class FloatingTextLayer : public MPSprite {
public:
    FloatingTextLayer();

    void showWarningNotification(const std::string& text, double delay = 0);
    void showInfoNotification(const std::string& text, double delay = 0);
    void showStaticInfoNotification(const std::string& text, double delay = 0);
    void hideStaticInfoNotification();

protected:
    void drawLayout() override;

private:
    void comeAndGo(MPTextField& label, const std::string& text, double delay);

    std::shared_ptr<MPTextField> warning_, info_;
    bool isInfoStatic_ = false;
    std::shared_ptr<velum::DelayedCall> waiting_;  // a standing notice before its time
};

class FloatingTextLayerMediator : public Mediator<FloatingTextLayer> {
public:
    using Mediator::Mediator;
    void start() override;
};
