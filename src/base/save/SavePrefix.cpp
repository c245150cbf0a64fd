#include "base/save/SavePrefix.h"

#include <unordered_map>

#include "engine/device/Device.h"

std::string SavePrefix::GetPrefix(std::string_view typeName) {
  if (typeName == "PlayerData") return "v1_OldPlayerData";
  if (typeName == "ConvertedPlayerData") return "v1_PlayerData";
  return "v1_" + std::string(typeName);
}

std::string SavePrefix::ConvertToString(std::string_view typeName) {
  static constexpr const char* kNone = "_undefined_";
  static const std::unordered_map<std::string_view, const char*> names = {
      {"PlayerData", "player"},
      {"TrackingEventData", "trackingEvent"},
      {"SettingsSaveData", "settings"},
      {"GameStateSaveData", "gameState"},
      {"DailyOffersData", "dailyOffer"},
      {"TutorialData", "tutorial"},
      {"DailyLoginSaveData", "dailyLogin"},
      {"PiggyBankData", "piggyBank"},
      {"EndlessRewardDataV2", "endlessRewardV2"},
      {"RouletteData", "roulette"},
      {"WeeklyQuestsData", "weeklyQuests"},
      {"EnchantedChestData", "enchantedChest"},
      {"NewbieQuestData", "newbieQuest"},
      {"IdleEarningsSaveData", "idleEarnings"},
      {"DailyQuestsData", "dailyQuest"},
      {"BlackMarketData", "blackMarket"},
      {"IapGiftData", "iapGift"},
      {"HeroesData", "heroes"},
      {"RewardMeterData", "rewardMeter"},
      {"OffersData", "offers"},
      {"EndlessRewardData", "endlessReward"},
      {"MetaChestData", "metaChest"},
      {"BossRushData", "dailyMode"},
      {"AchievementsData", "achievements"},
      {"HeroShopData", "heroShop"},
      {"SnitchData", "snitch"},
      {"StageProgressData", kNone},
      {"GearsData", kNone},
      {"SecondaryCurrencyData", kNone},
      {"AdData", kNone},
      {"CurrencyData", kNone},
      {"TalentsData", kNone},
      {"FeatureUnlockData", kNone},
  };
  const auto found = names.find(typeName);
  return found == names.end() ? std::string(typeName) : found->second;
}

std::string SavePrefix::IsStageRewardCollected(const std::string& collectableId, int stage) {
  return "event_" + collectableId + "_" + std::to_string(stage);
}

std::string SavePrefix::latestVersion() { return std::string("x1-") + engine::Device::Version(); }
