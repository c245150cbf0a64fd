#include "ui/AdvertPopup.h"

#include "engine/ui/Timelines.h"

using Format = brennet::Ads::Format;

COMPONENT(AdvertPopup);

namespace {

constexpr int kSeconds = 3;

}  // namespace

void AdvertPopup::Open() {
  const bool isPaid = format == Format::Rewarded;
  isSeen = false;
  countText->Object().SetActive(isPaid);
  take->Object().SetActive(isPaid);
  promise->SetKey(isPaid ? "ui_advert_text" : "ui_advert_break");
  close = &leave->Object();
  CustomPopup::Open();
  counting = isPaid ? Count() : LetLeave();
}

engine::Task<> AdvertPopup::Count() {
  leave->Object().SetActive(true);
  take->Disable();
  take->isInteractable = false;
  for (int left = kSeconds; left > 0; left--) {
    countText->SetText(std::to_string(left));
    countText->Need<engine::Timelines>()->Play("beat");
    co_await engine::WaitSecondsUnscaled(1);
  }
  isSeen = true;
  countText->SetText("");
  take->Enable();
  take->isInteractable = true;
  leave->Object().SetActive(false);  // nobody should fear to lose an earned reward by leaving
  take->Need<engine::Timelines>()->Play("earned");
  close = &take->Object();
}

engine::Task<> AdvertPopup::LetLeave() {
  leave->Object().SetActive(false);
  if (format == Format::Interstitial) co_await engine::WaitSecondsUnscaled(1);
  leave->Object().SetActive(true);
  isSeen = true;
}

void AdvertPopup::Close() {
  counting.Cancel();
  CustomPopup::Close();
}
