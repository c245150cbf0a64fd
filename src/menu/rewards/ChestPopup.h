#pragma once
#include <deque>
#include <vector>

#include "engine/device/Haptics.h"
#include "engine/ui/Text.h"
#include "menu/rewards/ChestPanelHandler.h"
#include "menu/rewards/RewardTiles.h"
#include "menu/shell/MenuWallet.h"
#include "ui/CustomPopup.h"

class PriceButton;
class RewardTile;

// The moment a chest opens. A first tap bursts it, a second one skips to the end, the last one lets everything fly to
// where it is kept. Chests that are opened meanwhile fall afterwards.
//
// Its movements, with what is heard and felt, are the timelines "appear", "one" and "many" of `popups/chest`.
class ChestPopup final : public CustomPopup, public HoldsRewards {
 public:
  // The colour of the screen: first by the chest, then by the best piece.
  struct Light {
    engine::Color deep, bright;
    RECORD(Light, deep, bright)
  };
  engine::Map<ItemRarity, Light> lights = engine::Map<ItemRarity, Light>::New();
  Light usual, enchanted;
  engine::List<engine::Ref<engine::Graphic>> deepParts, brightParts;

  engine::Ref<ChestPanelHandler> chestPanelHandler;
  engine::Ref<RewardTile> rewardItem;  // the tile of a single prize
  engine::Ref<RewardTiles> rewardItems;
  engine::Ref<engine::Text> headerText, rewardItemName, keyAmountText, tapToText;
  engine::Ref<engine::SceneObject> stage;  // the part that shakes
  engine::Ref<engine::Group> backdrop;     // grows dark while all hold their breath
  engine::Ref<engine::Image> flash;

  engine::Ref<engine::Group> buttons;  // buttons that buy more chests of the same kind
  engine::Ref<PriceButton> one, ten;
  engine::Ref<engine::Text> multipleChestOpenText;

  static void Show(const OpenedChests& opened);
  static bool IsDone();

  void Open() override;
  void OnClick(const engine::TouchEvent& event) override;
  ItemList Held() const override;

  void BoughtChestOne() { Buy(false); }
  void BoughtChestTen() { Buy(true); }

  // Called by its timelines:
  void Land();
  void Snap();
  void Burst();
  void Rise();
  void Swell();
  void Slam();
  RECORD_OF(ChestPopup, CustomPopup, lights, usual, enchanted, deepParts, brightParts, chestPanelHandler, rewardItem,
            rewardItems, headerText, rewardItemName, keyAmountText, tapToText, stage, backdrop, flash, buttons, one,
            ten, multipleChestOpenText)
  ACTIONS_OF(ChestPopup, CustomPopup, BoughtChestOne, BoughtChestTen, Land, Snap, Burst, Rise, Swell, Slam)

 private:
  enum class Moment { Closed, Opening, Told };

  void Init();
  void PlaceHeader(float middle);
  void Paint(const Light& light);
  void PlaySequences();
  void AddTiles();
  void AddNotes(const std::vector<float>& landings);
  void Ring();
  void LandTile(int index);
  void HoldBreath();
  void Knock();
  void Strike(engine::HapticPreset how);
  void Skip();
  void Tell();
  bool OfferMore();
  engine::Task<> SellGems();
  engine::Task<> LetBuy();
  void Buy(bool several);
  void Disappear();
  bool IsMany() const { return opened.items.Count() != 1; }

  std::deque<OpenedChests> waiting;
  OpenedChests opened;
  ItemRarity best = ItemRarity::Common;
  Moment moment = Moment::Closed;
  bool isSkipping = false;
  engine::Task<> falling, offering, shopping;
  engine::Sequence chestSequence;
};
