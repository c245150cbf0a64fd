#include "menu/piggybank/PiggyBankManager.h"

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/time/ServerTimeController.h"
#include "engine/core/Time.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/PiggyBankData.h"
#include "ui/Popups.h"
#include "ui/UIScenePopupManager.h"

using orvell::OrvellFramework;

COMPONENT(PiggyBankManager);

namespace {

constexpr const char* kPopup = "popups/piggybank";

PiggyBankData& Bank() { return Saved<PiggyBankData>(); }

}  // namespace

void PiggyBankManager::Start() {
  Bank().CheckCooldown();
  UpdateIconImage();
  Force();
}

void PiggyBankManager::Update() {
  if (engine::Time::UnscaledNow() < nextLook) return;
  nextLook = engine::Time::UnscaledNow() + 1;
  Bank().CheckCooldown();
  UpdateIconImage();
}

void PiggyBankManager::EnableIcon() {
  Bank().isShown = true;
  Bank().SetDirty();
  UpdateIconImage();
}

// A bank that is full, or whose time runs, gets another icon in the same place.
void PiggyBankManager::UpdateIconImage() {
  const engine::AssetRef& picture = Bank().IsFull() ? fullSprite : normalSprite;
  const bool isLimited = Bank().HasTimeLimit();
  if (icon && icon->picture == picture && static_cast<bool>(icon->end) == isLimited) return;
  icon = HomeIcons::Put({.place = HomeIconPlace::PiggyBank,
                         .picture = picture,
                         .name = "ui_piggyBank_icon",
                         .isThere = [] { return Bank().isShown && Bank().IsThere() && OrvellFramework::CanPurchase(); },
                         .open = [] { Popups::Open(kPopup); }});
  if (isLimited) icon->end = [] { return Bank().GetCloseTime(); };
}

engine::Task<> PiggyBankManager::Force() {
  co_await engine::WaitUntil([] { return ServerTimeController::IsOnline() && OrvellFramework::IsIAPReady(); });
  if (!OrvellFramework::CanPurchase() || !Bank().CanBeForced()) co_return;
  (*UIScenePopupManager::instance)
      ->ShowPopup(Popups::Get(kPopup), FeatureUnlockData::GetFeaturePriority(FeatureType::PIGGYBANK));
}
