#pragma once
#include <memory>
#include <string>
#include <vector>

class IBaseIAPProduct;

// The store's products as the game ships with them, and what they are worth, for checks of what badges promise. What
// things are worth is reckoned with a player's records, so these must be loaded.
class ShippedGoods {
 public:
  ShippedGoods();
  std::shared_ptr<const IBaseIAPProduct> Find(const std::string& id) const;  // null: there is none
  // What its contents cost singly, in dollars: in gems of the smallest pack. The stage counts from 0.
  double PriceSingly(const IBaseIAPProduct& product, int stage) const;

 private:
  std::vector<std::shared_ptr<const IBaseIAPProduct>> products;
  double gemsForADollar = 0;
};
