#include "run/screens/SlotMachineUI.h"

#include <algorithm>
#include <numeric>

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "base/sounds/SfxManager.h"
#include "engine/core/Random.h"
#include "engine/core/Tweens.h"
#include "player/config/RemoteConfigData.h"
#include "player/progress/AdData.h"
#include "run/flow/GameController.h"
#include "run/screens/InGameUIManager.h"
#include "run/screens/OfferedSkills.h"
#include "run/spells/SkillDraw.h"
#include "run/state/Display.h"
#include "run/state/GameConfigData.h"
#include "run/waves/Waves.h"
#include "ui/ThumbRests.h"

using engine::Random;
using engine::Tweens;
using M = GameMatcher;

COMPONENT(SlotMachineUI);

namespace {

constexpr float kMiddleOfCards = -28, kCardPitch = 285;

float GoldOfAChest() { return SaveLoadManager::remoteConfigData().gameplayChestGoldEarnings; }

int TakeAny(std::vector<int>& from) {
  const int index = Random::Range(0, static_cast<int>(from.size()));
  const int taken = from[static_cast<size_t>(index)];
  from.erase(from.begin() + index);
  return taken;
}

int TopLevel(const GameEntity& skill) { return GameConfigData::Of(skill).maxLevel - 1; }

// Skills that can still gain a level. `Maxed` isn't asked: it is set a frame later, and another chest may come at once.
std::vector<GameEntity*> ThatCanRise(ecs::MatcherOf<GameEntity> kind) {
  std::vector<GameEntity*> skills = Contexts::sharedInstance().game.GetGroup(kind.AllOf({M::Level})).Copy();
  std::erase_if(skills, [](const GameEntity* skill) { return skill->level().value >= TopLevel(*skill); });
  return skills;
}

int DrawLevels(bool isRich) {
  const auto& settings = orvell::OrvellFramework::Settings();
  const int drawn = Random::Range(isRich ? settings.smallChestChance : 0, 100);
  if (drawn < settings.smallChestChance) return 1;
  return drawn < settings.smallChestChance + settings.mediumChestChance ? 2 : 3;
}

}  // namespace

// ---- Chests that come

void SlotMachineUI::OnDestroyed(GameEntity& chest) {
  chests.push_back(chest.isMin2SkillChest());
  CheckInitial();
}

void SlotMachineUI::CheckInitial() {
  if (contexts.gameState.hasGameOver()) return;
  if (Waves::IsWon(contexts.game, contexts.gameState)) {
    opening.Cancel();
    GiveUnseen();
    if (!IsOpen()) pause.EndWithoutTouch();  // that of a chest before
    return;
  }
  if (!chests.empty() && !IsOpen() && (!opening || opening.IsDone())) opening = TryOpen();
}

// Opens the next chest. A fallen hero must stand up first, and the run goes on until that is decided. Cards of a
// level-up come before the chest.
engine::Task<> SlotMachineUI::TryOpen() {
  const auto isStanding = [this] {
    const auto hero = contexts.game.playerEntity();
    return hero && !hero->isDead();
  };
  if (!isStanding()) pause.GiveBack();  // a pause left from the last chest
  co_await engine::WaitUntil(isStanding);
  pause.Take();
  co_await engine::WaitUntil([] {
    const OfferedSkills* offer = *OfferedSkills::instance;
    return !offer || !offer->IsOpen();
  });
  GainRewards();
  if (GameController* run = *GameController::instance) run->SaveSoon();
  Open();
}

// Keeps the run paused; the results have a pause of their own.
void SlotMachineUI::EndRun() {
  opening.Cancel();
  Tweens::Kill(this);
  holder->Object().SetActive(false);
  GiveUnseen();
}

// Once nobody is left to fight, levels help nobody, and the machine would only hold up the victory. Gold counts.
void SlotMachineUI::GiveUnseen() {
  while (!chests.empty()) {
    GainRewards();
    Display::ShowGold();
  }
}

// ---- What a chest brings

void SlotMachineUI::GainRewards() {
  SelectSkills(chests.front());
  chests.pop_front();
  for (const int id : selectedSkillIds) {
    if (id == kGold) continue;
    const auto skill = GetEntityWithId(contexts.game, id);
    skill->ReplaceLevel(skill->level().value + 1);
  }
  if (std::ranges::count(selectedSkillIds, kGold) == 0) return;
  GameStateContext& run = contexts.gameState;
  run.ReplaceGoldCollected(run.goldCollected().value + engine::ToInt(GoldOfAChest()));
}

// Chooses up to three levels of learned skills, and one of the weapon. Any other reel shows gold.
void SlotMachineUI::SelectSkills(bool isRich) {
  selectedSkillIds.assign(static_cast<size_t>(slots.Count()), kGold);
  skillIdLevelDict.clear();
  for (const GameEntity* weapon : ThatCanRise(M::InitialSkill)) {
    selectedSkillIds.back() = weapon->id().value;
    skillIdLevelDict = {{weapon->id().value, 1}};
  }
  std::vector<GameEntity*> learned = ThatCanRise(M::Skill);
  std::erase_if(learned, SkillDraw::IsSpent);
  const int levels = DrawLevels(isRich);
  for (int i = 0; i < levels && !learned.empty(); i++) {
    const int index = Random::Range(0, static_cast<int>(learned.size()));
    const GameEntity& skill = *learned[static_cast<size_t>(index)];
    const int id = skill.id().value;
    selectedSkillIds[static_cast<size_t>(i)] = id;
    if (skill.level().value + ++skillIdLevelDict[id] >= TopLevel(skill)) learned.erase(learned.begin() + index);
  }
}

