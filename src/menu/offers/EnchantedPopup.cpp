#include "menu/offers/EnchantedPopup.h"

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "menu/shell/GoNow.h"
#include "player/offers/OffersData.h"
#include "ui/UIScenePopupManager.h"

COMPONENT(EnchantedPopup);

void EnchantedPopup::Open() {
  const auto offer = Saved<OffersData>().GetOfferDataFromGroupId(OfferData::kEnchanted);
  if (isOpen || !offer) return;
  const bool isForced = UIScenePopupManager::IsForcing(this);
  bg->SetPicture(orvell::OrvellFramework::Settings().enchantedIsRed ? redBg : yellowBg);
  CustomPopup::Open();
  CountShowing(isForced);
}

engine::Task<> EnchantedPopup::CountShowing(bool isForced) {
  const bool isSeen = co_await UIScenePopupManager::Seen(this);
  const auto offer = Saved<OffersData>().GetOfferDataFromGroupId(OfferData::kEnchanted);
  if (isSeen && offer) offer->OnShown(isForced);
}

void EnchantedPopup::GetNow() { GoNow::To(CustomEventType::OpenXEnchantedChests, {this}); }
