#include "base/sounds/SfxManager.h"

#include <array>
#include <map>
#include <stdexcept>

#include "audio/engine/Core.h"
#include "audio/game/SfxData.h"
#include "base/save/SaveLoadManager.h"
#include "base/settings/SettingsSaveData.h"
#include "engine/content/Assets.h"
#include "engine/core/Log.h"
#include "engine/data/Preferences.h"
#include "player/items/ItemTypes.h"

using quellon::audio::Core;

namespace {

// ---- Fixed moments: names in the order of their enumerations

constexpr std::array<std::string_view, 7> kButtonSounds{
    "ui_gen_button_select",  "ui_gen_button_back",  "ui_gen_button_swipe", "ui_gen_button_tab",
    "ui_gen_button_invalid", "ui_meta_button_play", "ui_meta_upgrade_item"};
constexpr std::array<std::string_view, 14> kCoreSounds{"ui_core_level_fail",
                                                       "ui_core_level_win",
                                                       "ui_core_alert_horde",
                                                       "ui_core_alert_elite",
                                                       "ui_core_alert_boss",
                                                       "ui_core_reward_chest_appear",
                                                       "ui_core_reward_chest_open",
                                                       "ui_core_reward_slotmachine_spin",
                                                       "ui_core_reward_slotmachine_land",
                                                       "ui_core_reward_slotmachine_result",
                                                       "ui_core_spell_upgrade",
                                                       "ui_core_spell_unlock",
                                                       "ui_core_chest_pickup_default",
                                                       "ui_core_chest_pickup_special"};
constexpr std::array<std::string_view, 14> kMetaSounds{"ui_meta_level_highlight",
                                                       "ui_meta_reward_claim",
                                                       "ui_meta_reward_display",
                                                       "ui_meta_upgrade_rank",
                                                       "ui_meta_upgrade_parchment_receive",
                                                       "ui_meta_resource_receive_energy",
                                                       "ui_meta_resource_receive_coin",
                                                       "ui_meta_resource_receive_gem",
                                                       "ui_meta_gear_equip",
                                                       "ui_meta_buy",
                                                       "ui_meta_spend_coin",
                                                       "ui_meta_spend_gem",
                                                       "ui_meta_feature_unlock",
                                                       "ui_meta_resource_receive_gen"};
constexpr std::array<std::string_view, 2> kUISounds{"ui_reward_chest_appear", "ui_reward_chest_open"};

template <class Type, size_t Count>
std::string_view NameOf(const std::array<std::string_view, Count>& names, Type type, const char* parameter) {
  const auto index = static_cast<size_t>(type);
  if (index < Count) return names[index];
  throw std::out_of_range(fmt::format("{}: there is no sound for {}", parameter, static_cast<int>(type)));
}

// ---- Designers' sounds

template <class Key>
using Sounds = std::map<Key, std::shared_ptr<const SfxData>>;

struct State {
  bool isInit = false;
  Sounds<SkillType> skills;
  Sounds<WeaponType> weapons;
  Sounds<MusicType> music;
  Sounds<ItemLootType> itemLoot;
};
engine::Static<State> state;

State& Loaded() {
  if (!state->isInit) {
    SfxManager::InitSfxData();
    SfxManager::HandleMute();
  }
  return *state;
}

template <class Key>
Sounds<Key> Load(const char* folder, Key SfxData::* key, std::string_view what) {
  Sounds<Key> all;
  for (const auto& data : engine::Assets::LoadAllBelow<SfxData>(fmt::format("{}/{}", SfxManager::SfxPath, folder))) {
    if (all.emplace((*data).*key, data).second) continue;
    engine::Log::Warning("There was an error when adding {}: {}", what, engine::EnumName((*data).*key));
  }
  return all;
}

// Null when the key has no sounds. That is reported only if others of its kind have some.
template <class Key>
const SfxData* Find(const Sounds<Key>& sounds, Key key, std::string_view what) {
  const auto found = sounds.find(key);
  if (found != sounds.end()) return found->second.get();
  if (!sounds.empty()) engine::Log::Warning("There was not any {}: {}", what, engine::EnumName(key));
  return nullptr;
}

template <class Key>
void Play(const Sounds<Key>& sounds, Key key, OnWhen onWhen, engine::SceneObject* target, std::string_view what) {
  if (const SfxData* const data = Find(sounds, key, what)) SfxManager::PlaySfxData(*data, onWhen, target);
}

constexpr std::string_view kSkillFile = "SFX File with the skill";

}  // namespace

void SfxManager::InitSfxData() {
  state->isInit = true;  // also when a file is faulty: that is told once, not at every hit
  state->skills = Load("Skills", &SfxData::skillType, "skill SFX");
  state->weapons = Load("Weapons", &SfxData::weaponType, "weapon SFX");
  state->music = Load("Music", &SfxData::musicType, "music");
  state->itemLoot = Load("ItemLoot", &SfxData::itemLootType, "item loot");
}

