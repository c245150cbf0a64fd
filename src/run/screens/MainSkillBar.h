#pragma once
#include "engine/core/Component.h"
#include "engine/ui/Text.h"
#include "run/screens/PauseSkillBarItem.h"
#include "ui/items/UIItem.h"

// The hero's weapon and its level. Hidden from players who have never seen their inventory.
class MainSkillBar final : public engine::Component {
 public:
  engine::Ref<PauseSkillBarItem> item;
  engine::Ref<engine::Text> skillName;
  engine::Ref<UIItem> uiItem;
  engine::Ref<engine::SceneObject> noWeaponText, noWeaponIcon;

  void Show();  // shows the present weapon
  RECORD(MainSkillBar, item, skillName, uiItem, noWeaponText, noWeaponIcon)
};
