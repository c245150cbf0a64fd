#pragma once
#include <functional>
#include <vector>

#include "engine/content/AssetRef.h"
#include "engine/ui/RecyclingList.h"
#include "menu/races/LeaderboardCard.h"
#include "player/rewards/RemoteRewardData.h"

// The rows of an event's board.
//   scrollContainer->ActivateRewardBox(placementRewards);  // before Initialize: each place shows what it wins
//   scrollContainer->Initialize(leaderboard, "emoji/carrot", [this] { ChangeName(); });
class LeaderboardScrollContainer final : public engine::Component {
 public:
  using Needs = engine::RecyclingList;
  engine::AssetRef cellContainer;  // the template of a row
  float leapDelay = 0.45f;         // seconds until the player's row leaps: the popup is still opening

  void ActivateRewardBox(const engine::List<RemoteRewardData>& remoteRewards);
  // `lastPlace`: where the player has seen himself before, if that was further below. From there his row leaps over
  // those that he has left behind since. A tap ends that.
  void Initialize(Leaderboard shown, const engine::AssetRef& collectablePicture, std::function<void()> onEdit,
                  int lastPlace = 0);
  LeaderboardCard* CreateCellView(int cellIndex) const;  // another row like that one, which isn't the list's
  void Refresh();                                        // the player has another name
  int PlayerRow() const;                                 // where the player stands just now
  engine::Event<> onLanded;                              // he has leapt to his place

  void Update() override;
  RECORD(LeaderboardScrollContainer, cellContainer, leapDelay)

 private:
  void SetCellData(LeaderboardCard& card, int cellIndex) const;
  void Fill();
  void PutPlayer(int place);
  void Leap();
  void Land();

  Leaderboard leaderboard;
  engine::AssetRef collectable;
  std::vector<ItemList> rewards;  // by place
  std::function<void()> onEditButtonClick;
  std::vector<size_t> order;  // who stands in each row: the player comes to his place only as he leaps
  engine::Sequence leap;
  std::vector<engine::Tween> moves;  // of the rows that take part in it
};
