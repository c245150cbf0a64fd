#pragma once
#include "engine/ui/Text.h"
#include "menu/rewards/Celebration.h"

// The account has reached a level: its emblem, which is the wallet's ring, and what the level gives. A tap sends both
// to where they belong.
class LevelUpPopup final : public Celebration {
 public:
  engine::Ref<engine::Text> currentLevelTmp, levelUpTmp;
  engine::Ref<engine::Rect> emblem;

  void Appear(int level, const ItemList& items);
  void Close() override;
  RECORD_OF(LevelUpPopup, Celebration, currentLevelTmp, levelUpTmp, emblem)
};
