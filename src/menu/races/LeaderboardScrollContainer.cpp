#include "menu/races/LeaderboardScrollContainer.h"

#include <algorithm>
#include <climits>
#include <numeric>
#include <utility>

#include "base/sounds/SfxManager.h"
#include "engine/core/Tweens.h"
#include "engine/ui/Filling.h"
#include "engine/world/Pointer.h"
#include "menu/events/RewardPanel.h"

using namespace engine;

COMPONENT(LeaderboardScrollContainer);

namespace {

constexpr float kCrouch = 0.12f;  // seconds before the row leaves its place

}  // namespace

void LeaderboardScrollContainer::ActivateRewardBox(const List<RemoteRewardData>& remoteRewards) {
  rewards.clear();
  for (const RemoteRewardData& each : remoteRewards) rewards.push_back(RewardPanel::GetItemsToShow(each));
}

void LeaderboardScrollContainer::Initialize(Leaderboard shown, const AssetRef& collectablePicture,
                                            std::function<void()> onEdit, int lastPlace) {
  leap.Kill();
  leaderboard = std::move(shown);
  collectable = collectablePicture;
  onEditButtonClick = std::move(onEdit);
  const int place = leaderboard.PlayerIndex();
  const int from = std::min(lastPlace, static_cast<int>(leaderboard.placements.size()) - 1);
  const bool leaps = place >= 0 && from > place;
  PutPlayer(leaps ? from : place);
  Fill();
  RecyclingList& list = *Need<RecyclingList>();
  list.SetPosition(0);
  if (!leaps) return;
  if (from >= list.LastVisible()) list.JumpTo(place, 0.5f, 0.4f);
  leap = Sequence::New(this).Unscaled();
  leap.AppendInterval(leapDelay).AppendCallback(this, &LeaderboardScrollContainer::Leap);
  leap.AppendInterval(kCrouch).AppendCallback(this, &LeaderboardScrollContainer::Land);
}

void LeaderboardScrollContainer::PutPlayer(int place) {
  order.resize(leaderboard.placements.size());
  std::iota(order.begin(), order.end(), size_t{0});
  const int own = leaderboard.PlayerIndex();
  if (place > own) std::rotate(order.begin() + own, order.begin() + own + 1, order.begin() + place + 1);
}

void LeaderboardScrollContainer::Fill() {
  Need<RecyclingList>()->Fill<LeaderboardCard>(
      cellContainer, static_cast<int>(order.size()),
      [this](LeaderboardCard& card, int index) { SetCellData(card, index); },
      [this](int index) { return &leaderboard.placements[order[static_cast<size_t>(index)]]; });
}

void LeaderboardScrollContainer::SetCellData(LeaderboardCard& card, int cellIndex) const {
  const auto place = static_cast<size_t>(cellIndex);
  card.Initialize(leaderboard.placements[order[place]], cellIndex, onEditButtonClick);
  card.collectable->SetPicture(collectable);
  card.CheckRewardButtonActivation(place < rewards.size() ? rewards[place] : ItemList());
}

LeaderboardCard* LeaderboardScrollContainer::CreateCellView(int cellIndex) const {
  auto* card = Assets::Load<Template>(cellContainer)->Make<LeaderboardCard>(Object().Parent());
  FillAnew(card->Object(), [&] { SetCellData(*card, cellIndex); });
  return card;
}

int LeaderboardScrollContainer::PlayerRow() const {
  const auto row = std::ranges::find(order, static_cast<size_t>(leaderboard.PlayerIndex()));
  return static_cast<int>(row - order.begin());
}

void LeaderboardScrollContainer::Refresh() { Need<RecyclingList>()->Refresh(); }

// ---- The player has overtaken somebody

void LeaderboardScrollContainer::Leap() {
  const RecyclingList& list = *Need<RecyclingList>();
  const int to = leaderboard.PlayerIndex();
  moves.clear();
  for (int i = to; i < std::ssize(order); i++) {
    const size_t who = order[static_cast<size_t>(i)];
    SceneObject* row = list.ViewOf(i);
    if (who == static_cast<size_t>(i)) break;  // further below everybody has kept his place
    if (row) moves.push_back(row->Need<Timelines>()->Play(who == static_cast<size_t>(to) ? "rise" : "sink"));
  }
  SfxManager::Play2D(SoundEvent::ui_meta_race_place);
}

void LeaderboardScrollContainer::Land() {
  const int place = leaderboard.PlayerIndex();
  PutPlayer(place);
  Fill();
  if (SceneObject* row = Need<RecyclingList>()->ViewOf(place)) row->SetSiblingIndex(INT_MAX);  // above the others
  onLanded();
}

void LeaderboardScrollContainer::Update() {
  if (moves.empty() && !leap.IsActive()) return;
  if (!Pointer::IsPressed()) return;
  leap.Complete();
  Tweens::Kill(Need<RecyclingList>(), true);
  for (const Tween& each : std::exchange(moves, {})) each.Complete();
}