// What hits without being a skill or a weapon passes `count`, which is silent.
void SfxManager::PlayOnSkill(SkillType skillType, OnWhen onWhen, engine::SceneObject* target) {
  if (skillType != SkillType::count) Play(Loaded().skills, skillType, onWhen, target, kSkillFile);
}
void SfxManager::PlayOnWeapon(WeaponType weaponType, OnWhen onWhen, engine::SceneObject* target) {
  if (weaponType != WeaponType::count) Play(Loaded().weapons, weaponType, onWhen, target, "SFX File with the weapon");
}
void SfxManager::PlayMusic(MusicType musicType, OnWhen onWhen, engine::SceneObject* target) {
  Play(Loaded().music, musicType, onWhen, target, "Music File with the");
}
void SfxManager::PlayItemLoot(ItemLootType itemLootType, OnWhen onWhen, engine::SceneObject* target) {
  Play(Loaded().itemLoot, itemLootType, onWhen, target, "Item Loot SFX File with the");
}

void SfxManager::PlaySfxData(const SfxData& sfxData, OnWhen onWhen, engine::SceneObject* target) {
  for (const OnSfx& each : sfxData.OnSfxList) {
    if (each.OnWhen == onWhen) PlayOnSfx(each, target);
  }
}

void SfxManager::PlayOnSfx(const OnSfx& onSfx, engine::SceneObject* target) {
  Core::PostEvent(onSfx.EventName(), onSfx.is3D ? target : nullptr);
}

void SfxManager::ToggleSkillLoop(SkillType skillType, bool isStart, engine::SceneObject* target) {
  const SfxData* const data = Find(Loaded().skills, skillType, kSkillFile);
  if (!data) return;
  for (const OnSfx& each : data->OnSfxList) {
    if (each.OnWhen != OnWhen::LOOP) continue;
    if (isStart) return PlayOnSfx(each, target);
    Core::PostEvent(each.StopName(), each.is3D ? target : nullptr);
    return;
  }
  engine::Log::Warning("There was not any LOOP SFX Data found with the skill: {}", engine::EnumName(skillType));
}

// ---- Fixed moments

std::string_view SfxManager::GetButtonSfxName(ButtonSoundType type) {
  return NameOf(kButtonSounds, type, "buttonSoundType");
}
std::string_view SfxManager::GetCoreSfxName(CoreType type) { return NameOf(kCoreSounds, type, "coreType"); }
std::string_view SfxManager::GetMetaSfxName(MetaType type) { return NameOf(kMetaSounds, type, "metaType"); }
std::string_view SfxManager::GetUISfxName(UIType type) { return NameOf(kUISounds, type, "uiType"); }

void SfxManager::OnButtonPressed(ButtonSoundType type) { Play2D(GetButtonSfxName(type)); }
void SfxManager::OnPopupOpen() { Play2D(PopUpOpenEventName); }
void SfxManager::OnPopupClose() { Play2D(PopUpCloseEventName); }
void SfxManager::PlayCoreSfx(CoreType type) { Play2D(GetCoreSfxName(type)); }
void SfxManager::PlayMetaSfx(MetaType type) { Play2D(GetMetaSfxName(type)); }
void SfxManager::PlayUISfx(UIType type) { Play2D(GetUISfxName(type)); }

void SfxManager::PlayOrvellFlowSound(ItemType itemType) {
  PlayMetaSfx(itemType == ItemType::Gold     ? MetaType::ResourceReceiveCoin
              : itemType == ItemType::Gem    ? MetaType::ResourceReceiveGem
              : itemType == ItemType::Energy ? MetaType::ResourceReceiveEnergy
                                             : MetaType::ResourceReceive);
}

void SfxManager::Play3D(std::string_view eventName, engine::SceneObject* target) { Core::PostEvent(eventName, target); }
void SfxManager::Play2D(std::string_view eventName) { Core::PostEvent(eventName); }
void SfxManager::Play2D(SoundEvent event) { Core::PostEvent(engine::EnumName(event)); }

// ---- Mutes

void SfxManager::MuteSfx(bool mute) { Core::MuteSfx(mute); }
void SfxManager::MuteMusic(bool mute) { Core::MuteMusic(mute); }

void SfxManager::HandleMute() {
  const auto* const settings = SaveLoadManager::GetSavable<SettingsSaveData>();
  MuteSfx(settings ? settings->soundMuted : engine::Preferences::GetInt("soundMuted") == 1);
  MuteMusic(settings ? settings->musicMuted : engine::Preferences::GetInt("musicMuted") == 1);
}
