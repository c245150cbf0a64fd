#pragma once
#include <functional>
#include <optional>

#include "player/items/Item.h"
#include "player/rewards/RemoteRewardData.h"
#include "ui/buying/Sale.h"

// What it costs to join an event or to go on in it, or that it is free: kit/price.
class PriceButtonContainer final : public engine::Component {
 public:
  using Bought = std::function<void(bool isPaid, ItemType lacking)>;
  using GemSpend = std::function<void(int amount)>;
  engine::Ref<PriceButton> priceButtonGo;
  engine::Ref<engine::SceneObject> freeButtonGo;

  // The price is gold or gems; an empty one is free. It is paid once: more taps on it do nothing. Who can't pay is told
  // what he lacks, for MiniShopPopup::OpenFor.
  void Initialize(const RemoteRewardData& price, Bought onBought, GemSpend onGemSpend = {});
  void Buy();
  void ToggleButtons(bool state);  // whether they take touches

  RECORD(PriceButtonContainer, priceButtonGo, freeButtonGo)
  ACTIONS(PriceButtonContainer, Buy)

 private:
  ItemPtr price;             // null: free
  std::optional<Sale> sale;  // absent: nobody can pay that price
  Bought onBought;
  GemSpend onGemSpend;
  bool isPaid = true;
};
