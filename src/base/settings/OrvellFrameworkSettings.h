#pragma once
#include <optional>
#include <string>

#include "base/settings/RemoteConfigBinding.h"
#include "base/settings/SettingsTypes.h"
#include "base/settings/SettingsValidation.h"
#include "engine/data/Record.h"

namespace orvell {

// All settings of the framework and the game. These are the defaults in code; the file assets/settings/framework.json
// replaces some, and the remote configuration others, by key and while the game runs.
class OrvellFrameworkSettings {
 public:
  static const char* const kDailyLoginRewards;

  // Interstitial ads: a switch and the seconds between two for each occasion.
  bool intMetaLevelUpEnabled = false;      // interstitial after a meta level-up is switched on
  int intMetaLevelUpFreq = 120;            // seconds between two meta level-up interstitials
  bool intEndgameContinueEnabled = false;  // interstitial on continuing from the end-of-run screen is switched on
  int intEndgameContinueFreq = 120;        // seconds between two end-of-run interstitials
  bool intLuckyChestEnabled = false;       // interstitial on the lucky chest is switched on
  int intLuckyChestFreq = 120;             // seconds between two lucky-chest interstitials
  bool intGplayLevelUpEnabled = false;     // interstitial after an in-run level-up is switched on
  int intGplayLevelUpFreq = 120;           // seconds between two in-run level-up interstitials

  // Rewarded ads: attempts and their return.
  int reviveRewardedMaxAttempt = 5;
  int reviveRewardedCooldown = 10;
  int smallChestRewardedMaxAttempt = 1;
  int smallChestRewardedCooldown = 1800;
  int megaChestRewardedMaxAttempt = 0;
  int megaChestRewardedCooldown = 3600;
  int energyGemMaxAttempt = 5;
  int energyGemCooldown = 10;
  int energyRewardedMaxAttempt = 5;
  int energyRewardedCooldown = 10;
  int goldFreeMaxAttempt = 1;
  int goldFreeCooldown = 3600;
  int goldRewardedMaxAttempt = 2;
  int goldRewardedCooldown = 3600;
  int rerollRewardedMaxAttempt = 2;
  int rerollRewardedCooldown = 10000;
  bool rerollResetAttemptEachGame = true;  // the reroll attempts are full again at every run
  int smallHeroChestRewardedMaxAttempt = 1;
  int smallHeroChestRewardedCooldown = 3600;
  int snitchRewardedMaxAttempt = 1;
  int snitchRewardedCooldown = 3600;
  int adQuestRewardedMaxAttempt = 1;
  int adQuestRewardedCooldown = 3600;

  // Banner and gold packs.
  bool isBannerEnabled = false;   // the banner ad is shown together with the run screen and hidden when the run ends
  int storeGold1GemPrice = 50;    // gem price of the first gold pack (store and mini shop)
  int storeGold2GemPrice = 100;   // gem price of the second gold pack
  int storeGold3GemPrice = 200;   // gem price of the third gold pack
  int storeGold1DealAmount = 0;   // deal figure shown on the first gold pack through the text "ui_store_dealDesc"
  int storeGold2DealAmount = 10;  // the same for the second gold pack
  int storeGold3DealAmount = 25;  // the same for the third gold pack

  // Run tuning, mostly in percent.
  int smallChestChance = 55;
  int mediumChestChance = 25;
  float baseLootRadius = 100;  // percent of the base pick-up radius of 50 world units, before talent and gear bonuses
  float globalMovementSpeed = 125;     // percent applied to the speed of the player and of every enemy
  float enemyMovementSpeed = 100;      // percent applied to every enemy's speed
  float bossMovementSpeed = 100;       // percent applied in addition to a boss's speed
  float bossDamageMultiplier = 100;    // percent applied to a spawned boss's damage
  float bossHealthMultiplier = 100;    // percent applied to a spawned boss's health
  float eliteMovementSpeed = 100;      // percent applied in addition to an elite enemy's speed
  float playerMovementSpeed = 100;     // percent applied to the player's speed
  float evolveDamageMultiplier = 100;  // percent damage of evolved skills
  float firstWaveHpModifier = 200;
  float weaponSkillDamageMultiplier = 200;  // percent applied to the starting weapon skill's damage
  int startingWave = 0;
  bool gainLevelsAndChests = false;
  float swipeSpeedMultiplier = 1;  // factor on the release speed of a menu panel swipe
  bool skipTutorial = false;       // true
  bool dpsTest = false;

