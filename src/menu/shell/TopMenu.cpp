#include "menu/shell/TopMenu.h"

#include "base/save/SaveLoadManager.h"
#include "engine/core/SceneObject.h"
#include "player/progress/StageProgressData.h"
#include "ui/Popups.h"

COMPONENT(TopMenu);
COMPONENT(LaterEntry);

void TopMenu::Open() {
  for (LaterEntry* each : Object().GetAllInChildren<LaterEntry>(true)) each->Object().SetActive(each->IsThere());
  DropDownMenu::Open();
}

void TopMenu::OpenPopup(const std::string& path) { Popups::Open(path); }

bool LaterEntry::AreOpen() { return Saved<StageProgressData>().HasSeenStageOpen(1); }
