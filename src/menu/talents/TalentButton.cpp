#include "menu/talents/TalentButton.h"

#include "base/save/SaveLoadManager.h"
#include "player/config/GameSettings.h"

using engine::Color;

COMPONENT(TalentButton);

void TalentButton::Show(TalentType type, TalentState state) {
  shown = state;
  const bool isClosed = state == TalentState::Closed, isBought = state == TalentState::Bought;
  rim->SetPicture(isClosed ? closedRim : isBought ? boughtRim : openRim);
  if (const engine::AssetRef* own = faces.Find(type)) face->SetPicture(isClosed ? closedFace : *own);
  if (const engine::AssetRef* own = SaveLoadManager::Refs().talentSpriteRefs.Find(type)) icon->SetPicture(*own);
  icon->color = isClosed ? closedIcon : Color();
  glow->SetActive(state == TalentState::Open);
  check->SetActive(isBought);
  if (lock) lock->SetActive(isClosed);
}

void TalentButton::Change(TalentType type, TalentState state) {
  if (state == shown) return;
  Show(type, state);
  Need<engine::Timelines>()->Play(state == TalentState::Bought ? "buy" : "open");
}
