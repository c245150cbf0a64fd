#pragma once
#include "menu/hall/RunningValue.h"

// What a hero's levels and stars raise: how much it is, and what the next one would add.
class HeroValue final : public engine::Component {
 public:
  engine::Ref<RunningValue> value;
  engine::Ref<engine::Text> gain;  // none: shows no gain

  struct Bonus {
    double now, next;  // multipliers; the same: nothing would be added
    bool isAttack;
  };
  void Show(const Bonus& bonus, bool runs);  // runs: from what was shown before, with the difference
  void ShowGain(int more, const std::string& key);
  RECORD(HeroValue, value, (gain, Optional()))
};
