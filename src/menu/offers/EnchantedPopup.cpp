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
  bg->SetPicture(orvell::OrvellFramework::Settings().enchantedIsRed ? redBg : yellowBg);
  CustomPopup::Open();
  UIScenePopupManager::CountShowing(this, [offer](bool isForced) { offer->OnShown(isForced); });
}

void EnchantedPopup::GetNow() { GoNow::To(CustomEventType::OpenXEnchantedChests, {this}); }
