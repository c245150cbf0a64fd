#include "menu/meter/RewardMeterManager.h"

#include "menu/meter/RewardMeterPopup.h"
#include "ui/Popups.h"
#include "ui/UIScenePopupManager.h"

COMPONENT(RewardMeterManager);

void RewardMeterManager::Start() {
  constexpr int kPriority = 35;  // after gifts, before what costs money
  const auto offer = RewardMeterPopup::Offer();
  if (!offer || !offer->CanBeShown(OfferTriggerType::MainMenuEnter)) return;
  (*UIScenePopupManager::instance)->ShowPopup(Popups::Get("popups/reward-meter"), kPriority);
}
