#include "run/screens/MainSkillBar.h"

#include "base/save/SaveLoadManager.h"
#include "ecs/Contexts.h"
#include "player/items/GearsData.h"
#include "player/progress/FeatureUnlockData.h"
#include "run/state/GameConfigData.h"

COMPONENT(MainSkillBar);

void MainSkillBar::Show() {
  Object().SetActive(Saved<FeatureUnlockData>().newFeaturePopupInventoryComplete);
  Contexts& contexts = Contexts::sharedInstance();
  const GearPtr& weapon = Saved<GearsData>().equippedGears[0];
  const auto skill =
      contexts.game.GetGroup(GameMatcher::AllOf({GameMatcher::InitialSkill, GameMatcher::Level})).Single();
  const bool isArmed = weapon && skill;
  noWeaponText->SetActive(!isArmed);
  noWeaponIcon->SetActive(!isArmed);
  skillName->Object().SetActive(isArmed);
  uiItem->Object().SetActive(isArmed);
  item->Object().SetActive(isArmed);
  if (!isArmed) return;
  skillName->Write([&data = GameConfigData::Of(*skill)] { return data.GetName(); });
  uiItem->InitializeItem(weapon, false, false, true);
  uiItem->UpdateVisuals(true, true);
  item->SetSkillInfo(*skill);
}
