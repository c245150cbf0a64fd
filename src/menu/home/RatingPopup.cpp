#include "menu/home/RatingPopup.h"

#include "base/save/SaveLoadManager.h"
#include "menu/home/MainPanel.h"
#include "menu/shell/Arrivals.h"
#include "partners/notifications/RatingPrompt.h"
#include "player/heroes/HeroesData.h"
#include "ui/Popups.h"
#include "ui/ToastManager.h"

COMPONENT(RatingPopup);

namespace {

// Only at home, and over nothing that the player has opened himself.
bool IsDue() { return RatingPrompt::IsWaiting() && *CustomPopup::count == 0 && (*MainPanel::instance)->isActive; }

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