int SlotMachineUI::ShownLevel(const GameEntity& skill) {
  int& left = skillIdLevelDict[skill.id().value];
  return skill.level().value + 1 - std::max(left--, 1);
}

// ---- What the player sees

void SlotMachineUI::Open() {
  SfxManager::OnPopupOpen();
  OnPopupOpen->RaiseSafely("SlotMachineUI", {Object().Name(), PopUpType::Slot});
  state = State::Ready;
  button->SetEnabled(false);
  holder->Object().SetActive(true);
  for (Slot* each : slots) each->Rewind();
  holder->Play("open").OnComplete(this, &SlotMachineUI::LetTouch);
}

void SlotMachineUI::Click() {
  if (!button->IsEnabled()) return;
  button->SetEnabled(false);
  switch (state) {
    case State::Ready:
      return Spin();
    case State::Spinning:
      return Skip();
    case State::Results:
      return Close();
  }
}

void SlotMachineUI::Spin() {
  state = State::Spinning;
  finishedSpinsCount = 0;
  holder->Play("spin");
  Tweens::Delay(this, 0.4f, &SlotMachineUI::StartReels).Unscaled();
  Tweens::Delay(this, 1.2f, &SlotMachineUI::LetTouch).Unscaled();
}

// A third of the gold is shared equally among the reels that show gold; chance deals out the rest.
void SlotMachineUI::StartReels() {
  const auto golden = static_cast<size_t>(std::ranges::count(selectedSkillIds, kGold));
  std::vector<float> shares(golden, golden ? GoldOfAChest() / (3.0f * static_cast<float>(golden)) : 0);
  const float part = golden ? shares[0] : 0;
  for (size_t i = 0; i < 2 * golden; i++) {
    shares[static_cast<size_t>(Random::Range(0, static_cast<int>(golden)))] += part;
  }
  for (int i = 0; i < slots.Count(); i++) {
    const int id = TakeAny(selectedSkillIds);
    const float amount = id == kGold ? shares.back() : 0;
    if (id == kGold) shares.pop_back();
    slots[i]->SpinAnimation(0.4f * static_cast<float>(i), id, amount);
  }
  SfxManager::PlayCoreSfx(CoreType::SlotMachineSpin);
}

void SlotMachineUI::Skip() {
  for (int i = 0; i < slots.Count(); i++) slots[i]->CompleteSpinSequence(0.1f * static_cast<float>(i));
}

void SlotMachineUI::SlotSpinFinished() {
  SfxManager::PlayCoreSfx(CoreType::SlotMachineLand);
  engine::Sequence::New(this).Unscaled().Append(holder->Make("land"));
  if (++finishedSpinsCount < slots.Count()) return;
  const int levels = std::accumulate(skillIdLevelDict.begin(), skillIdLevelDict.end(), 0,
                                     [](int sum, const auto& each) { return sum + each.second; });
  particle->SetActive(true);
  confetti->SetActive(levels >= 3);
  Tweens::Delay(this, 0.25f, &SlotMachineUI::ShowInfoScreen).Unscaled();
}

void SlotMachineUI::ShowInfoScreen() {
  button->SetEnabled(false);
  holder->Play("results");
  const std::vector<Slot*> cards = JoinGold();
  cardsToCome = static_cast<int>(cards.size());
  float delay = cardsToCome < slots.Count() ? Slot::kJoining : 0;
  float place = kMiddleOfCards + kCardPitch * static_cast<float>(cardsToCome - 1) / 2;
  for (Slot* each : cards) {
    each->InfoAnimation(delay, place);
    delay += 0.25f;
    place -= kCardPitch;
  }
  Tweens::Delay(this, 0.2f, [] { SfxManager::PlayCoreSfx(CoreType::SlotMachineResult); }).Unscaled();
}

// Gold from all reels flies to the first that has some. Returns the reels that become cards.
std::vector<Slot*> SlotMachineUI::JoinGold() {
  std::vector<Slot*> cards;
  Slot* purse = nullptr;
  for (Slot* each : slots) {
    if (purse && each->HasGold()) {
      purse->TakeGold(*each);
      continue;
    }
    cards.push_back(each);
    if (each->HasGold()) purse = each;
  }
  return cards;
}

void SlotMachineUI::InfoFinished() {
  if (--cardsToCome > 0) return;
  state = State::Results;
  holder->Play("ask");
  LetClose();
}

// Waits until the thumb rests: a player who has skipped the reels taps on, and would miss what he has won.
engine::Task<> SlotMachineUI::LetClose() {
  co_await engine::WaitUntil(ThumbRests());
  LetTouch();
}

void SlotMachineUI::Close() {
  OnPopupClose->RaiseSafely("SlotMachineUI", {Object().Name(), PopUpType::Slot});
  holder->Play(chests.empty() ? "close" : "next").OnComplete(this, &SlotMachineUI::Closed);
}

void SlotMachineUI::Closed() {
  particle->SetActive(false);
  confetti->SetActive(false);
  holder->Object().SetActive(false);
  if (!chests.empty()) return CheckInitial();
  // The advert comes before the run waits for a touch: a touch on the advert isn't meant for the run.
  Saved<AdData>().GetInterstitialData(InterstitialType::LuckyChest).TryShowInterstitial();
  pause.GiveBack();
  (*InGameUIManager::instance)->UpdateGoldText(true);
}
