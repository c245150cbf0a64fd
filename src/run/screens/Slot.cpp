#include "run/screens/Slot.h"

#include <cmath>

#include "ecs/Contexts.h"
#include "engine/content/Template.h"
#include "engine/core/Random.h"
#include "engine/core/Tweens.h"
#include "player/economy/EconomyFormulas.h"
#include "run/screens/InGameUIManager.h"
#include "run/screens/SlotMachineUI.h"
#include "run/state/GameConfigData.h"
#include "run/state/RunKind.h"

using engine::Sequence;
using engine::Tweens;

COMPONENT(Slot);

namespace {

constexpr int kPictures = 21, kFirst = -2, kWinner = 16;  // pictures; places of the first and of the winning one
constexpr float kPitch = 188;

SlotMachineUI& Machine() { return *(*InGameUIManager::instance)->slotMachineUI; }

}  // namespace

void Slot::Awake() {
  const auto original = engine::Assets::Load<engine::Template>(picture);
  for (int i = kFirst; i < kFirst + kPictures; i++) {
    if (i != kWinner) original->Copy(&rewards->Object())->Need<engine::Rect>()->SetAnchoredPosition({0, kPitch * i});
  }
}

// ---- The reel

void Slot::Rewind() {
  ShowOthers();
  Need<engine::Timelines>()->Make("ready").Complete();
}

void Slot::SpinAnimation(float delay, int id, float goldAmount) {
  currentId = id;
  gold = goldAmount;
  if (id == SlotMachineUI::kGold) {
    for (SkillTile* each : {realReward.Get(), prize.Get()}) each->Show(Machine().goldBg, Machine().gold);
  } else {
    const auto skill = GetEntityWithId(Contexts::sharedInstance().game, id);
    for (SkillTile* each : {realReward.Get(), prize.Get()}) each->Show(*skill);
  }
  spinSequence = Play(delay, "spin").OnComplete(this, [] { Machine().SlotSpinFinished(); });
}

// The passing pictures are skills that the hero can still improve, or any skills once he has them all.
void Slot::ShowOthers() {
  GameContext& game = Contexts::sharedInstance().game;
  std::vector<GameEntity*> skills =
      game.GetGroup(GameMatcher::AllOf({GameMatcher::Skill}).NoneOf({GameMatcher::Maxed})).Copy();
  if (skills.empty()) skills = game.GetGroup(GameMatcher::Skill).Copy();
  for (SkillTile* each : rewards->Object().GetAllInChildren<SkillTile>(true)) {
    if (skills.empty() || each == realReward) continue;
    each->Show(*skills[static_cast<size_t>(engine::Random::Range(0, static_cast<int>(skills.size())))]);
  }
}

void Slot::CompleteSpinSequence(float delay) {
  Tweens::Delay(this, delay, [this] { spinSequence.Complete(); }).Unscaled();
}

// ---- The card

void Slot::InfoAnimation(float delay, float yPos) {
  risen->SetActive(currentId != SlotMachineUI::kGold);
  if (currentId == SlotMachineUI::kGold) {
    const float amount = gold * EconomyFormulas::GetDropMultiplier(RunKind::Current().stage, false);
    skillUi->SetGold(std::make_shared<Currency>(ItemType::Gold, engine::ToInt(std::round(amount))));
  } else {
    const auto skill = GetEntityWithId(Contexts::sharedInstance().game, currentId);
    skillUi->SetSkillInfo(*skill, Machine().ShownLevel(*skill), true);
  }
  Sequence sequence = Play(delay, "info");
  sequence.Insert(0, Need<engine::Timelines>()->Make("narrow"));
  sequence.Insert(delay, engine::MoveAnchored(Need<engine::Rect>(), {0, yPos}, 0.25f));
  sequence.OnComplete(this, [this] {
    if (currentId != SlotMachineUI::kGold) Sequence::New(this).Unscaled().Append(skillUi->PlayStarAnimation());
    Machine().InfoFinished();
  });
}

void Slot::TakeGold(Slot& other) {
  gold += other.gold;
  Sequence flight = other.Play(0, "join");
  flight.Insert(0, other.Need<engine::Timelines>()->Make("narrow"));
  flight.Insert(0,
                engine::MoveAnchored(other.Need<engine::Rect>(), Need<engine::Rect>()->AnchoredPosition(), kJoining));
}

Sequence Slot::Play(float delay, const char* movement) {
  Sequence sequence = Sequence::New(this).Unscaled();
  sequence.Insert(delay, Need<engine::Timelines>()->Make(movement));
  return sequence;
}
