/*
 * Lays out disks for the spells of the home city and moves them between a small resting place and
 * a raised, full-size one. showSpellAssets rebuilds the disks and then has updateSpellFactoryState
 * compare the upgrade jobs with each disk's raised flag, so that only disks whose state differs
 * move. Rising and sinking change the sprite's matrix, while the floating changes its position, so
 * the two do not overwrite each other.
 */
#include "city/SpellFactoryViewManager.h"

#include <algorithm>

#include "base/SimulationMath.h"
#include "city/CanvasGameRoot.h"
#include "city/CanvasSprites.h"
#include "data/DomainInfo.h"
#include "data/TypeIds.h"
#include "moraki/AnimationEffects.h"
#include "moraki/FpsSync.h"
#include "state/CityInfo.h"

namespace {

constexpr double restingSize = 0.58;
constexpr int riseSteps = 40;
// By the spells' order.
constexpr Point places[] = {{92, -156}, {97, -209}, {33, -248}, {-53, -246}, {-108, -204}};

// A raised disk floats up and down.
class SpellFactorySpellAnimation : public SpritePart<Behavior> {
public:
    static constexpr ComponentKey<SpellFactorySpellAnimation> key{"SpellFactorySpellAnimation"};

    void bind() override {
        SpritePart::bind();
        position_ = sprite()->position;
        // The floating is measured from here and not from the last height, so it cannot drift
        // away.
        restY_ = position_->point->y;
    }
    void update() override {
        constexpr double period = 2;
        wait_ -= scene().sync().precise;
        if (wait_ > 0) return;
        // Added, not set, so that time left over counts: after a pass of 3 frames the wait is -1 +
        // 2 = 1.
        wait_ += period;
        // Swings between 4 - 6 = -2 and 4 + 6 = 10 around the resting height. A full swing takes
        // quarters_ from 0 to 4, which is 40 steps or about 80 logical frames.
        position_->point->y = restY_ + 4 + 6 * simulation::cos(quarters_ * simulation::pi / 2);
        quarters_ += 0.1;
        position_->refreshPosition();
    }

protected:
    void stop() override {
        Behavior::stop();
        // Otherwise the disk would keep the height at which the floating happened to end.
        position_->point->y = restY_;
        position_->refreshPosition();
    }

private:
    std::shared_ptr<Position> position_;
    double restY_ = 0, wait_ = 2, quarters_ = 0;
};

}  // namespace

void SpellFactoryViewManager::showSpellAssets() {
    for (const Disk& disk : std::exchange(disks_, {})) disk.sprite->destroy();
    for (const auto& spell : scene().cityInfo->home.spells) {
        const SpellTypeDIO* type = scene().domainInfo->getSpell(spell->spellTypeId);
        // A spell that is unknown, or whose order has no entry in places, gets no disk.
        if (!type || type->spellOrder < 0 || type->spellOrder >= static_cast<int>(std::size(places)))
            continue;
        const Point place = places[type->spellOrder];
        const std::string picture = "VarnLabDisk_" + std::to_string(type->id);
        auto sprite = addToBody(picture, Point3(place, 10), CanvasSprites::middleOf(scene(), picture));
        sprite->matrix->scale(restingSize, restingSize);
        // The matrix is kept after the scaling, as lower() returns to it and raise() starts its
        // reckoning from it.
        disks_.push_back({type->id, sprite, sprite->matrix->localMatrix(), place});
    }
    updateSpellFactoryState();
    // At once, without waiting for the rise to end. The callback in raise() finds the animation
    // there and does not install a second one.
    for (const Disk& disk : disks_)
        if (disk.raised) disk.sprite->install<SpellFactorySpellAnimation>();  // it has been up for long
}

void SpellFactoryViewManager::updateSpellFactoryState(bool raises) {
    const auto isImproved = [&](int spell) {
        return std::ranges::any_of(scene().cityInfo->home.statUpgradeJobs, [=](const StatUpgradeJob& job) {
            return job.statIdentity.ownerType == StatOwnerType::SPELL && job.statIdentity.ownerId == spell;
        });
    };
    for (Disk& disk : disks_) {
        // With raises = false the wanted state is down for every disk, whatever is being improved.
        if ((raises && isImproved(disk.spellTypeId)) == disk.raised) continue;
        disk.raised ? lower(disk) : raise(disk);
    }
}

void SpellFactoryViewManager::raise(Disk& disk) {
    disk.raised = true;
    Matrix up = disk.atRest;
    // Undoes the resting size: 0.58 * (1 / 0.58) = 1. The first disk then moves by 92 + 5 = 97 and
    // -156 + 70 = -86.
    up.scale(1 / restingSize, 1 / restingSize);
    up.translate(disk.place.x + 5, disk.place.y + 70);
    // Starts from the matrix of this moment, so a disk that is still sinking turns round without a
    // jump.
    scene().popAnimation->addTransformAnimation(*disk.sprite, disk.sprite->matrix->localMatrix(), up,
                                                riseSteps, [rising = std::weak_ptr(disk.sprite)] {
                                                    // Held weakly, as showSpellAssets may destroy the
                                                    // disk while it is still rising.
                                                    const auto sprite = rising.lock();
                                                    if (sprite && !sprite->get<SpellFactorySpellAnimation>())
                                                        sprite->install<SpellFactorySpellAnimation>();
                                                });
}

void SpellFactoryViewManager::lower(Disk& disk) {
    disk.raised = false;
    // The floating has to go first, or the disk would still bob when it is back at rest.
    disk.sprite->remove<SpellFactorySpellAnimation>();
    scene().popAnimation->addTransformAnimation(*disk.sprite, disk.sprite->matrix->localMatrix(), disk.atRest,
                                                riseSteps, [] {});
}
