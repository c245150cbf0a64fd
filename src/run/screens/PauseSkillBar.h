#pragma once
#include "engine/content/AssetRef.h"
#include "engine/core/Component.h"
#include "engine/data/Record.h"

// A row of what the hero has learned, and of the room that is left: spells, or passive skills.
class PauseSkillBar final : public engine::Component {
 public:
  bool isActiveBar = false;
  engine::AssetRef item{"popups/pause-skill"};  // has a PauseSkillBarItem
  float width = 116;                            // of each

  void Show();  // what he has now
  RECORD(PauseSkillBar, isActiveBar, item, width)
};
