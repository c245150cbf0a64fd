#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "engine/data/Enum.h"
#include "menu/tower/FortuneCard.h"
#include "menu/tower/TowerOfFortuneEventConfig.h"

ENUM(FortuneCardState, Standard, Jackpot)

// The cards of a floor: deals them, and decides what they hold when one is turned.
class FortuneCardHandler final : public engine::Component {
 public:
  struct CardConfig {
    FortuneCardState state = FortuneCardState::Standard;
    engine::List<engine::AssetRef> surfaceSprites;  // the backs, one deck after the other
    engine::AssetRef innerFaceSprite;
    RECORD(CardConfig, state, surfaceSprites, innerFaceSprite)
  };
  engine::List<CardConfig> cardConfigs;
  engine::AssetRef cardTemplate;
  engine::Ref<engine::SceneObject> cardBoard;

  std::vector<engine::Ref<FortuneCard>> activeCards;

  void Initialize(std::shared_ptr<const TowerOfFortuneEventConfig::ConfigData> of) { tower = std::move(of); }
  void CreateActiveCards(int floor, int trapDecreaseCount, std::function<void(int)> onClick);
  // Decides what all cards hold, at random.
  void SetCardRewards(int selectedCardIndex, int floor);
  bool IsBest(const FortuneCard& card) const;  // no other card of the floor is worth as much
  void FinishDeal() const;                     // all cards lie there at once
  engine::AssetRef BackOf(int floor) const;
  RECORD(FortuneCardHandler, cardConfigs, cardTemplate, cardBoard)

 private:
  const CardConfig& ConfigOf(int floor) const;
  void Place(FortuneCard& card, int index, int count) const;

  std::shared_ptr<const TowerOfFortuneEventConfig::ConfigData> tower;
};
