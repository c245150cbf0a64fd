#pragma once
#include <string_view>

// The order in which a player's records are loaded: the hooks of each may rely on those before it.
inline constexpr std::string_view kRecordOrder[] = {
    "TrackingEventData", "ConvertedPlayerData", "StageProgressData", "CurrencyData", "GearsData", "TalentsData",
    "SecondaryCurrencyData", "FeatureUnlockData", "AdData",
    // Up to here they take over the values of the former format's profile.
    "SettingsSaveData", "GameStateSaveData", "DailyOffersData", "TutorialData", "DailyLoginSaveData",
    "IdleEarningsSaveData", "DailyQuestsData", "BlackMarketData", "IapGiftData", "HeroesData", "RewardMeterData",
    "OffersData", "PiggyBankData", "EndlessRewardData", "EndlessRewardDataV2", "MetaChestData", "RouletteData",
    "BossRushData", "WeeklyQuestsData", "AchievementsData", "EnchantedChestData", "HeroShopData", "NewbieQuestData",
    "SnitchData", "BattlePassData"};

consteval int PlaceInRecordOrder(std::string_view record) {
  int place = 0;
  for (const std::string_view each : kRecordOrder) {
    if (each == record) return place;
    place++;
  }
  throw "this record has no place in kRecordOrder";
}
