/*
 * Plays the same short boss rush under one rule after another and compares the notes with those
 * kept from before. Begin() writes the save and fixes the numbers of the stage, then Fight() steps
 * through the waves while the chronicle watches. The fight without a rule has to be told first, as
 * the others are told by their difference from it.
 */
#include "engine/content/Assets.h"
#include "player/config/StageData.h"
#include "player/progress/BossRushData.h"
#include "run/chronicle/ChronicleRun.h"
#include "run/spells/SpellTrial.h"
#include "run/waves/Waves.h"

namespace {

// The daily boss rush: the boss, its company, and the effect of each rule.
class BossRushChronicleTest : public ChronicleRun {
 protected:
  BossRushChronicleTest() : ChronicleRun("boss-rush") { Play(); }

  // Extreme runs have a rule; and no designer changes how strong who is.
  void Begin(GameplayDebuff rule) {
    CloseAndStartAgain();
    // The save has to name mode, stage and rule before ChronicleRun::Begin() starts the run; stage
    // and boss are replaced after it, in the state of the run that has begun.
    Saved<GameStateSaveData>().Abort();
    Saved<GameStateSaveData>().dailyModeType = DailyModeType::BossRush;
    BossRushData::difficulty = 1;
    auto& day = Saved<BossRushData>();
    day.stage = 10, day.savedAp = 10;
    day.buff = GameplayBuff::None, day.debuff = rule;
    day.remoteData->extreme = {.xpGainCurve = {1, 0.6f, 0.3f, 0.2f},
                              .directXpGainAmount = 50,
                              .cageStartingScale = 2,
                              .cageTargetScale = 1,
                              .cageShrinkEndTime = 8000,
                              .enrageEndTime = 8000,
                              .damageMultiplier = 0.1f,
                              .hpMultiplier = 0.1f,
                              .bossDamageMultiplier = 2,
                              .bossHpMultiplier = 4,
                              .bossBasicAttackCdMultiplier = 0.5f,
                              .reviveCount = 1};
    ChronicleRun::Begin();
    company = engine::Assets::Load<EnemyDataSO>("enemies/kinds/walker");
    *company->GetData() = *Kind("walker");
    ChapterWaveData wave;
    wave.enemies = {"enemies/kinds/walker"}, wave.enemyCount = {12};
    // Works on a copy, so the stage data that the state held before stays as it was.
    const auto stage = std::make_shared<StageData>(*state.stageData().value);
    stage->stageWaveData = {wave, wave, wave, wave};
    stage->countMultiplier = stage->healthMultiplier = stage->damageMultiplier = 1;
    state.ReplaceStageData(stage);
    state.ReplaceMegaBossData(Definition("Boss", EnemyType::BOSS));
  }

  // Sets the last active time to now as well, so that time is counted from the start of this wave.
  void GoTo(int wave) {
    state.ReplaceWave(wave);
    state.stateEntity()->ReplaceLastActiveTime(state.time().value);
  }

  // First the boss appears, then its company; some of them die.
  void Fight(GameplayDebuff rule) {
    const bool isUsual = rule == GameplayDebuff::None;
    Begin(rule);
    Tell(engine::EnumName(rule), isUsual ? "" : "None", 2, [&] {
      // Waves are let go for this fight only, and held again once it has been told.
      Waves::areHeld = false;
      GoTo(0);
      GoOn(3);
      GoTo(1);
      GoOn(1);
      GoTo(2);
      GoOn(1);
      SpellTrial::Arm(SkillType::FROSTBOLT, 5);
    });
    Waves::areHeld = true;
  }

  std::shared_ptr<const EnemyDataSO> company;
};

TEST_F(BossRushChronicleTest, GoesOnAsBefore) {
  Fight(GameplayDebuff::None);
  for (int i = 0; i < static_cast<int>(GameplayDebuff::count); i++) Fight(static_cast<GameplayDebuff>(i));
  chronicle.ExpectAsBefore();
}

}  // namespace
