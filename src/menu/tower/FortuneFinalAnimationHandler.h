#pragma once
#include "engine/ui/Text.h"
#include "menu/rewards/Celebration.h"
#include "menu/shell/MenuWallet.h"
#include "menu/tower/FortuneRoundHandler.h"
#include "menu/tower/UIPrize.h"

// The hero has reached the top: its chest opens, then everything that he has won is there. The player owns it already.
class FortuneFinalAnimationHandler final : public Celebration, public HoldsRewards {
 public:
  engine::Ref<UIPrize> prize;
  engine::Ref<FortuneRound> floor;

  void Celebrate(const ItemList& won, const RemoteRewardData& finalPrize, int floors);
  void LetClose() override;
  void Close() override;  // all flies to where it is kept
  ItemList Held() const override { return isOpen ? items : ItemList::New(); }
  RECORD_OF(FortuneFinalAnimationHandler, Celebration, prize, floor)

 private:
  ItemList items = ItemList::New();
};
