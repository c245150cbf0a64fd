#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// Until the player is offered cards: each level gives him a skill by chance, and he is told which.
class StandInOffer final : public ecs::System {
 public:
  explicit StandInOffer(Contexts& contexts) : contexts(contexts), skills(contexts.game.GetGroup(GameMatcher::Skill)) {}
  void Execute() override;

 private:
  GameEntity* Draw() const;  // null when he has all that he can have
  std::vector<GameEntity*> Candidates(bool isActive) const;
  void Give(GameEntity& skill) const;

  Contexts& contexts;
  ecs::GroupOf<GameEntity> skills;
};
