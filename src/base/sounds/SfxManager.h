#pragma once
#include <string_view>

#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "engine/data/Enum.h"

class SfxData;
struct OnSfx;
enum class ItemType : int;
enum class SceneEnum : int;
enum class SkillType : int;
enum class WeaponType : int;
namespace engine {
class SceneObject;
}

// The moments at which a skill, a weapon or a thing on the field may sound.
ENUM(OnWhen, HIT, CAST, LOOP, DEFAULT, SPECIAL1, SPECIAL2, HIT2)
ENUM(MusicType, SPLASH)
ENUM(ItemLootType, Xp, LevelupWpn, Haste, Map, Berserk, DoubleXp, Chest, Gold, Magnet, Health)
// The fixed moments of the interface, of a run, of the menu, and of rewards.
ENUM(ButtonSoundType, Select, Back, Swipe, Tab, Invalid, Play, LevelUp)
ENUM(CoreType, LevelFail, LevelWin, AlertHorde, AlertElite, AlertBoss, RewardChestAppear, RewardChestOpen,
     SlotMachineSpin, SlotMachineLand, SlotMachineResult, SpellUpgrade, SpellUnlock, ChestPickupDefault,
     ChestPickupSpecial)
ENUM(MetaType, LevelHighlight, RewardClaim, RewardDisplay, UpgradeRank, UpgradeParchmentReceive, ResourceReceiveEnergy,
     ResourceReceiveCoin, ResourceReceiveGem, GearEquip, Buy, SpendCoin, SpendGem, FeatureUnlock, ResourceReceive)
ENUM(UIType, ChestAppear, ChestOpen)
// All other sounds, by the names of their events: the data check wants a node for each.
ENUM(SoundEvent,
     // Sounds of a run
     ui_core_room_start, mus_default_trans_to_rush, gp_hero_hurt, gp_hero_death, gp_boss_death, gp_enemy_burst, ui_core_spell_evolve,
     mus_stinger_core_level_win, mus_stinger_core_level_fail,
     // Sounds of ultimates
     gp_ulti_ready, gp_ulti_sonic_lance, gp_ulti_counterspell, gp_ulti_counterspell_reflect, gp_ulti_frost_aura,
     gp_ulti_frost_aura_loop, gp_ulti_frost_aura_loop_STOP, gp_ulti_inferno_rush, gp_ulti_inferno_rush_loop,
     gp_ulti_inferno_rush_loop_STOP, gp_ulti_divine_palm, gp_ulti_divine_palm_mark, gp_ulti_unstable_surge,
     gp_ulti_unstable_surge_burst,
     // Sounds of chests and their content
     ui_reward_chest_rattle_silver, ui_reward_chest_rattle_mega, ui_reward_chest_rattle_enchanted,
     ui_reward_chest_rattle_hero, ui_reward_chest_lock, ui_reward_piece_rise, ui_reward_piece_land,
     ui_reward_piece_slam, ui_reward_tile,
     // Sounds of the menu
     ui_gen_reward_claim, ui_gen_shop_buy, ui_meta_bldg_adventure_select, ui_meta_panel_1, ui_meta_panel_2,
     ui_meta_panel_3, ui_meta_panel_4, ui_meta_panel_5, ui_meta_level_up, ui_meta_stage_new, ui_meta_talent,
     ui_meta_talent_major, ui_meta_fuse_forge, ui_meta_fuse_forge_STOP, ui_meta_merge_gust, ui_meta_bonus_bell,
     ui_meta_lock_spring, ui_meta_count_tick, ui_meta_count_end, ui_meta_hero_land,
     // Sounds of the shop
     ui_meta_roulette_forward, ui_meta_roulette_tick, ui_meta_roulette_stop, ui_meta_roulette_win,
     ui_meta_roulette_win_great, ui_meta_purchase, ui_meta_refused,
     // Sounds of gift, blackbird, owl and piggy bank
     ui_meta_gift_lift, ui_meta_heap_coin, ui_meta_owl, ui_meta_blackbird_come, ui_meta_blackbird_song,
     ui_meta_blackbird_drop, ui_meta_blackbird_leave, ui_meta_piggy_gem, ui_meta_piggy_open,
     // Sounds of quests
     ui_meta_quest_claim, ui_meta_quest_points, ui_meta_quest_chest,
     // Sounds of offers
     ui_meta_offer, ui_meta_market, ui_meta_step,
     // Sounds of the pass
     ui_meta_season_begin, ui_meta_season_end, ui_meta_tier, ui_meta_tier_line, ui_meta_pass_bought,
     // Sounds of races and shared goals
     gp_item_event, ui_meta_race_found, ui_meta_race_place, ui_meta_goal_milestone,
     // Sounds of the tower
     ui_meta_fortune_deal, ui_meta_fortune_lift, ui_meta_fortune_turn, ui_meta_fortune_reward,
     ui_meta_fortune_reward_good, ui_meta_fortune_reward_best, ui_meta_fortune_trap, ui_meta_fortune_floor,
     ui_meta_fortune_jackpot, ui_meta_fortune_deck, ui_meta_fortune_top)

// What the game wants to be heard, from wherever: src/audio/game does the work. A target is where the sound comes from,
// for those that designers placed in the world.
class SfxManager {
 public:
  static constexpr const char* SfxPath = "SFX";  // the folder of designers' SfxData
  static constexpr const char *PopUpOpenEventName = "ui_gen_popup_open", *PopUpCloseEventName = "ui_gen_popup_close";

  // Plays the sound that designers have set; a missing one is logged.
  static void PlayOnSkill(SkillType skillType, OnWhen onWhen, engine::SceneObject* target = nullptr);
  static void PlayOnWeapon(WeaponType weaponType, OnWhen onWhen, engine::SceneObject* target = nullptr);
  static void PlayMusic(MusicType musicType, OnWhen onWhen, engine::SceneObject* target = nullptr);
  static void PlayItemLoot(ItemLootType itemLootType, OnWhen onWhen, engine::SceneObject* target = nullptr);
  static void PlaySfxData(const SfxData& sfxData, OnWhen onWhen, engine::SceneObject* target = nullptr);
  static void PlayOnSfx(const OnSfx& onSfx, engine::SceneObject* target = nullptr);
  static void ToggleSkillLoop(SkillType skillType, bool isStart, engine::SceneObject* target = nullptr);

  static void OnButtonPressed(ButtonSoundType type);
  static void OnPopupOpen();
  static void OnPopupClose();
  static void PlayCoreSfx(CoreType type);
  static void PlayMetaSfx(MetaType type);
  static void PlayUISfx(UIType type);
  static void PlayOrvellFlowSound(ItemType itemType);  // a piece of a reward arrives at its counter

  static std::string_view GetButtonSfxName(ButtonSoundType type);
  static std::string_view GetCoreSfxName(CoreType type);
  static std::string_view GetMetaSfxName(MetaType type);
  static std::string_view GetUISfxName(UIType type);
  static void Play3D(std::string_view eventName, engine::SceneObject* target);
  static void Play2D(std::string_view eventName);  // for events that data names
  static void Play2D(SoundEvent event);

  static void MuteSfx(bool mute);
  static void MuteMusic(bool mute);
  static void HandleMute();   // applies the player's mute switches; works before his records are loaded
  static void InitSfxData();  // reads designers' files again; otherwise the first sound does it

  // Raised when a change of scene begins, and when the new scene is ready.
  static inline engine::Static<engine::Event<SceneEnum>> OnTransitionStarted, OnTransitionHappened;
};
