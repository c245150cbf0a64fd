#pragma once
#include "menu/heroes/HeroCard.h"
#include "ui/CustomPopup.h"
#include "ui/items/RewardTile.h"

// Takes a hero back to level 1: all that his levels have cost comes back.
class SalvageHeroPopup final : public CustomPopup {
 public:
  engine::Ref<HeroCard> before, after;
  engine::Ref<engine::Text> levelBefore, levelAfter;
  engine::Ref<RewardTile> gold, runes;

  void Open() override;  // for the hero whom the panel shows
  void Open(HeroType whom);
  void OnSalvagePressed();
  RECORD_OF(SalvageHeroPopup, CustomPopup, before, after, levelBefore, levelAfter, gold, runes)
  ACTIONS_OF(SalvageHeroPopup, CustomPopup, OnSalvagePressed)

 private:
  HeroType type = HeroType::Dived;
};
