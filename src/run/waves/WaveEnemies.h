#pragma once
#include <optional>

#include "ecs/Contexts.h"
#include "run/waves/Difficulty.h"

struct ChapterWaveData;
struct StageData;

// The enemies that a wave brings, before they come to life: all are `Delayed`.
struct WaveEnemies {
  const StageData& stage;
  const ChapterWaveData& wave;
  int number = 0;  // of the wave
  EntityUtils::WaveMultipliers strength;
  std::optional<EntityUtils::WaveMultipliers> ofCompany;  // of who comes with a boss; without it all are alike
  float xp = 0;               // that all of them bring: the first three one half, the others the other one
  bool isPooled = false;      // they wait until their wave comes, or room for them
  bool isSavable = true;      // they are there again when the run is continued
  bool bringsElites = false;  // those of the wave, which bring no experience

  int Create(GameContext& game) const;  // how many that were
  float XpOfEachInHorde() const;
  // The first dozen of those that come now stand around the hero: a run begins with somebody to fight.
  static void CloseRing(GameContext& game);

  static std::shared_ptr<EnemyData> KindOf(const engine::AssetRef& ref);
  static float GetXp(int wave, const EntityUtils::XpRates& rates);  // 100 are a level

 private:
  float CountFactor(int kind) const;
  int CountForXp() const;
  bool IsStar(int kind) const;
  static std::shared_ptr<EnemyData> Changed(const EnemyData& kind, float health, float speed);
  EntityUtils::WaveMultipliers StrengthOf(int kind) const;
  GameEntity& Add(GameContext& game, const std::shared_ptr<EnemyData>& kind,
                  const EntityUtils::WaveMultipliers& multipliers) const;
};
