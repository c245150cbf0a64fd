#include "audio/game/SfxData.h"

#include <algorithm>

#include "engine/content/Assets.h"

namespace {

constexpr std::string_view kSkillEvents[] = {
    "gp_spell_arcane_beam_loop",     "gp_spell_arcane_cast_large",    "gp_spell_arcane_cast_med",
    "gp_spell_arcane_hit_large",     "gp_spell_arcane_hit_med",       "gp_spell_arcane_hit_small",
    "gp_spell_arcane_tornado",       "gp_spell_fire_beam_loop",       "gp_spell_fire_cast_small",
    "gp_spell_fire_cast_burst",      "gp_spell_fire_cast_loop",       "gp_spell_fire_hit_large",
    "gp_spell_fire_hit_med",         "gp_spell_fire_hit_small",       "gp_spell_fire_meteor_loop",
    "gp_spell_frost_cast_large",     "gp_spell_frost_cast_med",       "gp_spell_frost_cast_small",
    "gp_spell_frost_hit_large",      "gp_spell_frost_hit_med",        "gp_spell_frost_hit_small",
    "gp_spell_frost_shield",         "gp_spell_lightning_cast_large", "gp_spell_lightning_cast_med",
    "gp_spell_lightning_cast_small", "gp_spell_lightning_hit_large",  "gp_spell_lightning_hit_med",
    "gp_spell_lightning_hit_small"};
constexpr std::string_view kWeaponEvents[] = {
    "gp_wpn_gen_hammer_atk_def",    "gp_wpn_gen_hammer_atk_slam",       "gp_wpn_gen_hammer_atk_blast",
    "gp_wpn_gen_hammer_hit",        "gp_wpn_arcane_book_atk_def",       "gp_wpn_arcane_book_atk_pulse",
    "gp_wpn_arcane_book_hit",       "gp_wpn_fire_sword_atk_def",        "gp_wpn_fire_sword_atk_sweep",
    "gp_wpn_fire_sword_hit",        "gp_wpn_frost_staff_atk_def",       "gp_wpn_frost_staff_hit_def",
    "gp_wpn_frost_staff_hit_blast", "gp_wpn_lightning_chakram_atk_def", "gp_wpn_lightning_chakram_atk_blast",
    "gp_wpn_lightning_chakram_hit"};
constexpr std::string_view kMusicEvents[] = {"mus_default_song_meta",          "mus_default_song_core_lyr_default",
                                             "mus_default_song_core_lyr_rush", "mus_default_song_core_boss",
                                             "mus_default_trans_to_core",      "mus_default_trans_to_meta",
                                             "mus_default_trans_to_rush",      "mus_stinger_core_level_win",
                                             "mus_stinger_core_level_fail",    "mus_stinger_splash"};
constexpr std::string_view kItemLootEvents[] = {
    "gp_item_xp",       "gp_item_levelup_wpn", "gp_item_haste", "gp_item_map",    "gp_item_berserk",
    "gp_item_doublexp", "gp_item_chest",       "gp_item_gold",  "gp_item_magnet", "gp_item_health"};

// A name that is in no list would be silent for ever, and nobody would know why.
void CheckEvents(const SfxData& data) {
  int loops = 0;
  for (const OnSfx& each : data.OnSfxList) {
    if (each.OnWhen == OnWhen::LOOP && ++loops > 1) throw engine::Error("OnSfxList: there is a second LOOP");
    if (each.isManuel) continue;
    if (std::ranges::find(each.SfxEventNames(), std::string_view(each.SfxEvent)) == each.SfxEventNames().end()) {
      throw engine::Error("OnSfxList: '" + each.SfxEvent + "' is no event of " + engine::EnumName(data.sfxInitiator));
    }
  }
}

const bool isKnown = [] {
  engine::Assets::AddKind({&typeid(SfxData), "SfxData", [](const std::string&, const engine::Json& json) {
                             const auto data = std::make_shared<SfxData>();
                             engine::ReadRecordAsset(json, data, SfxData::Record());
                             for (OnSfx& each : data->OnSfxList) each.sfxData = data.get();
                             CheckEvents(*data);
                             return data;
                           }});
  return true;
}();

}  // namespace

std::span<const std::string_view> SfxEventsDatabase::SkillSfxEventNames() { return kSkillEvents; }
std::span<const std::string_view> SfxEventsDatabase::WeaponSfxEventNames() { return kWeaponEvents; }
std::span<const std::string_view> SfxEventsDatabase::MusicEventNames() { return kMusicEvents; }
std::span<const std::string_view> SfxEventsDatabase::ItemLootEventNames() { return kItemLootEvents; }

std::span<const std::string_view> OnSfx::SfxEventNames() const {
  if (!sfxData) return {};
  switch (sfxData->sfxInitiator) {
    case SfxInitiator::SKILL:
      return kSkillEvents;
    case SfxInitiator::WEAPON:
      return kWeaponEvents;
    case SfxInitiator::MUSIC:
      return kMusicEvents;
    case SfxInitiator::ITEMLOOT:
      return kItemLootEvents;
  }
  return {};
}
