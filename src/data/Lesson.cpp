/*
 * Picks the levels that the hero and his stats fight with during a lesson: own level, highest
 * level or a part of it.
 */
#include "data/Lesson.h"

#include "data/BuildingTypeInfo.h"
#include "data/DomainInfo.h"
#include "data/SpecificInfo.h"

int lentHeroLevel(Lesson lesson, int own, const DomainInfo& rules) {
    const BuildingTypeDIO* hall = rules.getBuilding(BuildingTypeInfo::HALL_OF_HEROES);
    return lesson == Lesson::none || !hall ? own : hall->maxLevel;
}

int lentStatLevel(Lesson lesson, int statId, int own, const DomainInfo& rules) {
    const HeroStatDIO* stat = rules.getHeroStat(statId);
    if (lesson == Lesson::none || !stat) return own;
    const bool isEnergy = statId == static_cast<int>(AbilitySpecificInfoType::STARTING_ENERGY_PER_LEVEL);
    // Whole division: a highest level of 20 lends 6, whatever the player has trained.
    if (isEnergy && lesson == Lesson::firstBattle) return stat->maxLevel / 3;
    if (isEnergy && lesson == Lesson::furtherBattle) return own;
    return stat->maxLevel;
}
