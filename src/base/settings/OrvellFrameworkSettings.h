#pragma once
#include <optional>
#include <string>

#include "base/settings/RemoteConfigBinding.h"
#include "base/settings/SettingsTypes.h"
#include "base/settings/SettingsValidation.h"
#include "engine/data/ToJson.h"

namespace orvell {

// All settings of the framework and the game. Their values, and what each is for, stand in
// assets/settings/framework.json; the remote configuration replaces them by key, also while the game runs.
class OrvellFrameworkSettings {
 public:
  // Adverts that come by themselves.
  bool isAdsEnabled = false, isBannerEnabled = false, brennetAutoShowBanner = false, intMetaLevelUpEnabled = false,
       intEndgameContinueEnabled = false, intLuckyChestEnabled = false, intGplayLevelUpEnabled = false,
       isAudioResetEnabled = false, unloadAndGCBeforeRewarded = false;
  float timeBeforeFirstInterstitial = 0, interstitialFrequency = 0, delayBetweenRewardedVideoAndInterstitial = 0;
  int levelsBeforeFirstInterstitial = 0, maxGameCountForInterstitial = 0, interstitialChance = 0,
      intMetaLevelUpFreq = 0, intEndgameContinueFreq = 0, intLuckyChestFreq = 0, intGplayLevelUpFreq = 0;

  // Gifts for an advert or a few gems.
  int reviveRewardedMaxAttempt = 0, reviveRewardedCooldown = 0, rerollRewardedMaxAttempt = 0,
      rerollRewardedCooldown = 0, smallChestRewardedMaxAttempt = 0, smallChestRewardedCooldown = 0,
      megaChestRewardedMaxAttempt = 0, megaChestRewardedCooldown = 0, smallHeroChestRewardedMaxAttempt = 0,
      smallHeroChestRewardedCooldown = 0, energyRewardedMaxAttempt = 0, energyRewardedCooldown = 0,
      energyGemMaxAttempt = 0, energyGemCooldown = 0, goldFreeMaxAttempt = 0, goldFreeCooldown = 0,
      goldRewardedMaxAttempt = 0, goldRewardedCooldown = 0, snitchRewardedMaxAttempt = 0, snitchRewardedCooldown = 0,
      adQuestRewardedMaxAttempt = 0, adQuestRewardedCooldown = 0, nightGuardRewardedMaxAttempt = 0,
      nightGuardGemMaxAttempt = 0;
  bool rerollResetAttemptEachGame = false;

  // Shop.
  int storeGold1GemPrice = 0, storeGold2GemPrice = 0, storeGold3GemPrice = 0, storeGold1DealAmount = 0,
      storeGold2DealAmount = 0, storeGold3DealAmount = 0, highestPurchaseDayLimit = 0;
  float tenGemChestDiscount = 0;
  bool gemPurchaseBonus = false, enchantedIsRed = false, storeOpensAtTop = false, storeResetOnClose = false,
       stageOfferStartFromBeginning = false;

  // Pace and reach in runs.
  float gameSpeedMultiplier = 0, globalMovementSpeed = 0, playerMovementSpeed = 0, enemyMovementSpeed = 0,
        bossMovementSpeed = 0, eliteMovementSpeed = 0, hordeSpeedMultiplier = 0, baseLootRadius = 0;

  // Strength in runs.
  float weaponSkillDamageMultiplier = 0, evolveDamageMultiplier = 0, ultiDamageMultiplier = 0,
        bossRushUltiDamageMultiplier = 0, bossDamageMultiplier = 0, bossHealthMultiplier = 0, firstWaveHpModifier = 0,
        enemyDamageLimitMultiplier = 0;
  bool limitEnemyDamageScaling = false;
  int stage1EnforcerStrength = 0, stage1BossEnforcerMultiplier = 0;

  // Course of a run.
  std::optional<std::string> initialSkill;
  int smallChestChance = 0, mediumChestChance = 0, hordeSize = 0, minEnemySpawnDistance = 0, maxEnemySpawnDistance = 0,
      randomEncounterChance = 0, reviveTime = 0;
  float directXpGainAmount = 0, firstStageDirectXpGainAmount = 0, cameraDistance = 0;
  bool forceReviveToken = false, ultiOnDoubleTap = false, bossHealthBarInUI = false;

  // Menu.
  int maxPermaLevel = 0, replayUnlockStage = 0, salvageAllTriggerCount = 0, salvageAllTriggerCountAfterSalvage = 0,
      salvageAllShowLimit = 0, dailyLoginResetHour = 0, dailyQuestResetHour = 0, firstRatingThreshold = 0,
      appRaterMinimumNumberOfGamesPlayed = 0, appRaterPostponeCooldownInSeconds = 0;
  std::optional<std::string> statsDisplayType;
  float swipeSpeedMultiplier = 0;
  bool skipTutorial = false, musicEnabledDefault = false, dailyLoginEnabled = false, dailyQuestsEnabled = false,
       dailyOffersEnabled = false, idleEarningsEnabled = false, dailyLoginAutoClose = false,
       reopenDailyModeOnFail = false, isAppRaterEnabled = false;

