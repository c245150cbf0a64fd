#pragma once
#include <memory>

#include "menu/events/PriceButtonContainer.h"
#include "menu/tower/FortuneRoundHandler.h"
#include "menu/tower/UIPrize.h"
#include "ui/CustomPopup.h"
#include "ui/UITimer.h"

class TowerOfFortuneEventHandler;

// Invites the player to his first climb: what it costs, how long, and what waits at the top.
class TowerOfFortuneJoinPopup final : public CustomPopup {
 public:
  engine::Ref<UITimer> timer;
  engine::Ref<PriceButtonContainer> priceButtonContainer;
  engine::Ref<UIPrize> prize;
  engine::Ref<FortuneRound> top, below;

  std::shared_ptr<TowerOfFortuneEventHandler> tower;  // set it before it opens

  void Open() override;
  void OnClosed() override;  // who has joined goes on to the board
  RECORD_OF(TowerOfFortuneJoinPopup, CustomPopup, timer, priceButtonContainer, prize, top, below)

 private:
  void Join(bool isPaid, ItemType lacking);
};
