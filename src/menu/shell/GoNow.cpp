#include "menu/shell/GoNow.h"

#include <algorithm>

#include "menu/shell/NavMenuController.h"
#include "ui/CustomPopup.h"

namespace {

std::vector<QuestPlace>& Places() {
  static std::vector<QuestPlace> places;
  return places;
}

const QuestPlace* PlaceOf(CustomEventType kind) {
  const auto found = std::ranges::find_if(Places(), [kind](const QuestPlace& each) {
    return std::ranges::find(each.kinds, kind) != each.kinds.end() && (!each.isThere || each.isThere());
  });
  return found == Places().end() ? nullptr : &*found;
}

}  // namespace

bool GoNow::Add(QuestPlace place) {
  Places().push_back(std::move(place));
  return true;
}

void GoNow::To(CustomEventType kind, std::initializer_list<CustomPopup*> popupsToClose) {
  for (CustomPopup* each : popupsToClose) each->Close();
  NavMenuController* const menu = *NavMenuController::instance;
  if (!menu) return;
  const QuestPlace* place = PlaceOf(kind);
  const bool isLocked = place && menu->IsPanelLocked(place->panel);
  menu->ChangePanel(place && !isLocked ? place->panel : NavMenu::kHomePanel);
  if (isLocked) {
    menu->tabs->tabs[place->panel]->Click();  // its lock tells what opens it
  } else if (place && place->open) {
    place->open();
  }
}
