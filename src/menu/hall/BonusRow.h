#pragma once
#include <string>

#include "engine/ui/Group.h"
#include "engine/ui/Text.h"
#include "engine/ui/Timelines.h"

// A bonus that comes with a star, a level or a rarity: a kit/bonus-row. Behind a lock until the player has it.
class BonusRow final : public engine::Component {
 public:
  engine::Ref<engine::Group> cg;
  engine::Ref<engine::Text> text;
  engine::Ref<engine::SceneObject> lock, check, next;
  engine::Ref<engine::Graphic> mark;  // in a colour that the caller may choose

  enum class State { Locked, Next, Open };  // `Next`: the first one that is still to come stands out
  void Show(const std::string& words, State state);
  // The bonus has just been reached: its lock trembles and springs open, then the row is as after Show(…, Open).
  engine::Tween Spring();
  RECORD(BonusRow, cg, text, lock, check, next, mark)

 private:
  engine::Tween springing;
};
