#pragma once
#include <string>

#include "player/items/Gear.h"

// Data for the presentation of a fusion.

struct FuseItemData {
  GearPtr Gear;                     // a copy, as the piece was
  engine::Vec2 InitialPosition{0};  // on the screen
};

// A value of the piece that has changed.
struct EndProductDetails {
  std::string DetailName;  // a key of the texts
  double DetailFromValue = 0, DetailToValue = 0;
};

struct EndProductData {
  GearPtr Gear;
  // Attack or health, then the level limit.
  engine::List<::EndProductDetails> EndProductDetails = engine::List<::EndProductDetails>::New();

  static EndProductData Of(const ::Gear& mainGear, const GearPtr& product);
};

struct FusePopupData {
  engine::List<FuseItemData> ItemsToFuse;  // the main piece first
  EndProductData EndProduct;
};
