#include "run/screens/PausePopup.h"

#include "ecs/Contexts.h"
#include "run/screens/PauseSkillBarItem.h"
#include "ui/Popups.h"
#include "ui/Rows.h"

COMPONENT(PausePopup);
COMPONENT(QuitPopup);

namespace {

constexpr int kMostOfAKind = 6;

void ShowLearned(engine::Rect* row, bool isActive) {
  std::vector<GameEntity*> learned = Contexts::sharedInstance().game.GetGroup(GameMatcher::Skill).Copy();
  std::erase_if(learned, [=](const GameEntity* skill) { return skill->isActive() != isActive || !skill->hasLevel(); });
  const int count = static_cast<int>(learned.size());
  Rows::Fill<PauseSkillBarItem>(row, "popups/pause-skill", std::max(count, kMostOfAKind),
                                [&](PauseSkillBarItem& item, int index) {
                                  if (index >= count) return item.SetFree();
                                  const GameEntity& skill = *learned[static_cast<size_t>(index)];
                                  item.SetSkillInfo(skill, skill.level().value);
                                });
}

}  // namespace

void PausePopup::Open() {
  pause.Take();
  ShowLearned(spells, true);
  ShowLearned(passives, false);
  CustomPopup::Open();
}

void PausePopup::Continue() {
  Close();
  pause.GiveBack();
}

void PausePopup::AskToQuit() { Popups::Open<QuitPopup>("popups/quit"); }

// The pause is kept, or a touch on the results would let the run go on behind them.
void QuitPopup::Quit() {
  Close();
  Popups::Get("popups/pause")->Close();
  GameStateContext& state = Contexts::sharedInstance().gameState;
  if (!state.hasGameOver()) state.SetGameOver(false, true);
}
