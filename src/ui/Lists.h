#pragma once

#include <cstdint>

#include "ui/MPSprite.h"
#include "velum/controls/List.h"
#include "velum/controls/ScrollContainer.h"
#include "velum/controls/ToggleSwitch.h"

// On a dark ground, unless its owner brings one.
class MPList : public velum::List, public View {
public:
    explicit MPList(bool useBackground = true);

protected:
    Size layOut() override;

private:
    std::shared_ptr<velum::DisplayObject> ground_;
};

class MPScrollPane : public velum::ScrollContainer {};

// Draws itself, or lies on a plain dark strip that shows whether it is chosen.
class MPItemRenderer : public velum::ItemRenderer, public View, public TwoPassLayout {
public:
    explicit MPItemRenderer(bool useBackground = false);

protected:
    Size layOut() override;

private:
    std::shared_ptr<velum::DisplayObject> strip_, chosenStrip_;
};

// A row on a strip that turns grey when the row is not to be had.
class BaseItemRenderer : public MPItemRenderer {
public:
    using MPItemRenderer::MPItemRenderer;
    void toggleBackground(bool isEnabled);

protected:
    void initBackground();  // after the size is set, before other children

private:
    std::shared_ptr<velum::DisplayObject> background_, disabledBackground_;
};

// A row in a frame with a coloured inside.
class BaseFrameRenderer : public MPItemRenderer {
public:
    using MPItemRenderer::MPItemRenderer;
    void toggleBackground(bool isEnabled);

protected:
    void initBackground(std::uint32_t color = 0xFFF6CB);

private:
    std::shared_ptr<velum::DisplayObject> inside_, frame_;
};

class MPToggleSwitch : public velum::ToggleSwitch {
public:
    MPToggleSwitch();
    Signal<> changed;  // after its sound
};
