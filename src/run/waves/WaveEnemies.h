#pragma once
#include <optional>

#include "ecs/Contexts.h"
#include "run/waves/Difficulty.h"

struct ChapterWaveData;
struct StageData;

// Creates the enemies that a wave brings. All are `Delayed`: they come to life later.
struct WaveEnemies {
  static constexpr int kRich = 3;  // the first enemies of a wave, who carry half of its experience

  const StageData& stage;
  const ChapterWaveData& wave;
  int number = 0;  // the wave's number
  EntityUtils::WaveMultipliers strength;
  std::optional<EntityUtils::WaveMultipliers> ofCompany;  // a boss's company; without it all are equally strong
  float xp = 0;               // of all enemies together: half for the rich, half for the others
  bool isPooled = false;      // the enemies wait until their wave comes, or there is room for them
  bool isSavable = true;      // the enemies are there again in a continued run
  bool bringsElites = false;  // creates the wave's elites, too, which carry no experience

  int Create(GameContext& game) const;  // returns how many were created
  float XpOfEachInHorde() const;
  // The first dozen of those that come now stand around the hero: a run begins with somebody to fight.
  static void CloseRing(GameContext& game);

  static std::shared_ptr<EnemyData> KindOf(const engine::AssetRef& ref);
  static float GetXp(int wave, const EntityUtils::XpRates& rates);  // see kXpOfLevel

 private:
  float CountFactor(int kind) const;
  int CountForXp() const;
  bool IsStar(int kind) const;
  static std::shared_ptr<EnemyData> Changed(const EnemyData& kind, float health, float speed);
  EntityUtils::WaveMultipliers StrengthOf(int kind) const;
  GameEntity& Add(GameContext& game, const std::shared_ptr<EnemyData>& kind,
                  const EntityUtils::WaveMultipliers& multipliers) const;
};
