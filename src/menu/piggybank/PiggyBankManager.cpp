#include "menu/piggybank/PiggyBankManager.h"

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "engine/core/Time.h"
#include "player/offers/OfferTriggers.h"
#include "player/progress/PiggyBankData.h"
#include "ui/Popups.h"
#include "ui/ToastManager.h"

using orvell::OrvellFramework;

COMPONENT(PiggyBankManager);

namespace {

constexpr const char* kPopup = "popups/piggybank";

PiggyBankData& Bank() { return Saved<PiggyBankData>(); }

void Open() {
  if (!OrvellFramework::HasInternetReachability()) return ToastManager::Show("ui_no_connection");
  Popups::Open(kPopup);
}

UNASKED(
    PiggyBank, .popup = kPopup, .feature = FeatureType::PIGGYBANK,
    .canForce = [](OfferTriggerType type) { return type == OfferTriggerType::MainMenuEnter && Bank().CanBeForced(); });

}  // namespace

void PiggyBankManager::Start() {
  Bank().CheckCooldown();
  UpdateIconImage();
}

void PiggyBankManager::Update() {
  if (!second.HasPassed()) return;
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
                         .open = &Open});
  if (isLimited) icon->end = [] { return Bank().GetCloseTime(); };
}
