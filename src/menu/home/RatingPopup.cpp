#include "menu/home/RatingPopup.h"

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "menu/home/MainPanel.h"
#include "menu/shell/Arrivals.h"
#include "partners/notifications/RatingPrompt.h"
#include "player/heroes/HeroesData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TrackingEventData.h"
#include "player/progress/TutorialData.h"
#include "ui/Popups.h"
#include "ui/ToastManager.h"

using orvell::OrvellFramework;

COMPONENT(RatingPopup);

namespace {

// The first victory leads on: its rewards hold the key to the first chest, and that a piece of gear to wear. Whoever is
// shown around is asked after all of it.
bool IsOnTheWayToAChest() {
  return !OrvellFramework::Settings().skipTutorial && !Saved<TutorialData>().keyTutorialDone &&
         Saved<StageProgressData>().CanGainBossRewards();
}

// The first time it ends what the first victory has led to; later it waits for a homecoming that brings nothing else.
// Only after a battle that was won, whatever else made the player happy, and never over anything that he has opened.
bool IsDue() {
  return RatingPrompt::IsWaiting() && Saved<TrackingEventData>().lastLevelSucceed &&
         (Arrivals::MayOpen() || !RatingPrompt::WasAnswered()) && *CustomPopup::count == 0 &&
         (*MainPanel::instance)->isActive && Saved<StageProgressData>().GetLastUnlockedStageIndex() > 0 &&
         !IsOnTheWayToAChest();
}

engine::Task<> Show() {
  RatingPrompt::Begin();
  co_await Popups::Open("popups/rating")->Closed();
}

ARRIVAL(Rating, &IsDue, &Show);

}  // namespace

void RatingPopup::Open() {
  Saved<HeroesData>().GetCurrentHero()->GetPortraitSprite(true, [picture = hero](auto sprite) {
    if (picture) picture->sprite = std::move(sprite);
  });
  CustomPopup::Open();
}

void RatingPopup::Rate() {
  if (!RatingPrompt::Rate()) ToastManager::Show("ui_rating_thanks");
  CustomPopup::Close();
}

void RatingPopup::Close() {
  if (isOpen) RatingPrompt::Postpone();
  CustomPopup::Close();
}
