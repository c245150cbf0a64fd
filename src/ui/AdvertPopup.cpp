#include "ui/AdvertPopup.h"

#include "base/save/SaveLoadManager.h"
#include "base/texts/LanguageManager.h"
#include "engine/ui/Timelines.h"
#include "player/progress/CustomEventTracker.h"
#include "ui/Popups.h"
#include "ui/ToastManager.h"

COMPONENT(AdvertPopup);

namespace {

constexpr int kSeconds = 3;

}  // namespace

void AdvertPopup::Begin(RewardedType type, std::function<void()> onSuccess, std::function<void()> onFailure) {
  placement = type;
  reward = std::move(onSuccess);
  refusal = std::move(onFailure);
  Open();
}

void AdvertPopup::Open() {
  CustomPopup::Open();
  counting = Count();
}

engine::Task<> AdvertPopup::Count() {
  close = &leave->Object();
  take->Disable();
  take->isInteractable = false;
  for (int left = kSeconds; left > 0; left--) {
    countText->SetText(std::to_string(left));
    countText->Need<engine::Timelines>()->Play("beat");
    co_await engine::WaitSecondsUnscaled(1);
  }
  countText->SetText("0");
  take->Enable();
  take->isInteractable = true;
  take->Need<engine::Timelines>()->Play("earned");
  close = &take->Object();
}

void AdvertPopup::TakeReward() {
  const auto paid = std::exchange(reward, nullptr);
  refusal = nullptr;
  Close();
  Saved<AdData>().GetRewardedAdData(placement).SpendAttempt();
  CustomEventTracker::GainProgress(CustomEventType::WatchXRewarded, 1);
  if (paid) paid();
  SaveLoadManager::SaveAllDirty();
}

void AdvertPopup::Close() {
  counting.Cancel();
  CustomPopup::Close();
  if (const auto refused = std::exchange(refusal, nullptr)) refused();
}

// ---- Who asks for one

bool PlaceholderAdverts::ShowRewarded(RewardedType type, std::function<void()> onSuccess,
                                      std::function<void()> onFailure) {
  auto* popup = Popups::Get<AdvertPopup>("popups/advert");
  if (popup->isOpen) return false;  // a second tap must not earn another placement's reward
  AdData& counts = Saved<AdData>();
  counts.adCount++;
  counts.SetDirty();
  popup->Begin(type, std::move(onSuccess), std::move(onFailure));
  return true;
}

void PlaceholderAdverts::ShowAttemptToast(int secondsToNext) {
  if (secondsToNext < 0) return ToastManager::Show("ui_no_connection");
  ToastManager::Show("ui_refreshIn", LanguageManager::GetRemainingTimeString(secondsToNext));
}