  // Memory and account.
  bool enableUnloadUnusedAsset = false;
  bool enableGarbageCollection = false;
  bool unloadAndGCBeforeRewarded = true;
  bool blockFeaturesWhenOffline = true;
  int stagePreDownloadLimit = 2;
  bool forceUpdate = true;
  std::optional<std::string> latestVersion = "2.2.4";
  int highestPurchaseDayLimit = 10;  // days for which a purchase counts towards the highest recent purchase price

  // Play and interface.
  bool musicEnabledDefault = false;
  std::optional<std::string> initialSkill = "FROSTBOLT";
  int maxPermaLevel = 0;                        // number of talent groups, the rows of permanent upgrades
  std::optional<std::string> statsDisplayType;  // name of the statistics display type
  bool ultiOnDoubleTap = true;                  // the ultimate is also fired by a double tap
  float ultiDamageMultiplier = 100;             // percent applied to the damage of the hero's ultimate
  float bossRushUltiDamageMultiplier = 100;     // percent term of the ultimate's damage in boss rush waves
  bool gemPurchaseBonus = false;
  bool enchantedIsRed = false;     // the enchanted chest uses its red artwork
  bool storeOpensAtTop = false;    // the store scrolls to its top whenever it opens
  bool storeResetOnClose = false;  // the store returns to its first tab when it closes
  int interstitialChance = 10;
  int replayUnlockStage = 2;
  int minEnemySpawnDistance = 18;         // inner radius of the enemy spawn ring, world units
  int maxEnemySpawnDistance = 30;         // outer radius of the enemy spawn ring, world units
  int stage1EnforcerStrength = 10;        // exponent of the difficulty enforcer on the first stage
  int stage1BossEnforcerMultiplier = 30;  // percent applied to the enforcer term of boss waves on the first stage

  // Feature configurations: JSON texts, parsed by their readers.
  std::optional<std::string> simConfigJson;          // RemoteConfigData, the main remote configuration model
  std::optional<std::string> dailyOfferConfig;       // RemoteDailyOfferData (daily offers)
  std::optional<std::string> remoteOfferConfig;      // RemoteOfferConfig (remotely configured offers)
  std::optional<std::string> stageOfferConfig;       // RemoteStageOffersData (stage offers)
  std::optional<std::string> piggyBankConfig;        // PiggyBankData (piggy bank)
  bool stageOfferStartFromBeginning = false;         // not JSON
  std::optional<std::string> wallConfig;             // RemoteWallConfigData
  std::optional<std::string> spellConfig;            // RemoteSpellConfigData
  std::optional<std::string> featureConfig;          // RemoteFeatureConfigData
  std::optional<std::string> featurePriorityConfig;  // RemoteFeaturePriorityData
  std::optional<std::string> iapGiftConfig;          // RemoteIapGiftData (purchase gifts)
  std::optional<std::string> enchantedChestConfig;   // RemoteEnchantedChestData (enchanted chest)
  std::optional<std::string> rouletteConfig;         // RemoteRouletteData (roulette
  std::optional<std::string> bossRushConfig;         // RemoteBossRushData (boss rush)
  std::optional<std::string> weeklyQuestsConfig;     // RemoteWeeklyQuestsData (weekly quests)
  std::optional<std::string> achievementsConfig;     // RemoteAchievementsData (achievements)
  std::optional<std::string> heroShopConfig;         // RemoteHeroShopData (hero shop,
  std::optional<std::string> newbieQuestConfig;      // RemoteNewbieQuestData (seven-day newbie quests)
  std::optional<std::string> snitchConfig;           // RemoteSnitchData (snitch)
  std::optional<std::string> blueprintConfig;        // RemoteBlueprintConfig (blueprints,

  // Run and meta tuning.
  float tenGemChestDiscount = 10;  // percent discount when ten chests are bought with gems
  float directXpGainAmount = 0;
  float firstStageDirectXpGainAmount = 30;
  float cameraDistance = 30;  // distance of the run camera from the play plane
  bool limitEnemyDamageScaling = true;
  float enemyDamageLimitMultiplier = 100;  // percent used by that cap
  float gameSpeedMultiplier = 100;         // percent speed of a run
  int hordeSize = 3000;                    // enemy count of a horde wave
  float hordeSpeedMultiplier = 100;        // percent applied to the speed of horde enemies
  bool bossHealthBarInUI = true;

