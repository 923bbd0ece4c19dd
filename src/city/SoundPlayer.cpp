/*
 * Starts sounds, picks among their variants and keeps their volumes right while they play. play()
 * looks up the row of the sound, opens a channel and returns a handle, which also stays in
 * playing_. update() goes through that list now and then, drops what has ended and passes on
 * volumes that changed because an owner left the screen or sound was switched off.
 */
#include "city/SoundPlayer.h"

#include <algorithm>
#include <string>

#include "base/Numbers.h"
#include "base/RandomLooks.h"
#include "city/CanvasGameRoot.h"
#include "moraki/FpsSync.h"

namespace {

struct SoundRow {
    std::string_view id;
    int variants = 0;  // 0: the id is the sound; else "_1" and so on are added
    bool loops = false;
    double coefficient = 1;
};
// In the order of SceneSound.
constexpr SoundRow rows[] = {
    {"s_arrow_launch", 3},
    {"s_beam_fire"},
    {"s_blast_launch"},
    {"s_building_explosion", 4},
    {"s_city_building_selectmove"},
    {"s_city_construction_started"},
    {"s_city_harvest_resources"},
    {"s_city_job_finished"},
    {"s_crystal_spent"},
    {"s_curse_impact"},
    {"s_curse_launch"},
    {"s_error"},
    {"s_flame", 0, true},
    {"s_freeze"},
    {"s_harvest_complete"},
    {"s_healing_beam", 0, true},
    {"s_heal_effect"},
    {"s_heavy_artillery", 3},
    {"s_hit_explosive", 5},
    {"s_hit_normal", 6, false, 0},
    {"s_hurling_air"},
    {"s_ketheran_blackout"},
    {"s_ketheran_burning", 0, true},
    {"s_ketheran_ignite"},
    {"s_ketheran_launch"},
    {"s_lightning"},
    {"s_light_artillery", 4},
    {"s_long_lightning", 3},
    {"s_magic_sphere", 3},
    {"s_possess_effect", 0, true},
    {"s_possess_launch"},
    {"s_punch", 2},
    {"s_pyroblast_hit"},
    {"s_quorin_construct"},
    {"s_recover_effect"},
    {"s_rocket", 4},
    {"s_short_lightning", 3},
    {"s_star_gain"},
    {"s_stun", 0, true},
    {"s_sword_swing", 3},
    {"s_tap"},
    {"s_teleport_effect"},
    {"s_traps_explode"},
    {"s_troop_death"},
    {"s_troop_deploy"},
    {"s_varn_blast_prepare", 1},
    {"s_victory"},
};
// This catches a missing or surplus row, but not two that are swapped: the enum value is used as
// the index.
static_assert(std::size(rows) == static_cast<std::size_t>(SceneSound::VICTORY) + 1);

constexpr double checkPeriod = 20;
constexpr double culledVolume = 0.3;

std::string variant(const SoundRow& row, int number) {
    // A row with 1 variant still gets its number, "s_varn_blast_prepare_1", while one with 0 stays
    // bare.
    return std::string(row.id) + (row.variants == 0 ? "" : "_" + std::to_string(number));
}

}  // namespace

// May be called again without harm. Without a channel the handle is dropped from playing_ at the
// next check, and the owner is let go at once.
void SoundContainer::stopSound() {
    if (channel_) channel_->stop();
    channel_ = nullptr;
    owner_ = nullptr;
}

std::shared_ptr<SoundContainer> SoundPlayer::play(SceneSound sound, GameSprite* owner) {
    return play(sound, owner, rows[static_cast<std::size_t>(sound)].coefficient);
}

std::shared_ptr<SoundContainer> SoundPlayer::play(SceneSound sound, GameSprite* owner, double coefficient) {
    const SoundRow& row = rows[static_cast<std::size_t>(sound)];
    auto started = std::make_shared<SoundContainer>();
    // The handle shares the owner, so volumeOf can still ask it while the sound plays.
    started->owner_ = hold(owner);
    started->coefficient_ = coefficient;
    started->volume_ = volumeOf(*started);
    // Counted from 1: with 3 variants a draw of 0.5 gives 1 + 1 = 2. With 0 variants the number is
    // 1, and variant() ignores it.
    const std::string id = variant(row, 1 + toInt32(randomLooks().next() * row.variants));
    started->channel_ = sound_.play(id, started->volume_, row.loops);
    // If no channel opens, the caller still gets a handle, and stopping that one does nothing.
    if (started->channel_) playing_.push_back(started);
    return started;
}

std::vector<std::string> SoundPlayer::allIds() {
    std::vector<std::string> ids;
    // At least one turn, so that rows with 0 variants give their bare id.
    for (const SoundRow& row : rows)
        for (int number = 1; number <= std::max(row.variants, 1); ++number)
            ids.push_back(variant(row, number));
    return ids;
}

double SoundPlayer::volumeOf(const SoundContainer& sound) const {
    if (!sfxEnabled_) return 0;
    // An owner off the screen leaves 0.3 of the coefficient; a sound without an owner keeps it
    // whole.
    return sound.coefficient_ * (sound.owner_ && sound.owner_->isCulled() ? culledVolume : 1);
}

void SoundPlayer::update() {
    if (playing_.empty()) return;
    // Volumes are looked at about every 20 logical frames, so a change of setSfxEnabled reaches
    // sounds that already play with a short delay.
    wait_ -= scene().sync().precise;
    if (wait_ > 0) return;
    wait_ = checkPeriod;
    // Has to come before the loop, which uses each channel without asking whether there is one.
    std::erase_if(playing_,
                  [](const auto& sound) { return !sound->channel_ || !sound->channel_->isPlaying(); });
    for (const auto& sound : playing_) {
        const double volume = volumeOf(*sound);
        if (volume == sound->volume_) continue;
        sound->volume_ = volume;
        sound->channel_->setVolume(volume);
    }
}
