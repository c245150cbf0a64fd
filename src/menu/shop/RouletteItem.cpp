#include "menu/shop/RouletteItem.h"

#include <utility>

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/sounds/SfxManager.h"
#include "base/texts/LanguageManager.h"
#include "engine/ui/Group.h"
#include "menu/shop/RouletteInfoPopup.h"
#include "menu/shop/RoulettePopup.h"
#include "ui/Popups.h"
#include "ui/ThumbRests.h"
#include "ui/ToastManager.h"

COMPONENT(RouletteItem);

namespace {

RouletteData& Roulette() { return Saved<RouletteData>(); }

}  // namespace

void RouletteItem::Awake() {
  strip->OnPassed.Add(this, [this] {
    pointer->Play("tick");
    SfxManager::Play2D(SoundEvent::ui_meta_roulette_tick);
  });
}

void RouletteItem::Initialize() {
  const RouletteType type = Roulette().NextType();
  strip->Show(Roulette().GetStrip());
  Paint(type);
  const int before = std::exchange(shownType, static_cast<int>(type));
  if (before != -1 && before != shownType) Need<engine::Group>()->RestUntil(ThumbRests::AfterPrice());
}

void RouletteItem::Paint(RouletteType type) {
  const bool isGolden = type == RouletteType::Golden;
  frame->SetPicture(isGolden ? goldenFrame : usualFrame);
  strip->Need<engine::Image>()->color = isGolden ? goldenStrip : usualStrip;
  defaultTag->SetActive(isGolden && Roulette().RemoteData.valueTagPreset > 0);
  tagText->Show("ui_store_x_value", Roulette().RemoteData.valueTag);
  ShowButtons(type);
}

void RouletteItem::ShowButtons(RouletteType type) {
  const Sale sale = Roulette().GetSale();
  const bool isForGems = type == RouletteType::Golden && Roulette().RemoteData.goldenWithGem;
  defaultButton->Object().SetActive(type != RouletteType::Rewarded && !isForGems);
  adButton->Object().SetActive(type == RouletteType::Rewarded);
  gemButton->Object().SetActive(isForGems);
  gemButton->Show({sale.Cost()});
  defaultButton->text->Write([type, product = sale.product] {
    return type == RouletteType::Golden ? orvell::OrvellFramework::GetLocalizedProductPriceString(product)
                                        : LanguageManager::GetString("ui_free");
  });
  const bool hasAttempt = Roulette().HasAttempt();
  for (CustomButton* each : {defaultButton.Get(), adButton.Get(), gemButton->Need<CustomButton>()}) {
    if (!hasAttempt) each->Disable();
    if (hasAttempt && each != gemButton->Need<CustomButton>()) each->Enable();
  }
  leftText->Object().SetActive(type != RouletteType::Free);
  leftText->Show("ui_ad_remainingAttempts", Roulette().GetAttempts());
}

void RouletteItem::Claim() {
  if (!Roulette().HasAttempt()) {
    const int seconds = static_cast<int>(Roulette().GetTimePassed().TotalSeconds());
    return ToastManager::Show("ui_refreshIn", LanguageManager::GetRemainingTimeString(seconds));
  }
  Roulette().GetSale().Pay([card = engine::Ref<RouletteItem>(this)](const ItemList&) {
    if (card) Popups::Get<RoulettePopup>("popups/roulette")->Spin(*card);
    return static_cast<bool>(card);
  });
}

void RouletteItem::OpenInfo() { Popups::Open("popups/roulette-info"); }
