#pragma once
#include "engine/core/Event.h"
#include "engine/data/Enum.h"

// What quests can count. The numbers stand in the configuration of quests.
ENUM(CustomEventType, ReachStageX, ReachLevelX, DefeatXEnemies, DefeatXElites, DefeatXBosses, MergeXItems, PlayXGames,
     ClaimDailyLoginXDays, GetXEpicItems, OpenXEnchantedChests, OpenXSilverChests, OpenXMegaChests,
     CompleteXDailyQuests, ClaimWatchtowerXTimes, ReviveXTimesWithGem, ReviveXTimesWithToken, ClaimRouletteXTimes,
     BuyXDailyOfferItems, UpgradeWeaponXTimes, UpgradeChestXTimes, UpgradeGloveXTimes, UpgradeBootXTimes,
     UpgradeRingXTimes, UpgradeAmuletXTimes, UpgradeAnyItemXTimes, ReachPermanentUpgradeX, ClaimGoldXTimes,
     ClaimNightGuardXTimes, OpenXNormalHeroChests, OpenXHeroicHeroChests, UpgradeHeroXTimes, EvolveHeroXTimes,
     JoinDiscord, CollectXFreeGemsFromStore, MakeXIAP, WatchXRewarded, PurchaseXEnergyWithGem,
     CompleteAllDailyQuestsXTimes, CompleteAllWeeklyQuestsXTimes, SpendXGold, SpendXGems, CollectXHeroShards,
     UpgradeAHeroToXLevel, EvolveAHeroToXStar, EarnXTierItem, Fight2BossKill, BeatDailyExtremeNoDamage,
     BeatStageNoDamage, BeatStageNoEvolve, UnlockAllHeroes, WearFullZorerivar, CheckAchievementsXTimes,
     CompleteTournamentFirst, Get3EvolveNoReroll, PlayXHours, BreakXBoxes, BeatDailyNormalXSec, BeatDailyExtremeXSec,
     BeatStageNoRevive, CollectXGoldInGame, ReachLevelXInGame, BeatStageXNaked, QuestionMark, FindArchmage, WalkXKm,
     GetEncRoulette, EquipXTierToEverySlot, BeatDailyNormalXTimes, BeatDailyExtremeXTimes, ReachBossXTimes);

// Tells quests what happened in the game. It counts nothing itself: they do, and one that fails keeps nothing from
// happening.
class CustomEventTracker {
 public:
  // The callback hears the amount, and whether it is the total instead of an addition.
  template <class Quest>
  static void Subscribe(CustomEventType type, Quest* quest, void (Quest::*callback)(CustomEventType, int, bool)) {
    ListenersOf(type).Add(quest, callback);
  }
  template <class Quest>
  static void Unsubscribe(CustomEventType type, Quest* quest, void (Quest::*callback)(CustomEventType, int, bool)) {
    ListenersOf(type).Remove(quest, callback);
  }
  static void GainProgress(CustomEventType type, int amount, bool set = false);

 private:
  using Listeners = engine::Event<CustomEventType, int, bool>;
  static Listeners& ListenersOf(CustomEventType type);
};