  // Daily features.
  int dailyLoginResetHour = 24;      // hours after the start of the server day at which the daily login rolls over
  bool dailyLoginAutoClose = false;  // the daily login popup closes by itself when nothing can be claimed
  std::optional<std::string> dailyLoginRewards = kDailyLoginRewards;
  bool dailyOffersEnabled = false;   // daily offers switch
  bool idleEarningsEnabled = false;  // idle earnings switch
  bool dailyQuestsEnabled = false;   // daily quests switch
  bool dailyLoginEnabled = false;    // daily login switch
  int nightGuardRewardedMaxAttempt = 1;
  int nightGuardGemMaxAttempt = 3;

  // Revive, encounters, quests, salvage.
  bool forceReviveToken = true;  // while the player holds enough revive tokens, the revive for an ad is not offered
  int reviveTime = 10;           // seconds of the revive countdown
  int randomEncounterChance = 25;
  int dailyQuestResetHour = 6;  // hour of the server day at which the daily quests roll over
  std::optional<std::string> dailyQuestJson = "";
  std::optional<std::string> dailyQuestChestRewardsJson = "";
  std::optional<std::string> discordRewardJson = "";
  int salvageAllTriggerCount = 3;                   // triggers after which the salvage-all popup shows
  int salvageAllTriggerCountAfterSalvage = 999999;  // the same once the player has salvaged gear
  int salvageAllShowLimit = 2;                      // how often the salvage-all popup may show in all
  bool reopenDailyModeOnFail = false;  // a failed daily-mode run reopens the daily mode popup (a won one always does)

  // Ad pacing.
  AdUnitDetails brennetSdkAdUnits;         // ad units handed to the ad mediation of the services SDK
  bool brennetAutoShowBanner = true;       // the ad mediation shows the banner by itself
  float timeBeforeFirstInterstitial = 10;  // seconds of app time before the first interstitial
  float interstitialFrequency = 20;        // minimum seconds between two interstitials
  int maxGameCountForInterstitial = 2;     // games after which an interstitial may follow a recent rewarded ad
  float delayBetweenRewardedVideoAndInterstitial = 5;  // seconds after a rewarded ad before an interstitial
  int levelsBeforeFirstInterstitial = 0;               // games before the first interstitial
  bool isAdsEnabled = true;                            // banner and interstitial ads are shown only while true
  int mediationType = 0;

  // Analytics and icons.
  orvell::GameAnalyticsKeys
      GameAnalyticsKeys;   // game key and secret key of the design-event analytics service, per platform
  float StoreCut = 0.85f;  // share of a purchase's price that is reported to analytics as revenue (price x value)
  engine::List<UserPropertyData> DefaultUserProperties = engine::List<UserPropertyData>::New();
  bool shouldShowTracking = true;
  engine::List<std::string> alternateIconPaths = engine::List<std::string>::New();
  engine::List<std::string> alternateIconNames = engine::List<std::string>::New();

  // Identities of the services, version, log.
  std::optional<std::string> clientId;      // client id of the app at the publisher's services
  std::optional<std::string> clientSecret;  // client secret of the app, a session parameter of the services SDK
  std::optional<std::string> serverSecret;
  engine::List<OrvellPlatformSpecificString> portfolioAdUnits = engine::List<OrvellPlatformSpecificString>::New();
  bool hasBrennetConfiguration = true;
  bool hasBrennetLiveOpsCalendar = false;   // the framework fetches the event calendar during start-up
  std::optional<std::string> AppleStoreId;  // id of the app in the iOS app store
  OrvellPlatformSpecificString GADApplicationIdentifier;
  std::optional<std::string> latestAppVersion = "0.0.0";  // newest app version
  OrvellLogLevel LogLevel = OrvellLogLevel::DEBUG;  // level of the framework log, applied when the framework starts
  engine::List<ReachLevelEvent> ReachLevelEvents = engine::List<ReachLevelEvent>::New();  // level milestones
  engine::List<ReachDayEvent> ReachDayEvents = engine::List<ReachDayEvent>::New();        // day milestones

