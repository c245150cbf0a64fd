#pragma once
#include <array>
#include <memory>

#include "ecs/Contexts.h"
#include "ecs/System.h"

struct EnemyData;

// Until stages have waves of their own: the three kinds that each stage names come in rounds of ten waves, which end
// with a pause and a horde. Every round is larger than the one before.
class StandInWaves final : public ecs::System {
 public:
  explicit StandInWaves(Contexts& contexts);
  void Initialize() override;
  void Execute() override;

 private:
  void SetStrength(GameStateEntity& wave) const;
  bool IsOver() const;
  void SendWhoIsDue();
  void Send(const std::shared_ptr<EnemyData>& kind) const;
  float PartOfWave() const;  // that has passed, 0 to 1

  GameContext& game;
  GameStateContext& state;
  ecs::GroupOf<GameEntity> alive;
  std::array<std::shared_ptr<EnemyData>, 3> kinds;  // walker, horde, heavy
};
