#pragma once
#include <vector>

#include "ecs/Contexts.h"

// What the hero may learn with a new level, and the cards that are drawn from it.
class SkillDraw {
 public:
  static constexpr int kMostOfAKind = 6;  // spells, and as many passive skills

  using Skills = std::vector<GameEntity*>;
  explicit SkillDraw(GameContext& game);

  bool IsEmpty() const { return possible.empty() && evolutions.empty(); }
  // Up to three, no skill twice. Two that lean to spells, one that leans to passive skills; an evolution comes first.
  Skills Draw();
  size_t Left() const { return possible.size(); }  // that might still be drawn

  // The hero has six spells at their last level, and nothing left to fuse: whatever he learns now is a percentage.
  static bool AreSpellsFull();
  // Half of a run is over, and he gains nothing any more from learning faster: neither cards nor chests bring it.
  static bool IsSpent(const GameEntity* skill);
  static int LevelsOf(const GameEntity& skill);  // that its card brings at once
  static void Learn(GameEntity& skill);          // takes the card

 private:
  GameEntity* TakeSpell(bool mayBeOwned);
  GameEntity* PickLast() const;

  Skills possible, evolutions;
};
