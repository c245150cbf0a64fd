#pragma once
#include <deque>
#include <functional>
#include <vector>

#include "engine/ui/Text.h"
#include "menu/rewards/RewardTiles.h"
#include "menu/shell/MenuWallet.h"
#include "ui/CustomPopup.h"

// Shows what the player has just been given, whoever gives it. A tap shows all at once, another one lets everything fly
// to where it is kept:
//   Popups::Get<RewardsPopup>("popups/rewards")->Open(items);
// While it is open, what else is given waits until it has closed.
class RewardsPopup final : public CustomPopup, public HoldsRewards {
 public:
  engine::Ref<RewardTiles> itemsParent;
  engine::Ref<engine::Rect> head;  // the title, above the tiles
  engine::Ref<engine::Text> tapToTextTmp;

  // Items of `noFlowTypes` don't fly.
  void Open(const ItemList& items, const std::vector<ItemType>& noFlowTypes = {},
            const std::function<void()>& closeCallback = {});
  // Until then the wallet doesn't show them: something else is to be seen first, such as who brings them.
  engine::Task<> OpenAfter(float seconds, ItemList items);
  void Open() override;
  void Close() override;
  void OnClosed() override;
  void OnClick(const engine::TouchEvent& event) override;
  ItemList Held() const override;
  RECORD_OF(RewardsPopup, CustomPopup, itemsParent, head, tapToTextTmp)

 private:
  struct Given {
    ItemList items = ItemList::New();
    std::vector<ItemType> noFlowTypes;
    std::function<void()> closeCallback;
  };
  void PlaySequence();
  void OpenTapToText();

  std::deque<Given> waiting;
  Given given;
  engine::Sequence mainSequence;
};
