#pragma once
#include "engine/content/AssetRef.h"
#include "engine/core/Component.h"
#include "engine/data/Record.h"

// A row with the hero's spells or passive skills, and the free places for more.
class PauseSkillBar final : public engine::Component {
 public:
  bool isActiveBar = false;
  engine::AssetRef item{"popups/pause-skill"};  // the template of a place; it has a PauseSkillBarItem
  float width = 116;                            // width of a place

  void Show();  // shows the present skills
  RECORD(PauseSkillBar, isActiveBar, item, width)
};
