#pragma once
#include "engine/core/Component.h"
#include "engine/ui/Text.h"
#include "run/screens/PauseSkillBarItem.h"
#include "ui/items/UIItem.h"

// The weapon that the hero carries, and how far he has come with it. Who has never seen his inventory isn't told of it.
class MainSkillBar final : public engine::Component {
 public:
  engine::Ref<PauseSkillBarItem> item;
  engine::Ref<engine::Text> skillName;
  engine::Ref<UIItem> uiItem;
  engine::Ref<engine::SceneObject> noWeaponText, noWeaponIcon;

  void Show();  // what he has now
  RECORD(MainSkillBar, item, skillName, uiItem, noWeaponText, noWeaponIcon)
};
