#include "game/army/BattleSetupWindow.h"

#include "base/i18n.h"
#include "data/SpecificInfo.h"
#include "data/StatMapUtil.h"
#include "game/windows/Explain.h"
#include "game/windows/Pictures.h"
#include "services/AssetRepository.h"
#include "state/StateEvents.h"

namespace {
constexpr double top = 78, left = 24, frameHeight = 352, portraitWidth = 273, statsWidth = 504,
                 setupWidth = 797, setupHeight = 142, slotWidth = 105, slotGap = 13;
}

void BattleSetupWindow::initLayout() {
    GenericWindow::initLayout();
    portraitFrame_ = add<FrameView>(portraitWidth, frameHeight, "");
    avatar_ = add<velum::Container>();
    stats_ = add<FrameView>(statsWidth, frameHeight, i18n("ui.common.stats"));
    rows_ = stats_->add<velum::Container>();
    setupFrame_ = add<FrameView>(setupWidth, setupHeight, i18n("ui.window.warroom.battlesetup.title"));
    setup_ = setupFrame_->add<HeroSetupView>(HeroSetupView::Look{.slotWidth = slotWidth, .gap = slotGap});
    validateLayout();
}

void BattleSetupWindow::drawLayout() {
    GenericWindow::drawLayout();
    portraitFrame_->setPosition(left, top);
    fitInto(*avatar_, {left + 10, top + 10}, {portraitWidth - 20, frameHeight - 20});
    stats_->setPosition(left + setupWidth - statsWidth, top);
    rows_->setPosition(14, 30);
    setupFrame_->setPosition(left, top + frameHeight + 18);
    setup_->setPosition((setupWidth - 5 * slotWidth - 4 * slotGap) / 2, (setupHeight - 110) / 2 + 4);
}

void BattleSetupWindow::updateWithHero(const HeroTypeDIO& type, const HeroInfo& hero) {
    setHeader(i18n2("ui.window.warroom.battlesetup.header",
                    i18n("domain.hero." + std::to_string(type.id) + ".name"), std::to_string(hero.level)));
    avatar_->removeChildren();
    avatar_->addChild(getDisplayObject(type.avatarVisual));

    rows_->removeChildren();
    double y = 0;
    const auto addStat = [&](AbilitySpecificInfoType stat, const char* icon, const char* name) {
        const int id = static_cast<int>(stat);
        const PerLevel* values = StatMapUtil::getHeroStatValues(type, id);
        if (!values) return;
        const double now = (*values)[hero.statLevels[id]];
        const auto known = type.stats->find(id);
        const double most = known == type.stats->end() ? now : (*values)[known->second->maxLevel];
        rows_
            ->add<ProgressSpecificInfoView>(
                ProgressSpecificInfoView::Look{.name = i18n(std::string("ui.common.attributes.") + name),
                                               .iconAssetId = icon,
                                               .nameWidth = 230,
                                               .barWidth = 395},
                Comparison{now, now, most, {}, {}, {}})
            ->setY(y);
        y += 48;
    };
    const auto addValue = [&](const char* icon, const char* name, double value, double x) {
        auto row = rows_->add<ShortLabelSpecificInfoView>(i18n(std::string("ui.common.attributes.") + name),
                                                          icon, value, 200.0, 7.0);
        row->setPosition(x, y);
        return row;
    };
    using enum AbilitySpecificInfoType;
    addStat(LIFE_PER_LEVEL, "Health", "life");
    addStat(DAMAGE_PER_LEVEL, "Damage", "damage");
    addStat(STARTING_ENERGY_PER_LEVEL, "Energy", "startingenergy");
    addStat(ENERGY_REGEN_PER_LEVEL, "EnergyRegen", "energyregen");
    y += 8;
    addValue("HealthRegen", "liferegen", type.lifeRegen, 0);
    addValue("Range", "range", type.range, 250);
    y += 46;
    const auto priority = addValue("Taunt", "towerpriority", type.towerPriority, 0);
    priority->tapped.add([this, row = priority.get()] { towerPriorityTapped.dispatch(*row); });
    validateLayout();
}

void BattleSetupWindowMediator::start() {
    GenericWindowMediator::start();
    listen(ModelUpdateEvent::HERO_INFO_UPDATED, [this] { fill(); });
    listen(view.towerPriorityTapped, [this](const velum::DisplayObject& row) {
        explain(*bus, row, i18n("ui.tooltip.battlesetup.towerpriority.header"),
                i18n("ui.tooltip.battlesetup.towerpriority.desc"), PointAt::leftEnd);
    });
    fill();
}

void BattleSetupWindowMediator::fill() {
    const HeroTypeDIO* type = heroes->getActiveHeroDIO();
    if (!type) return closeWindow();
    view.updateWithHero(*type, *city->home.activeHero);
}
