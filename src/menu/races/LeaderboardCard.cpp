#include "menu/races/LeaderboardCard.h"

#include <algorithm>
#include <utility>

#include "base/texts/CalcUtils.h"
#include "menu/races/PlayerName.h"

using namespace engine;

COMPONENT(LeaderboardCard);

namespace {

const AssetRef& At(const List<AssetRef>& sprites, int place, int last) { return sprites[std::clamp(place, 0, last)]; }
const AssetRef& At(const List<AssetRef>& sprites, int place) { return At(sprites, place, sprites.Count() - 1); }

// The last one belongs to the player alone.
const AssetRef& Of(const List<AssetRef>& sprites, int place, bool isPlayer) {
  return isPlayer ? sprites.Last() : At(sprites, place, sprites.Count() - 2);
}

}  // namespace

void LeaderboardCard::Initialize(const LeaderboardPlacement& placementData, int place,
                                 std::function<void()> onEditButtonClick) {
  const bool isPlayer = placementData.isPlayer;
  collectedObjText->SetText(CalcUtils::FormatWhole(placementData.collectableCount));
  rankText->SetText(std::to_string(place + 1));
  ShowName(placementData);
  rewardBoxImage->SetPicture(At(rewardBoxSprites, place));
  rankImage->SetPicture(At(rankSprites, place));
  cardBgImage->SetPicture(Of(cardBgSprites, place, isPlayer));
  scoreBgImage->SetPicture(Of(scoreBgSprites, place, isPlayer));
  Look(isPlayer ? "you" : "other");
  editButtonGo->SetActive(isPlayer && PlayerName::IsChangeable());
  if (isPlayer && onEditButtonClick) editButton->clicked.Add(this, std::move(onEditButtonClick));
  CheckRewardButtonActivation({});
}

// A row that moves just now goes on.
void LeaderboardCard::Look(const char* state) {
  Timelines& movements = *Need<Timelines>();
  if (std::exchange(movements.start, state) != state) movements.Play(state);
}

void LeaderboardCard::ShowName(const LeaderboardPlacement& placementData) {
  const std::string name = placementData.isPlayer ? PlayerName::Chosen() : placementData.name;
  name.empty() ? nameText->SetKey(defaultPlayerName) : nameText->SetText(name);
}

void LeaderboardCard::CheckRewardButtonActivation(const ItemList& wins) {
  tooltip->Hold(wins);
  rewardButton->Object().SetActive(wins && !wins.IsEmpty());
}
