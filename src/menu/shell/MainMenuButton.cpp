#include "menu/shell/MainMenuButton.h"

#include <limits>

COMPONENT(MainMenuButton);

void MainMenuButton::UpdateSprite(const engine::AssetRef& picture) {
  iconImage->SetPicture(picture);
  UpdateSize();
}

void MainMenuButton::UpdateSize() {
  iconImage->TakePictureSize();
  Get<engine::Rect>()->SetSize(iconImage->GetRect().sizeDelta);
}

void MainMenuButton::UpdateSiblingIndex() {
  if (hasSiblingIndex) Object().SetSiblingIndex(siblingIndex < 0 ? std::numeric_limits<int>::max() : siblingIndex);
}

void MainMenuButton::OnEnable() {
  UpdateSiblingIndex();
  SiblingUpdater::Subscribe(this);
}

void MainMenuButton::OnDisable() { SiblingUpdater::Unsubscribe(this); }

void SiblingUpdater::Subscribe(MainMenuButton* button) {
  for (const auto& each : *List) each->UpdateSiblingIndex();
  List->Add(button);
}

void SiblingUpdater::Unsubscribe(MainMenuButton* button) { List->Remove(button); }
