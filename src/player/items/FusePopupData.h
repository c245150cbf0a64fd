#pragma once
#include <string>

#include "player/items/Gear.h"

// What the presentation of a fusion shows.

struct FuseItemData {
  GearPtr Gear;                     // a copy, as the piece was
  engine::Vec2 InitialPosition{0};  // on the screen
};

// A value that changed.
struct EndProductDetails {
  std::string DetailName;
  double DetailFromValue = 0, DetailToValue = 0;
};

struct EndProductData {
  GearPtr Gear;
  engine::List<::EndProductDetails> EndProductDetails = engine::List<::EndProductDetails>::New();
};

struct FusePopupData {
  engine::List<FuseItemData> ItemsToFuse;  // the main piece first
  EndProductData EndProduct;
};
