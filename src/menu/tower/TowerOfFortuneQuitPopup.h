#pragma once
#include <memory>

#include "engine/ui/Text.h"
#include "menu/tower/UIPrize.h"
#include "ui/CustomPopup.h"

class TowerOfFortuneEventHandler;

// Home with what was won, or one more? It says how near the next jackpot floor is.
class TowerOfFortuneQuitPopup final : public CustomPopup {
 public:
  engine::Ref<UIPrize> prize;
  engine::Ref<engine::Text> stayText;
  engine::Ref<engine::Text> jackpotFloor, topFloor;  // which floors the card and the chest stand for

  std::shared_ptr<TowerOfFortuneEventHandler> tower;  // set it before it opens

  void Open() override;
  void Quit();
  RECORD_OF(TowerOfFortuneQuitPopup, CustomPopup, prize, stayText, jackpotFloor, topFloor)
  ACTIONS_OF(TowerOfFortuneQuitPopup, CustomPopup, Quit)
};
