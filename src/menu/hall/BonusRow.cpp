#include "menu/hall/BonusRow.h"

#include "engine/core/SceneObject.h"

COMPONENT(BonusRow);

namespace {

constexpr float kFar = 0.5f;  // opacity of bonuses that come later

}  // namespace

void BonusRow::Show(const std::string& words, State state) {
  text->SetText(words);
  if (springing.IsPlaying()) return;  // a lock that springs ends as an open row
  cg->alpha = state == State::Locked ? kFar : 1;
  lock->SetActive(state != State::Open);
  check->SetActive(state == State::Open);
  next->SetActive(state == State::Next);
}

engine::Tween BonusRow::Spring() { return springing = Need<engine::Timelines>()->Play("spring"); }
