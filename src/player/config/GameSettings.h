#pragma once
#include <memory>

#include "engine/core/Task.h"
#include "player/config/IngameAssetRefs.h"
#include "player/config/StageData.h"
#include "player/heroes/HeroSettings.h"
#include "player/items/ItemSettings.h"
#include "player/progress/TalentsData.h"
#include "player/skills/Buffs.h"
#include "player/skills/SkillData.h"

// What designers set for the whole game. Heroes and items have files of their own, which belong to it.
struct GameSettings {
  engine::AssetRef gameScene, uiScene, emptyScene;  // a run, the menu, and what is between any two scenes
  engine::List<engine::AssetRef> SkillDataRefs, EvolveSkillDataRefs, PassiveSkillDataRefs;  // the data of all skills
  HeroSettings heroSettings;
  ItemSettings itemSettings;
  SkillSettings skillSettings;
  IngameAssetRefs ingameAssetRefs;
  engine::List<engine::AssetRef> stageDataRefs;  // a StageData for each stage
  engine::AssetRef tutorialStageDataRef;
  engine::List<MajorTalent> majorTalents;  // in the order of their groups
  engine::Map<TalentType, engine::AssetRef> talentSpriteRefs;
  engine::Map<GameplayBuff, engine::AssetRef> gameplayBuffRefs;
  engine::Map<GameplayDebuff, engine::AssetRef> gameplayDebuffRefs;
  engine::Map<BuffType, engine::AssetRef> buffRefs;

  // Enemies (EnemyDataSO) that any stage can have.
  engine::AssetRef swarmRef, guardianRef, megaBossRef;
  // Things that a run shows besides its entities.
  engine::AssetRef swarmAlertRef, floatingTextRef, deathEffectRef, eliteDeathEffectRef, containerExplosionRef,
      enemyChargeRef, smashTargetRef, enemyHealthBarRef, eliteRange4Effect1VisualRef, eliteRange4Effect2VisualRef,
      trackerRef;
  // Templates that menus copy many times.
  engine::AssetRef uiItemRef, weeklyMiniChestRef, blackMarketCardRef, buffInfoRef, stageOfferItemContainerRef,
      uiRewardItemChestRef, uiRewardItemRef, currencyShopItemRef, newbieMiniChestRef, newbieQuestCardRef,
      rewardMeterItemRef, uiRewardItemRouletteInfoRef, loadingImageRef;

  int GetStageCount() const { return stageDataRefs.Count(); }
  engine::Task<std::shared_ptr<const StageData>> GetStageData(int stage) const;
  engine::Task<std::shared_ptr<const StageData>> GetTutorialStageData() const;

  static engine::Task<std::shared_ptr<const GameSettings>> Load();
  static std::shared_ptr<const GameSettings> LoadShipped();

  RECORD(GameSettings, gameScene, uiScene, emptyScene, SkillDataRefs, EvolveSkillDataRefs, PassiveSkillDataRefs,
         skillSettings, ingameAssetRefs, stageDataRefs, tutorialStageDataRef, majorTalents, talentSpriteRefs,
         gameplayBuffRefs, gameplayDebuffRefs, buffRefs, swarmRef, guardianRef, megaBossRef, swarmAlertRef,
         floatingTextRef, deathEffectRef, eliteDeathEffectRef, containerExplosionRef, enemyChargeRef, smashTargetRef,
         enemyHealthBarRef, eliteRange4Effect1VisualRef, eliteRange4Effect2VisualRef, trackerRef, uiItemRef,
         weeklyMiniChestRef, blackMarketCardRef, buffInfoRef, stageOfferItemContainerRef, uiRewardItemChestRef,
         uiRewardItemRef, currencyShopItemRef, newbieMiniChestRef, newbieQuestCardRef, rewardMeterItemRef,
         uiRewardItemRouletteInfoRef, loadingImageRef)
};
