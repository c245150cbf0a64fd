#pragma once
#include <vector>

#include "ecs/Contexts.h"

// Draws the cards from which the hero chooses at a new level.
class SkillDraw {
 public:
  static constexpr int kMostOfAKind = 6;  // the hero can have six spells and six passive skills
  static constexpr int kHalf = 45;        // the wave in the middle of a run

  using Skills = std::vector<GameEntity*>;
  explicit SkillDraw(GameContext& game);

  bool IsEmpty() const { return possible.empty() && evolutions.empty(); }
  // Returns up to three different cards: two are rather spells, the last is rather passive. An evolution comes first.
  Skills Draw();
  size_t Left() const { return possible.size(); }  // how many skills could still be drawn

  // The hero has six spells at their last level, and none can fuse: cards can only bring percentages now.
  static bool AreSpellsFull();
  // From the middle of a run on the hero gains nothing from learning faster: such skills aren't offered any more.
  static bool IsSpent(const GameEntity* skill);
  static int LevelsOf(const GameEntity& skill);  // how many levels the skill's card brings
  static void Learn(GameEntity& skill);          // takes the skill's card

 private:
  GameEntity* TakeSpell(bool mayBeOwned);
  GameEntity* PickLast() const;

  Skills possible, evolutions;
};
