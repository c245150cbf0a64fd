#pragma once
#include <span>
#include <string>
#include <string_view>

#include "base/sounds/SfxManager.h"
#include "engine/data/Record.h"
#include "player/skills/SkillTypes.h"

ENUM(SfxInitiator, SKILL, WEAPON, MUSIC, ITEMLOOT)

// One event that is posted at a moment.
struct OnSfx {
  ::OnWhen OnWhen = ::OnWhen::DEFAULT;
  std::string SfxEvent;  // one of SfxEventNames
  bool isManuel = false;
  std::string ManuelEventName;  // any other one, when isManuel is set
  bool is3D = false;            // heard from the place of whoever causes it

  const SfxData* sfxData = nullptr;  // the data that lists this event; null for one made by code
  const std::string& EventName() const { return isManuel ? ManuelEventName : SfxEvent; }
  const std::string& StopName() const {  // the event that ends a LOOP
    static std::string name;
    return name.assign(SfxEvent.empty() ? EventName() : SfxEvent).append("_STOP");
  }
  std::span<const std::string_view> SfxEventNames() const;
  RECORD(OnSfx, OnWhen, SfxEvent, isManuel, ManuelEventName, is3D)
};

// What is heard of one skill, weapon, piece of music or thing on the field:
//   { "kind": "SfxData", "sfxInitiator": "SKILL", "skillType": "FIREBALL", "OnSfxList": [
//     { "OnWhen": "CAST", "SfxEvent": "gp_spell_fire_cast_small" } ] }
class SfxData {
 public:
  SfxData() = default;
  SfxData(const SfxData&) = delete;  // its events point back to it
  SfxData& operator=(const SfxData&) = delete;

  ::SfxInitiator sfxInitiator = SfxInitiator::SKILL;
  // Whom the sounds belong to; sfxInitiator tells which of these counts.
  SkillType skillType = SkillType::LIGHTNINGAURA;
  WeaponType weaponType = WeaponType::ELECTROBRIDGE;
  MusicType musicType = MusicType::SPLASH;
  ItemLootType itemLootType = ItemLootType::Xp;
  engine::List<OnSfx> OnSfxList;  // at most one of them is a LOOP
  RECORD(SfxData, sfxInitiator, skillType, weaponType, musicType, itemLootType, OnSfxList)
};

// The events that designers may pick.
class SfxEventsDatabase {
 public:
  static std::span<const std::string_view> SkillSfxEventNames();
  static std::span<const std::string_view> WeaponSfxEventNames();
  static std::span<const std::string_view> MusicEventNames();
  static std::span<const std::string_view> ItemLootEventNames();
};
