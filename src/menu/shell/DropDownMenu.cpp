#include "menu/shell/DropDownMenu.h"

#include "menu/shell/NavMenuController.h"
#include "ui/CustomPopup.h"

COMPONENT(DropDownMenu);

void DropDownMenu::Open() {
  if (open || *CustomPopup::count > 0) return;
  open = true;
  CustomButton::OnClickedButton->Add(this, &DropDownMenu::OnClickCustomButton);
  (*NavMenuController::instance)->OnBlankPress.Add(this, &DropDownMenu::Close);
  CustomPopup::OnPopupOpen->Add(this,
                                [this](const OpenPopUpData&) { Close(); });  // this menu would lie above the popup
  menu->Play("open");
}

void DropDownMenu::Close() {
  if (!open) return;
  StopListening();
  menu->Play("close");
}

void DropDownMenu::OnClickCustomButton(ButtonCategory clicked) {
  if (clicked != category) Close();
}

void DropDownMenu::StopListening() {
  open = false;
  CustomButton::OnClickedButton->Remove(this, &DropDownMenu::OnClickCustomButton);
  CustomPopup::OnPopupOpen->RemoveAll(this);
  if (NavMenuController* shell = *NavMenuController::instance) shell->OnBlankPress.Remove(this, &DropDownMenu::Close);
}
