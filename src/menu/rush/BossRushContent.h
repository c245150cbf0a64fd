#pragma once
#include <string>

#include "engine/core/Component.h"
#include "engine/data/Record.h"
#include "ui/KitPart.h"
#include "ui/PriceButton.h"
#include "ui/items/RewardRow.h"

// A difficulty of the day's boss rush: what helps, what hinders, what it brings, and what can be done.
class BossRushContent final : public engine::Component {
 public:
  engine::Ref<KitPart> buff, debuff;  // each explains itself at a tap
  engine::Ref<engine::Text> buffText, debuffText;
  engine::Ref<RewardRow> rewards;
  engine::Ref<engine::Text> energyCostText, lockText;
  engine::Ref<PriceButton> gemPlayButton;

  int index = 0;  // 0 normal, 1 extreme

  void UpdateUI();
  void Appear();  // it comes into view: what was under the thumb was something else
  bool CanPlay() const { return state == "fight" || state == "gems"; }
  RECORD(BossRushContent, buff, debuff, buffText, debuffText, rewards, energyCostText, lockText, gemPlayButton, index)

 private:
  const char* State() const;  // its timeline
  std::string state;
};
