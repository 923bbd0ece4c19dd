#pragma once

class DomainInfo;

// While somebody learns, the hero fights with more than the player has. The game shows and plays it so, the
// server judges by it, and a replay repeats it: all of them ask here.
enum class Lesson {
    firstBattle,    // little energy: the player finds out what it is for
    furtherBattle,  // energy as trained
    watchedAgain,   // one of these battles, from its record
    none            // all is learned
};

// The lesson of the first battle has this name among those that the server keeps.
inline constexpr const char* firstBattleLesson = "fw";

// Of the hero and of one of his stats. `own` is what the player has reached.
int lentHeroLevel(Lesson lesson, int own, const DomainInfo& rules);
int lentStatLevel(Lesson lesson, int statId, int own, const DomainInfo& rules);
