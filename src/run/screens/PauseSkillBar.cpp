#include "run/screens/PauseSkillBar.h"

#include "ecs/Contexts.h"
#include "run/screens/PauseSkillBarItem.h"
#include "ui/Rows.h"

COMPONENT(PauseSkillBar);

namespace {

constexpr int kMostOfAKind = 6;

}  // namespace

void PauseSkillBar::Show() {
  std::vector<GameEntity*> learned = Contexts::sharedInstance().game.GetGroup(GameMatcher::Skill).Copy();
  std::erase_if(learned,
                [this](const GameEntity* skill) { return skill->isActive() != isActiveBar || !skill->hasLevel(); });
  const int count = static_cast<int>(learned.size());
  Rows::Fill<PauseSkillBarItem>(Need<engine::Rect>(), item, std::max(count, kMostOfAKind),
                                [&](PauseSkillBarItem& each, int index) {
                                  if (index >= count) return each.SetFree();
                                  const GameEntity& skill = *learned[static_cast<size_t>(index)];
                                  each.SetSkillInfo(skill, skill.level().value);
                                });
}
