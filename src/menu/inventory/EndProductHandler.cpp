#include "menu/inventory/EndProductHandler.h"

#include "base/sounds/SfxManager.h"
#include "base/texts/LanguageManager.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/Timelines.h"
#include "ui/Blow.h"

using namespace engine;

COMPONENT(EndProductHandler);

namespace {

constexpr float kFirstDetail = 1.5f, kNextDetail = 1;  // seconds
constexpr float kPale = 0.4f, kDim = 0.45f;            // how much of its colour the title and the screen take

}  // namespace

void EndProductHandler::Init(const EndProductData& data, const Gear& mainGear) {
  Need<Timelines>()->Play("hide").Complete();
  const Gear& gear = *data.Gear;
  isNewRarity = gear.rarity > mainGear.rarity;
  isGreat = gear.rarity >= ItemRarity::Epic;
  uiItem->InitializeItem(data.Gear, false, false);
  uiItem->UpdateVisuals(true, true);
  uiItem->ToggleTypeIcon(false);
  uiItem->tile->text->Object().SetActive(false);

  const std::string rarity = "ui_inventory_itemRarity_" + EnumName(gear.rarity);
  rarityTitle->Show("ui_+x", gear.subRarity);
  if (isNewRarity) {
    rarityTitle->Write(
        [rarity] { return FillIn(LanguageManager::GetString("ui_fuse_rarity"), LanguageManager::GetString(rarity)); });
  }
  endProductNameTmp->Write([gear = data.Gear] { return gear->GetName(); });
  endProductLevelTmp->Show("ui_level", gear.level);
  rarityBonusText->SetKey(rarity);
  rarityBonusText->color = gear.GetColor();
  rarityDescText->Write([gear = data.Gear] { return gear->GetAttributeString(static_cast<int>(gear->rarity)); });
  statisticIcon->SetPicture(gear.HasAttackPower() ? attack : health);
  rarityImage->SetPicture(raritySprites.Get(gear.rarity));
  newMark->SetActive(isNewRarity);
  const Color light = colors.Get(gear.rarity);
  const auto tint = [&light](Graphic& graphic, float part, float more) {
    const auto mixed = [part, more](float value) { return value * part + more; };
    graphic.color = {mixed(light.r), mixed(light.g), mixed(light.b), graphic.color.a};
  };
  for (const Ref<Graphic>& each : colored) tint(*each, 1, 0);
  tint(*rarityTitle, kPale, 1 - kPale);
  tint(*wholeScreen, kDim, 0);
  wholeScreen->Object().SetActive(isGreat);
  for (int i = 0; i < endProductDetailsHandlers.Count(); i++) {
    endProductDetailsHandlers[i]->Init(data.EndProductDetails[i]);
  }
}

Sequence EndProductHandler::PlaySequence() {
  const Timelines& movements = *Need<Timelines>();
  const Sequence sequence = Sequence::New(this).Unscaled();
  sequence.Insert(0, movements.Make("come"));
  for (int i = 0; i < endProductDetailsHandlers.Count(); i++) {
    sequence.Insert(kFirstDetail + kNextDetail * static_cast<float>(i), endProductDetailsHandlers[i]->PlaySequence());
  }
  sequence.Append(movements.Make("bonus"));
  return sequence;
}

void EndProductHandler::Strike() {
  Blow::Strike(Object(), HapticPreset::HeavyImpact);
  SfxManager::PlayMetaSfx(MetaType::UpgradeRank);
  confetti->SetActive(isGreat);
}

void EndProductHandler::ShowBonus() {
  if (isNewRarity) SfxManager::Play2D(SoundEvent::ui_meta_bonus_bell);
}
