#pragma once
#include "menu/hall/BonusRow.h"
#include "player/heroes/Hero.h"

// What one star or so many levels give a hero: popups/hero-bonus, a BonusRow with its number before it.
class HeroBonus final : public engine::Component {
 public:
  engine::Ref<BonusRow> row;
  engine::Ref<engine::SceneObject> star, rim;
  engine::Ref<engine::Text> number;
  engine::Color coming, golden;  // of the first star that he lacks; of the one just won

  // `index` counts from 0. In full: also what that star adds to his ultimate.
  void ShowStar(const Hero& hero, int index, bool inFull);
  void ShowLevels(const Hero& hero, int index);
  void Gild(bool on);
  RECORD(HeroBonus, row, star, rim, number, coming, golden)

  static int LevelOf(int index) { return 20 * (index + 1); }

 private:
  void Show(const std::string& words, const std::string& more, int index, int reached);
};
