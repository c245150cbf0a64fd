#pragma once
#include "menu/shell/MenuWallet.h"
#include "menu/shop/RouletteItem.h"
#include "ui/CustomPopup.h"

// A spin: the card comes forward out of the shop, its strip flies, slows down, and stands at the prize. A tap ends that
// at once; another one lets the prize fly to where it is kept. The player owns it from the beginning.
class RoulettePopup final : public CustomPopup, public HoldsRewards {
 public:
  engine::Ref<RouletteItem> card;

  void Spin(RouletteItem& shown);  // shows the last spin of the record; `shown` is the card in the shop
  void Open() override;
  void Close() override;
  void OnClosed() override;
  void OnClick(const engine::TouchEvent& event) override;
  ItemList Held() const override { return isOpen ? spin.won : ItemList(); }
  RECORD_OF(RoulettePopup, CustomPopup, card)

 private:
  engine::Task<> Run();
  void Tell();

  RouletteSpin spin;
  engine::Ref<RouletteItem> origin;
  engine::Task<> running;
  bool isTold = false;
};
