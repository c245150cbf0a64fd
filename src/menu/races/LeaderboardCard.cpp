#include "menu/races/LeaderboardCard.h"

#include <algorithm>
#include <utility>

#include "engine/data/Numbers.h"
#include "menu/races/PlayerName.h"

using namespace engine;

COMPONENT(LeaderboardCard);

namespace {

// The last one belongs to the player alone.
const AssetRef& Background(int place, const List<AssetRef>& sprites, bool isPlayer) {
  return isPlayer ? sprites.Last() : PictureOf(std::min(place, sprites.Count() - 2), sprites);
}

}  // namespace

void LeaderboardCard::Initialize(const LeaderboardPlacement& placementData, int place,
                                 std::function<void()> onEditButtonClick) {
  const bool isPlayer = placementData.isPlayer;
  collectedObjText->SetText(FormatFixed(placementData.collectableCount, 0, NumberStyle::Usual()));
  rankText->SetText(std::to_string(place + 1));
  ShowName(placementData);
  rewardBoxImage->SetPicture(PictureOf(place, rewardBoxSprites));
  rankImage->SetPicture(PictureOf(place, rankSprites));
  cardBgImage->SetPicture(Background(place, cardBgSprites, isPlayer));
  scoreBgImage->SetPicture(Background(place, scoreBgSprites, isPlayer));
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