  // Notifications, rating, overrides, audio.
  AuthorizationTypeEnum authorizationType = AuthorizationTypeEnum::AutoWithSession;
  int sessionCountToAuthorize = 2;  // sessions before the automatic permission request
  bool registerForRemoteNotifications = false;
  int firstRatingThreshold = 1;                 // rating checks counted before the first rating prompt may show
  int appRaterPostponeCooldownInSeconds = 300;  // seconds before a postponed rating prompt may show again
  int appRaterMinimumNumberOfGamesPlayed = 5;   // rating checks counted before a further rating prompt may show
  bool isAppRaterEnabled = true;                // the rating prompt is switched on
  engine::List<ConfigDetails> DebugOverrideValues = engine::List<ConfigDetails>::New();
  bool isAudioResetEnabled = false;  // the ad service resets the audio after an interstitial or a rewarded ad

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
         storeGold1GemPrice, storeGold2GemPrice, storeGold3GemPrice, storeGold1DealAmount, storeGold2DealAmount,
         storeGold3DealAmount, smallChestChance, mediumChestChance, baseLootRadius, globalMovementSpeed,
         enemyMovementSpeed, bossMovementSpeed, bossDamageMultiplier, bossHealthMultiplier, eliteMovementSpeed,
         playerMovementSpeed, evolveDamageMultiplier, firstWaveHpModifier, weaponSkillDamageMultiplier, startingWave,
         gainLevelsAndChests, swipeSpeedMultiplier, skipTutorial, dpsTest, enableUnloadUnusedAsset,
         enableGarbageCollection, unloadAndGCBeforeRewarded, blockFeaturesWhenOffline, stagePreDownloadLimit,
         forceUpdate, latestVersion, highestPurchaseDayLimit, musicEnabledDefault, initialSkill, maxPermaLevel,
         statsDisplayType, ultiOnDoubleTap, ultiDamageMultiplier, bossRushUltiDamageMultiplier, gemPurchaseBonus,
         enchantedIsRed, storeOpensAtTop, storeResetOnClose, interstitialChance, replayUnlockStage,
         minEnemySpawnDistance, maxEnemySpawnDistance, (stage1EnforcerStrength, Remote("Stage1EnforcerStrength")),
         (stage1BossEnforcerMultiplier, Remote("Stage1BossEnforcerMultiplier")), simConfigJson, dailyOfferConfig,
         remoteOfferConfig, stageOfferConfig, piggyBankConfig, stageOfferStartFromBeginning, wallConfig, spellConfig,
         featureConfig, featurePriorityConfig, iapGiftConfig, enchantedChestConfig, rouletteConfig, bossRushConfig,
         weeklyQuestsConfig, achievementsConfig, heroShopConfig, newbieQuestConfig, snitchConfig, blueprintConfig,
         tenGemChestDiscount, directXpGainAmount, firstStageDirectXpGainAmount, cameraDistance, limitEnemyDamageScaling,
         enemyDamageLimitMultiplier, gameSpeedMultiplier, hordeSize, hordeSpeedMultiplier, bossHealthBarInUI,
         dailyLoginResetHour, dailyLoginAutoClose, dailyLoginRewards,
         (dailyOffersEnabled, Remote("idleEarningsEnabled")), idleEarningsEnabled, dailyQuestsEnabled,
         dailyLoginEnabled, nightGuardRewardedMaxAttempt, nightGuardGemMaxAttempt, forceReviveToken, reviveTime,
         randomEncounterChance, dailyQuestResetHour, dailyQuestJson, dailyQuestChestRewardsJson, discordRewardJson,
         salvageAllTriggerCount, salvageAllTriggerCountAfterSalvage, salvageAllShowLimit, reopenDailyModeOnFail,
         (brennetSdkAdUnits, Local()), (brennetAutoShowBanner, Remote("autoShowBanner")), timeBeforeFirstInterstitial,
         interstitialFrequency, maxGameCountForInterstitial, delayBetweenRewardedVideoAndInterstitial,
         levelsBeforeFirstInterstitial, isAdsEnabled, mediationType, (GameAnalyticsKeys, Local(), Required()), StoreCut,
         (DefaultUserProperties, Local()), shouldShowTracking, (alternateIconPaths, Local()),
         (alternateIconNames, Local()), (clientId, Local()), (clientSecret, Local()), (serverSecret, Local()),
         (portfolioAdUnits, Local()), hasBrennetConfiguration, hasBrennetLiveOpsCalendar,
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

}  // namespace orvell
