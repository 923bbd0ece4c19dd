/*
 * Registers the mediators of windows, prompts, the resources panel, tooltips and floating text in
 * the caller's map, with one map() call for each; the map is changed in place and nothing is kept
 * here.
 */
#include "ui/Mediators.h"

#include "ui/layers/FloatingTextLayer.h"
#include "ui/layers/Tooltip.h"
#include "ui/windows/PromptWindow.h"
#include "ui/windows/ResourcesWindow.h"
#include "ui/windows/WindowLayer.h"

void bindInterfaceMediators(MediatorMap& mediators) {
    mediators.map<GenericWindowMediator<GenericWindow>>();  // a window that shows something and can be closed
    mediators.map<GenericPromptWindowMediator>();
    mediators.map<ResourcesPanelMediator>();
    mediators.map<WindowLayerMediator>();
    mediators.map<TooltipLayerMediator>();
    mediators.map<LevelTooltipMediator>();
    mediators.map<CupTooltipMediator>();
    mediators.map<FloatingTextLayerMediator>();
}
