#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/content/AssetRef.h"
#include "player/events/LiveOpsService.h"
#include "player/rewards/RemoteRewardData.h"

class TowerOfFortuneEventHandler;

// The towers of the calendar, and how each of them is configured.
class TowerOfFortuneEventConfig final : public IEventConfig {
 public:
  static constexpr const char* kTemplate = "tower-of-fortune";

  // One floor: a card for each reward, and traps.
  struct TowerFloor {
    engine::List<RemoteRewardData> rewards;
    int trapCount = 0;
    engine::List<int> weights;  // how likely each card is turned: those with rewards first, then the traps

    // A trap that was paid for is gone from its floor, with the last weight.
    int CountCards(int trapDecreaseCount) const;
    engine::List<int> WeightsOf(int cards) const;
    int Draw(int cards) const;  // the reward of the card that is turned; -1: a trap
    void CheckConfig() const;
    void CheckContent() const;
    RECORD(TowerFloor, rewards, trapCount, weights)
  };

  // Floors count from 0 in code, from 1 in these lists and for players.
  struct ConfigData {
    std::string addressableKey;  // what its files' names begin with
    int minStageToEnter = 0;
    int gracePeriod = 0;  // seconds before its end from which on nobody begins a climb
    engine::List<int> jackpotFloors, newDeckFloors;
    engine::List<TowerFloor> floors;
    int rewardedLimit = 0;                      // adverts against traps in a climb
    engine::List<RemoteRewardData> failPrices;  // for the first trap of a climb, the second …
    engine::List<RemoteRewardData> joinPrices;  // for the first climb, the second …
    RemoteRewardData finalPrize;                // for the top, besides all that was won
    int popupPriority = 0;                      // among popups that open by themselves
    bool forceJoinPopupOnExit = false;          // who has lost a climb is asked for another one

    bool IsJackpot(int floor) const { return jackpotFloors.Contains(floor + 1); }
    bool BeginsDeck(int floor) const { return newDeckFloors.Contains(floor + 1); }
    int PassedDeckCount(int floor) const;  // new decks up to that floor
    void CheckConfig() const;              // throws what would leave a player without a way on
    void CheckContent() const;             // throws what would make cards lie, or a tower dull
    RECORD(ConfigData, addressableKey, minStageToEnter, gracePeriod, jackpotFloors, newDeckFloors, floors,
           rewardedLimit, failPrices, joinPrices, finalPrize, popupPriority, forceJoinPopupOnExit)
  };

  std::string TemplateId() const override { return kTemplate; }
  void Initialize(const EventData& event, ActivationType activationType) override;

 private:
  std::vector<std::shared_ptr<TowerOfFortuneEventHandler>> handlers;  // they live as long as the calendar counts
};

// What a tower looks like.
struct TowerOfFortuneEventAssetReferences {
  engine::AssetRef sceneIcon, joinPopup, ongoingPopup;  // templates
  engine::AssetRef ticket;                              // the picture of its tickets
  RECORD(TowerOfFortuneEventAssetReferences, sceneIcon, joinPopup, ongoingPopup, ticket)
};
