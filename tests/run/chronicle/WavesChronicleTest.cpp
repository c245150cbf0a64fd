/*
 * Sends waves of each kind and tells what comes, first on stage 1, then after leaving and coming
 * back, then on stage 9, and at last moves the hero along a corridor of stage 4. One wave object
 * is changed from step to step, so each step has to clear the flags of the one before.
 */
#include "engine/content/Assets.h"
#include "engine/physics/Body.h"
#include "player/config/StageData.h"
#include "player/progress/StageProgressData.h"
#include "run/chronicle/ChronicleRun.h"
#include "run/waves/Waves.h"

using engine::AssetRef;
using engine::EnumName;

namespace {

// Each way in which a wave comes, on open ground and between walls.
class WavesChronicleTest : public ChronicleRun {
 protected:
  WavesChronicleTest() : ChronicleRun("waves") {}

  // Tells the first wave of a run with two.
  void Come(const std::string& name, const std::string& like, const ChapterWaveData& wave, float seconds = 3) {
    Tell(ground + name, like.empty() ? "" : ground + like, seconds, [&] {
      // A copy, so that the waves and multipliers set here don't change the stage data that was
      // there before.
      const auto stage = std::make_shared<StageData>(*state.stageData().value);
      stage->stageWaveData = {wave, wave};
      stage->countMultiplier = 1.2f, stage->healthMultiplier = 1.5f, stage->damageMultiplier = 2;
      state.ReplaceStageData(stage);
      // Let go only here and held again after the telling, so that no further wave mixes into the
      // next one.
      Waves::areHeld = false;
      state.waveEntity()->isNoSpawnWave(false);
      state.ReplaceWave(0);
    });
    Waves::areHeld = true;
  }

  void GoTo(int stage) {
    Saved<StageProgressData>().UnlockAllStages();
    Saved<StageProgressData>().TryChangeCurrentStage(stage);
    Begin();
  }

  void FightOn(int stage, const std::string& name) {
    ground = name;
    chronicle.Begin(ground + "the beginning");
    GoTo(stage);
    chronicle.End();
    for (const char* each : {"walker", "heavy", "elite-wolf", "boss-moai"}) {  // as no designer changes them
      // The data is overwritten in place, and `kinds` holds on to it for the rest of the test,
      // since the waves below name these kinds by path only.
      kinds.push_back(engine::Assets::Load<EnemyDataSO>(std::string("enemies/kinds/") + each));
      const EnemyType type = kinds.back()->GetData()->type;
      *kinds.back()->GetData() = *Kind(each);
      kinds.back()->GetData()->baseDamage = 0;  // stages multiply it
      // The fixed kind replaced the type as well; only a boss gets his own back.
      if (type == EnemyType::BOSS) kinds.back()->GetData()->type = type;
    }
    ChapterWaveData wave;
    // Counts go with the enemies by position: 20 walkers and 5 heavy ones.
    wave.enemies = {"enemies/kinds/walker", "enemies/kinds/heavy"}, wave.enemyCount = {20, 5}, wave.duration = 20;
    wave.countMultiplier = 1.1f, wave.healthMultiplier = 0.3f, wave.damageMultiplier = 3;
    wave.crowdHealth = 0.5f, wave.crowdDamage = 0.7f;
    Come("a usual wave", "", wave);
    wave.elites = {"enemies/kinds/elite-wolf"}, wave.isElite = true;
    Come("elites", "a usual wave", wave);
    wave.elites.Clear(), wave.isElite = false, wave.isHorde = true;
    orvell::OrvellFramework::Settings().hordeSize = 60;
    // Relies on AROUND being way 0 and ROWS the last one: the first is told on its own, and the
    // others name it as what they are like.
    for (int i = 0; i <= static_cast<int>(HordeWay::ROWS); i++) {
      const auto way = static_cast<HordeWay>(i);
      wave.hordeData = {.from = way, .gap = way == HordeWay::RING ? 60.0f : 4, .width = 20, .burst = 30, .every = 1};
      Come("a horde " + EnumName(way), i == 0 ? "" : "a horde AROUND", wave);
    }
    wave.isHorde = false, wave.preElite = true;
    Come("before elites", "a usual wave", wave);
    wave.preElite = false, wave.isBoss = wave.isFirstMilestone = true;
    wave.enemies = {"enemies/kinds/boss-moai", "enemies/kinds/walker"}, wave.enemyCount = {1, 8};
    wave.company = {.count = 8, .health = 0.5f, .speed = 0.5f, .seconds = 3};
    Come("a boss", "", wave, 5);
  }

  // The hero walks far along a corridor and back.
  void FollowWalls(int stage) {
    GoTo(stage);
    // Four jumps each: 30 at a time up, then 60 at a time down, which aims 120 beyond the start on
    // the other side.
    for (const float way : {120.0f, -240.0f}) {
      Tell(way > 0 ? "far along a corridor" : "and back", "", 1, [&] {
        for (int i = 0; i < 4; i++) {
          engine::Body& body = *hero().rigidbody().value;
          body.SetPosition(body.Position() + engine::Vec2(0, way / 4));
          GoOn(0.1f);
        }
      });
    }
  }

  // The player leaves in the middle of a fight and comes back.
  void GoOnWithIt() {
    int left = 0;
    for (GameEntity* each : game.GetGroup(GameMatcher::Minion).All()) {  // moves some away from where the cage will be
      if (left++ % 2 == 0) each->ReplacePosition(each->position().value + engine::Vec3(0, 40, 0));
    }
    // No Abort here, unlike between the stages: the saved run has to be there to come back to.
    CloseAndStartAgain();
    chronicle.Begin("the same when he is back");
    Begin();
    chronicle.End();
  }

  std::string ground;
  std::vector<std::shared_ptr<const EnemyDataSO>> kinds;
};

TEST_F(WavesChronicleTest, GoesOnAsBefore) {
  FightOn(1, "");
  GoOnWithIt();
  CloseAndStartAgain();
  Saved<GameStateSaveData>().Abort();
  FightOn(9, "between walls: ");
  CloseAndStartAgain();
  Saved<GameStateSaveData>().Abort();
  FollowWalls(4);
  chronicle.ExpectAsBefore();
}

}  // namespace
