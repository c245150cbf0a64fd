#pragma once
#include <functional>
#include <memory>
#include <string>

#include "player/progress/AdData.h"
#include "ui/PriceButton.h"
#include "ui/buying/IapManager.h"

enum class PayWith { Nothing, Advert, Gems, Gold, Money };

// Something that is sold, and how it is paid. What was paid for is given once, whatever becomes of the card or popup
// that showed it: until an advert has ended it may show something else, or be gone.
struct Sale {
  PayWith with = PayWith::Nothing;
  int price = 0;  // in gems or gold
  // How often it may be had: needed for an advert, and for what else is counted. One is spent with each payment.
  RewardedType attempts = RewardedType::count;
  ContextCategory category = ContextCategory::Null;  // of the expense, for analytics
  // Called when it is paid: gives it, books it in its record, and returns what the player sees of it. It knows what is
  // sold by itself: what was drawn and shown isn't drawn again.
  std::function<ItemList()> give = {};
  // For money: the store's product, and what IapManager tells its row of SOLD. That row gives it, not `give`.
  std::string product = {}, offerId = {};
  // Where it is sold. It also decides where the player is led who lacks gems or gold.
  IapMenu menu = IapMenu::SHOP;

  // Shows what was bought. False: that isn't possible any more, and home does it.
  using Show = std::function<bool(const ItemList& bought)>;
  void Pay(Show show = nullptr) const;
  bool IsSame(const Sale& other) const;  // costs the same
  Price Cost() const;                    // in gems or gold, beside what the player has
  void ShowCost(PriceButton& at) const;  // from now on, whatever the player gains or spends
  bool TrySpend() const;                 // takes that alone. For what is no ware, such as going on in an event

  // While somebody keeps what Hold returns, such as a popup that asks whether to buy, and until the end of an advert or
  // a payment, whatever is for sale stays as it is: records wait with the offers of a new day.
  static std::shared_ptr<const void> Hold();
  static bool IsHeld();

  static inline engine::Static<engine::Event<>> OnSold;  // cards show the present state

  // Shows an advert for something that is no ware. `give` is called wherever the player is when it ends, and returns
  // what `show` then shows, or home if that is gone. Without a prize its list is absent.
  static void GiveForAdvert(RewardedType attempts, std::function<ItemList()> give, Show show);
  // Gives this in place of what an advert was watched for, if it came too late for that. Home shows it.
  static void GiveInstead(const ItemList& items);

  // Leads whoever lacks gems or gold to where there are more: the small shop, or the section of the shop.
  static void LeadToMore(ItemType lacking, IapMenu from);
  // The latter, from any panel; written in the menu's shop. `isOnGoods`: prices come to lie under the player's thumb.
  static void LeadToShop(ItemType lacking, bool isOnGoods = true);

 private:
  static void Watch(RewardedType attempts, std::function<void()> earned);
  static void Present(const ItemList& given, const Show& show);
  void Buy(Show show) const;
  void Deliver(const Show& show) const;
};
