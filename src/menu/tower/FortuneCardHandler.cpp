#include "menu/tower/FortuneCardHandler.h"

#include <algorithm>

#include "base/save/SaveLoadManager.h"
#include "engine/content/Template.h"
#include "engine/core/Random.h"
#include "engine/ui/Entrance.h"
#include "menu/events/RewardPanel.h"
#include "player/economy/MetaConverter.h"
#include "player/progress/StageProgressData.h"
#include "ui/CustomButton.h"

using namespace engine;

COMPONENT(FortuneCardHandler);

namespace {

constexpr float kRoom = 1040, kApart = 260;  // units: of all cards, and from one to the next
constexpr float kMost = 4.2f;                // cards that fit at their full size
constexpr float kBend = 10, kLean = 3.2f;    // the row bends like a hand of cards: units, degrees

float WorthOf(const FortuneCard& card) {
  if (card.isTrap) return -1;
  return MetaConverter::ConvertItemsToGem(RewardPanel::GetItemsToShow(card.rewardData),
                                          Saved<StageProgressData>().GetLastUnlockedStageIndex() + 1);
}

}  // namespace

const FortuneCardHandler::CardConfig& FortuneCardHandler::ConfigOf(int floor) const {
  const FortuneCardState state = tower->IsJackpot(floor) ? FortuneCardState::Jackpot : FortuneCardState::Standard;
  const auto found = std::ranges::find(cardConfigs, state, &CardConfig::state);
  return found == cardConfigs.end() ? cardConfigs[0] : *found;
}

AssetRef FortuneCardHandler::BackOf(int floor) const {
  const CardConfig& look = ConfigOf(floor);
  const int deck = look.state == FortuneCardState::Jackpot ? 0 : tower->PassedDeckCount(floor);
  return look.surfaceSprites[std::min(deck, look.surfaceSprites.Count() - 1)];
}

void FortuneCardHandler::CreateActiveCards(int floor, int trapDecreaseCount, std::function<void(int)> onClick) {
  for (SceneObject* each : cardBoard->Children()) each->Destroy();
  activeCards.clear();
  if (floor >= tower->floors.Count()) return;
  const auto original = Assets::Load<Template>(cardTemplate);
  const int count = tower->floors[floor].CountCards(trapDecreaseCount);
  for (int i = 0; i < count; i++) {
    auto* card = original->Make<FortuneCard>(cardBoard);
    card->Initialize(BackOf(floor), ConfigOf(floor).innerFaceSprite);
    card->Need<CustomButton>()->clicked.Add(this, [onClick, i] { onClick(i); });
    Place(*card, i, count);
    activeCards.push_back(card);
  }
  cardBoard->Need<Entrance>()->Play();
}

void FortuneCardHandler::Place(FortuneCard& card, int index, int count) const {
  const float all = static_cast<float>(count), way = static_cast<float>(index) - (all - 1) / 2;
  const float scale = std::min(kMost / all, 1.0f);
  card.Get<Rect>()->SetAnchoredPosition({way * std::min(kApart, kRoom / all), -kBend * way * way * scale});
  card.Object().SetLocalScale(Vec3(scale));
  card.Object().SetLocalEuler({0, 0, -kLean * way});
}

void FortuneCardHandler::FinishDeal() const { cardBoard->Need<Entrance>()->Finish(); }

// The card that was chosen gets what is drawn by weight, the others the rest in any order.
void FortuneCardHandler::SetCardRewards(int selectedCardIndex, int floor) {
  const auto& level = tower->floors[floor];
  const int drawn = level.Draw(static_cast<int>(activeCards.size()));
  List<RemoteRewardData> left = level.rewards.Copy();
  FortuneCard& selected = *activeCards[static_cast<size_t>(selectedCardIndex)];
  if (drawn >= 0) {
    selected.SetReward(left[drawn]);
    left.RemoveAt(drawn);
  } else {
    selected.SetTrap();
  }
  std::vector<Ref<FortuneCard>> others = activeCards;
  others.erase(others.begin() + selectedCardIndex);
  for (int i = static_cast<int>(others.size()) - 1; i > 0; i--) {
    std::swap(others[static_cast<size_t>(i)], others[static_cast<size_t>(Random::Range(0, i + 1))]);
  }
  for (int i = 0; i < std::ssize(others); i++) {
    FortuneCard& card = *others[static_cast<size_t>(i)];
    i < left.Count() ? card.SetReward(left[i]) : card.SetTrap();
  }
}

bool FortuneCardHandler::IsBest(const FortuneCard& card) const {
  return std::ranges::none_of(activeCards,
                              [worth = WorthOf(card)](const auto& each) { return WorthOf(*each) > worth; });
}
