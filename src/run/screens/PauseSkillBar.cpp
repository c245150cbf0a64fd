#include "run/screens/PauseSkillBar.h"

#include "ecs/Contexts.h"
#include "engine/ui/Layout.h"
#include "run/screens/PauseSkillBarItem.h"
#include "run/spells/SkillDraw.h"
#include "ui/Rows.h"

using M = GameMatcher;

COMPONENT(PauseSkillBar);

// Fused spells come first, and take the room of two. The others follow in the order in which the hero learned them.
void PauseSkillBar::Show() {
  GameContext& game = Contexts::sharedInstance().game;
  std::vector<GameEntity*> learned;
  if (isActiveBar) learned = game.GetGroup(M::AllOf({M::EvolveSkill, M::Evolved})).Copy();
  int used = 2 * static_cast<int>(learned.size());
  for (GameEntity* skill : game.GetGroup(M::AllOf({M::Skill, M::Level})).All()) {
    if (skill->isActive() != isActiveBar || skill->isEvolved()) continue;
    learned.push_back(skill);
    used++;
  }
  const int count = static_cast<int>(learned.size());
  const float spacing = Need<engine::Row>()->spacing;
  Rows::Fill<PauseSkillBarItem>(Need<engine::Rect>(), item, count + std::max(0, SkillDraw::kMostOfAKind - used),
                                [&](PauseSkillBarItem& each, int index) {
                                  const GameEntity* skill =
                                      index < count ? learned[static_cast<size_t>(index)] : nullptr;
                                  const bool isDouble = skill && skill->isEvolveSkill();
                                  each.Need<engine::Rect>()->SetWidth(isDouble ? 2 * width + spacing : width);
                                  skill ? each.SetSkillInfo(*skill) : each.SetFree();
                                });
}
