#pragma once
#include "engine/ui/ScrollView.h"
#include "menu/shop/RouletteData.h"
#include "ui/CustomPopup.h"
#include "ui/Pages.h"

// How likely each prize of the roulette is: of the next spin, and of golden ones.
class RouletteInfoPopup final : public CustomPopup {
 public:
  engine::Ref<Pages> pages;
  engine::Ref<engine::ScrollView> freeList, goldList;
  engine::AssetRef tile = "popups/roulette-chance";  // has a RewardTile and a text "chance"

  void Open() override;
  RECORD_OF(RouletteInfoPopup, CustomPopup, pages, freeList, goldList, tile)

 private:
  void Fill(engine::ScrollView& list, const RoulettePrizes& prizes) const;
};
