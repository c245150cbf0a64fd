#pragma once
#include "base/time/EverySecond.h"
#include "engine/core/Component.h"
#include "engine/data/Record.h"

// Lets the weeks of quests begin and end while the player is in the menu: a new week's quests come within a second, and
// the first week starts as soon as he has opened it. Stands on the menu's canvas.
class QuestWeeks final : public engine::Component {
 public:
  void Update() override;
  RECORD(QuestWeeks)

 private:
  EverySecond second;
};