  // The program and its services.
  std::optional<std::string> latestAppVersion;
  bool enableUnloadUnusedAsset = false, enableGarbageCollection = false, hasBrennetConfiguration = false,
       hasBrennetLiveOpsCalendar = false;
  float StoreCut = 0;
  OrvellLogLevel LogLevel = OrvellLogLevel::DEBUG;
  AuthorizationTypeEnum authorizationType = AuthorizationTypeEnum::AutoWithSession;
  int sessionCountToAuthorize = 0;

  // Nothing in the game reads these.
  int startingWave = 0, stagePreDownloadLimit = 0, mediationType = 0;
  bool gainLevelsAndChests = false, dpsTest = false, forceUpdate = false, blockFeaturesWhenOffline = false,
       shouldShowTracking = false, registerForRemoteNotifications = false;
  std::optional<std::string> latestVersion;

  // Configuration of single features, each a JSON text. ReadConfig turns it into the type named beside it.
  std::optional<std::string> simConfigJson;                            // RemoteConfigData: the economy
  std::optional<std::string> wallConfig, spellConfig, heroShopConfig;  // RemoteWallConfigData and so on
  std::optional<std::string> featureConfig, featurePriorityConfig;     // RemoteFeatureConfigData, …PriorityData
  std::optional<std::string> enchantedChestConfig, blueprintConfig;  // RemoteEnchantedChestData, RemoteBlueprintConfig
  std::optional<std::string> dailyOfferConfig, remoteOfferConfig, stageOfferConfig, piggyBankConfig, iapGiftConfig,
      rouletteConfig, bossRushConfig, weeklyQuestsConfig, achievementsConfig, newbieQuestConfig, snitchConfig,
      dailyLoginRewards, dailyQuestJson, dailyQuestChestRewardsJson, discordRewardJson;

  // Identities and keys of the services.
  AdUnitDetails brennetSdkAdUnits;
  orvell::GameAnalyticsKeys GameAnalyticsKeys;
  std::optional<std::string> clientId, clientSecret, serverSecret, AppleStoreId;
  OrvellPlatformSpecificString GADApplicationIdentifier;
  engine::List<OrvellPlatformSpecificString> portfolioAdUnits = engine::List<OrvellPlatformSpecificString>::New();
  engine::List<UserPropertyData> DefaultUserProperties = engine::List<UserPropertyData>::New();
  engine::List<std::string> alternateIconPaths = engine::List<std::string>::New(),
                            alternateIconNames = engine::List<std::string>::New();
  engine::List<ReachLevelEvent> ReachLevelEvents = engine::List<ReachLevelEvent>::New();
  engine::List<ReachDayEvent> ReachDayEvents = engine::List<ReachDayEvent>::New();
  engine::List<ConfigDetails> DebugOverrideValues = engine::List<ConfigDetails>::New();

  bool ParseFromCsv(const std::optional<std::string>& csvFile);  // service keys; false when nothing was read
  bool Validate() const;                                         // reports what is missing to the log
  void SetReachLevelEvents(const ReachLevelEventsData& data);

