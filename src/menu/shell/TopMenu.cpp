#include "menu/shell/TopMenu.h"

#include "menu/shell/NavMenuController.h"
#include "ui/Popups.h"

COMPONENT(TopMenu);

void TopMenu::Open() {
  if (open || *CustomPopup::count > 0) return;
  open = true;
  CustomButton::OnClickedButton->Add(this, &TopMenu::OnClickCustomButton);
  (*NavMenuController::instance)->OnBlankPress.Add(this, &TopMenu::Close);
  CustomPopup::OnPopupOpen->Add(this, [this](const OpenPopUpData&) { Close(); });  // it lies above them
  menu->Play("open");
}

void TopMenu::Close() {
  if (!open) return;
  StopListening();
  menu->Play("close");
}

void TopMenu::OpenPopup(const std::string& path) { Popups::Open(path); }

void TopMenu::OnClickCustomButton(ButtonCategory category) {
  if (category != ButtonCategory::TOPMENU) Close();
}

void TopMenu::StopListening() {
  open = false;
  CustomButton::OnClickedButton->Remove(this, &TopMenu::OnClickCustomButton);
  CustomPopup::OnPopupOpen->RemoveAll(this);
  if (NavMenuController* shell = *NavMenuController::instance) shell->OnBlankPress.Remove(this, &TopMenu::Close);
}

void TopMenu::OnDisable() { StopListening(); }
