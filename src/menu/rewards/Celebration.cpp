#include "menu/rewards/Celebration.h"

#include "base/settings/HapticManager.h"
#include "engine/ui/Timelines.h"
#include "ui/ThumbRests.h"

COMPONENT(Celebration);

void Celebration::Open() {
  IsInputEnabled = false;
  if (goOn) goOn->SetActive(false);
  CustomPopup::Open();
  Need<engine::Timelines>()->Play("celebrate");
}

void Celebration::Close() {
  Need<engine::Timelines>()->Stop();
  CustomPopup::Close();
}

void Celebration::Hit() {
  HapticManager::PlayHapticPreset(engine::HapticPreset::HeavyImpact);
  SfxManager::Play2D(blow);
}

engine::Task<> Celebration::ShowRewards() {
  if (rewards) co_await rewards->AppearAsync();
  goOn->SetActive(true);
  goOn->Need<engine::Timelines>()->Play("come");
  co_await engine::WaitUntil(ThumbRests());  // further taps wait: the player sees first what was won
  LetClose();
}