  RECORD(OrvellFrameworkSettings, intMetaLevelUpEnabled, intMetaLevelUpFreq, intEndgameContinueEnabled,
         intEndgameContinueFreq, intLuckyChestEnabled, intLuckyChestFreq, intGplayLevelUpEnabled, intGplayLevelUpFreq,
         reviveRewardedMaxAttempt, reviveRewardedCooldown, smallChestRewardedMaxAttempt, smallChestRewardedCooldown,
         megaChestRewardedMaxAttempt, megaChestRewardedCooldown, energyGemMaxAttempt, energyGemCooldown,
         energyRewardedMaxAttempt, energyRewardedCooldown, goldFreeMaxAttempt, goldFreeCooldown, goldRewardedMaxAttempt,
         goldRewardedCooldown, rerollRewardedMaxAttempt, rerollRewardedCooldown, rerollResetAttemptEachGame,
         smallHeroChestRewardedMaxAttempt, smallHeroChestRewardedCooldown, snitchRewardedMaxAttempt,
         snitchRewardedCooldown, adQuestRewardedMaxAttempt, adQuestRewardedCooldown, isBannerEnabled,
         (storeGold1GemPrice, Within(1, 1e6f)), (storeGold2GemPrice, Within(1, 1e6f)),
         (storeGold3GemPrice, Within(1, 1e6f)), storeGold1DealAmount, storeGold2DealAmount, storeGold3DealAmount,
         (smallChestChance, Within(0, 100)), (mediumChestChance, Within(0, 100)), (baseLootRadius, Within(1, 1000)),
         (globalMovementSpeed, Within(25, 400)), (enemyMovementSpeed, Within(25, 400)),
         (bossMovementSpeed, Within(25, 400)), (bossDamageMultiplier, Within(0, 10000)),
         (bossHealthMultiplier, Within(1, 10000)), (eliteMovementSpeed, Within(25, 400)),
         (playerMovementSpeed, Within(25, 400)), (evolveDamageMultiplier, Within(50, 1000)),
         (firstWaveHpModifier, Within(1, 10000)), (weaponSkillDamageMultiplier, Within(50, 1000)), startingWave,
         gainLevelsAndChests, swipeSpeedMultiplier, skipTutorial, dpsTest, enableUnloadUnusedAsset,
         enableGarbageCollection, unloadAndGCBeforeRewarded, blockFeaturesWhenOffline, stagePreDownloadLimit,
         forceUpdate, latestVersion, highestPurchaseDayLimit, musicEnabledDefault, initialSkill, maxPermaLevel,
         statsDisplayType, ultiOnDoubleTap, ultiDamageMultiplier, bossRushUltiDamageMultiplier, gemPurchaseBonus,
         enchantedIsRed, storeOpensAtTop, storeResetOnClose, (interstitialChance, Within(0, 100)), replayUnlockStage,
         (minEnemySpawnDistance, Within(5, 100)), (maxEnemySpawnDistance, Within(5, 100)),
         (stage1EnforcerStrength, Remote("Stage1EnforcerStrength")),
         (stage1BossEnforcerMultiplier, Remote("Stage1BossEnforcerMultiplier")), simConfigJson, dailyOfferConfig,
         remoteOfferConfig, stageOfferConfig, piggyBankConfig, stageOfferStartFromBeginning, wallConfig, spellConfig,
         featureConfig, featurePriorityConfig, iapGiftConfig, enchantedChestConfig, rouletteConfig, bossRushConfig,
         weeklyQuestsConfig, achievementsConfig, heroShopConfig, newbieQuestConfig, snitchConfig, blueprintConfig,
         (tenGemChestDiscount, Within(0, 99)), (directXpGainAmount, Within(0, 100)),
         (firstStageDirectXpGainAmount, Within(0, 100)), (cameraDistance, Within(15, 100)), limitEnemyDamageScaling,
         (enemyDamageLimitMultiplier, Within(0, 10000)), (gameSpeedMultiplier, Within(25, 400)),
         (hordeSize, Within(1, 1e5f)), (hordeSpeedMultiplier, Within(25, 400)), bossHealthBarInUI, dailyLoginResetHour,
         dailyLoginAutoClose, dailyLoginRewards, (dailyOffersEnabled, Remote("idleEarningsEnabled")),
         idleEarningsEnabled, dailyQuestsEnabled, dailyLoginEnabled, nightGuardRewardedMaxAttempt,
         nightGuardGemMaxAttempt, forceReviveToken, (reviveTime, Within(1, 600)),
         (randomEncounterChance, Within(0, 100)), dailyQuestResetHour, dailyQuestJson, dailyQuestChestRewardsJson,
         discordRewardJson, salvageAllTriggerCount, salvageAllTriggerCountAfterSalvage, salvageAllShowLimit,
         reopenDailyModeOnFail, (brennetSdkAdUnits, Local()), (brennetAutoShowBanner, Remote("autoShowBanner")),
         timeBeforeFirstInterstitial, interstitialFrequency, maxGameCountForInterstitial,
         delayBetweenRewardedVideoAndInterstitial, levelsBeforeFirstInterstitial, isAdsEnabled, mediationType,
         (GameAnalyticsKeys, Local(), Required()), StoreCut, (DefaultUserProperties, Local()), shouldShowTracking,
         (alternateIconPaths, Local()), (alternateIconNames, Local()), (clientId, Local()), (clientSecret, Local()),
         (serverSecret, Local()), (portfolioAdUnits, Local()), hasBrennetConfiguration, hasBrennetLiveOpsCalendar,
         (AppleStoreId, Local(), RequiredText(), OnlyIOS()), (GADApplicationIdentifier, Local(), RequiredText()),
         latestAppVersion, (LogLevel, Local()), (ReachLevelEvents, Local()), (ReachDayEvents, Local()),
         (authorizationType, Remote("AuthorizationType")), (sessionCountToAuthorize, Remote("SessionCountToAuthorize")),
         (registerForRemoteNotifications, Local()), (firstRatingThreshold, Remote("FirstRatingThreshold")),
         (appRaterPostponeCooldownInSeconds, Remote("AppRaterPostponeCooldownInSeconds")),
         (appRaterMinimumNumberOfGamesPlayed, Remote("AppRaterMinimumNumberOfGamesPlayed")),
         (isAppRaterEnabled, Remote("IsAppRaterEnabled")), (DebugOverrideValues, Local()),
         (isAudioResetEnabled, Remote("IsAudioResetEnabled")))

 private:
  void ParseAnalytics(const std::vector<GameKeysData>& rows);
  void ParseGAD(const std::vector<GameKeysData>& rows);
};

// Reads a configuration text. If it is absent or empty, the default values remain.
template <class T>
T ReadConfig(const std::optional<std::string>& text) {
  return engine::FromJsonText<T>(text.value_or(""));
}

}  // namespace orvell
