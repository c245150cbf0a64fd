#include "menu/pass/BattlePassStartPopup.h"

#include "base/sounds/SfxManager.h"
#include "menu/pass/BattlePassManager.h"
#include "menu/pass/Pass.h"
#include "menu/shell/HomeIcons.h"

COMPONENT(BattlePassStartPopup);

void BattlePassStartPopup::Open() {
  if (isOpen || Pass().IsStartPopupShown() || Pass().IsEventFinished()) return;
  titleText->Write([] { return Pass().GetTitle(); });
  seasonText->Write([] { return Pass().GetSeasonNumberText(); });
  infoText->Write([] { return Pass().GetQuestInfoText(); });
  SeasonPopup::Open();
  SfxManager::Play2D(SoundEvent::ui_meta_season_begin);
}

void BattlePassStartPopup::Begin() {
  Close();
  (*BattlePassManager::Instance)->BeginSeason();
}

// Whoever taps on without looking sweeps it away, and meets it again when he comes home next.
void BattlePassStartPopup::Leave() {
  const bool isMeant = !IsResting();
  Close();
  if (!isMeant) return;
  Pass().StartPopupShown();
  HomeIcons::FlyTo(HomeIconPlace::Pass);
}
