#include "ui/items/UIItem.h"

#include "engine/content/Template.h"
#include "engine/core/Tweens.h"

using namespace engine;

COMPONENT(UIItem);

namespace {

constexpr float kUnworn = 11 / 13.0f;  // size compared to a worn piece
constexpr float kHeld = 0.9f;          // while a finger rests on it
constexpr float kSlam = 1.4f;          // size at which it appears

}  // namespace

// ---- Which item

void UIItem::InitializeItem(const ItemPtr& itm, bool updateVisuals, bool buttonEnabled, bool ignoresEffect) {
  Forget();
  ignoreEffect = ignoresEffect;
  item = itm;
  Object().SetActive(item != nullptr);
  if (!item) return;
  tile->Need<CustomButton>()->SetEnabled(buttonEnabled);
  if (buttonEnabled) (isFuse ? item->fuseUiItem : item->uiItem) = &Object();
  if (updateVisuals) UpdateVisuals(false, false);
}

void UIItem::Forget() {
  if (!item) return;
  for (Ref<SceneObject>* shown : {&item->uiItem, &item->fuseUiItem}) {
    if (*shown == &Object()) *shown = nullptr;
  }
}

// ---- What is seen of it

void UIItem::UpdateVisuals(bool fusing, bool popUp) {
  if (!item) return;
  const GearPtr gear = GetGear();
  tile->Show(item, {.isWorn = gear && gear->equipped});
  tile->Need<CustomButton>()->pressedScale = gear ? kHeld : 1;
  glow->SetActive(gear && gear->equipped);
  enchanted->SetActive(gear && gear->isEnchanted());
  ToggleEnchantedEffect(true);
  UpdateSubRarity();
  UpdateUpgradeBadge(fusing || popUp);
  UpdateEquipNotif(fusing || popUp);
  if (gear && !popUp) UpdateScale(gear->equipped && !fusing);
  if (gear && gear->isJoker) Object().SetActive(gear->amount > 0);
}

void UIItem::UpdateScale(bool equipped) { scaler->Object().SetLocalScale(Vec3(equipped ? 1 : kUnworn)); }

void UIItem::UpdateSubRarity() {
  const GearPtr gear = GetGear();
  gradeRarityImage->Object().SetActive(gear && gear->subRarity > 0);
  if (!gear || gear->subRarity == 0) return;
  gradeRarityImage->SetPicture(gradeRaritySprites.Get(gear->rarity));
  gradeText->Show("ui_+x", gear->subRarity);
}

void UIItem::UpdateUpgradeBadge(bool isFusing) {
  const GearPtr gear = GetGear();
  ToggleUpgradeBadge(!isFusing && gear && gear->equipped && gear->CanLevelUp());
}

void UIItem::UpdateEquipNotif(bool isFusing) {
  const GearPtr gear = GetGear();
  const bool isSpare = !isFusing && gear && !gear->equipped && !gear->isJoker;
  const bool isBest = isSpare && gear->IsBestGearOption();
  ToggleEquipableNotif(isBest);
  ToggleSalvageNotif(isSpare && !isBest && gear->level > 1 && !gear->BeatsWorn());
}

void UIItem::ToggleEquipableNotif(bool on) { (isFuse ? fits : equipableNotif)->SetActive(on); }

void UIItem::ToggleTypeIcon(bool on) { tile->worn->SetActive(on); }

void UIItem::ToggleEnchantedEffect(bool on) {
  const GearPtr gear = GetGear();
  const bool isSeen = on && !ignoreEffect && gear && gear->isEnchanted();
  sGradeImage->Object().SetActive(isSeen);
  if (isSeen) sGradeImage->color = gear->GetEnchantColor();
}

// ---- How it moves

// Restores the normal size, since a stopped animation would leave the tile too large.
void UIItem::StopAppearing() {
  if (appearing.IsActive()) scaler->Object().SetLocalScale(restingSize);
  appearing.Kill();
}

void UIItem::ResetValues() {
  StopAppearing();
  outerGlow->color = {1, 1, 1, 0};
  outerGlow->Object().SetActive(false);
  cg->alpha = 1;
  cg->ignoresParents = false;
  scaler->Object().SetActive(true);
}

Sequence UIItem::Appear(float duration, bool setFirstSibling) {
  StopAppearing();
  appearing = Sequence::New(this);
  restingSize = scaler->Object().LocalScale();
  const auto begin = [this, setFirstSibling] {
    if (setFirstSibling) Object().SetSiblingIndex(0);
    cg->ignoresParents = true;
    outerGlow->color = {1, 1, 1, 1};
    outerGlow->Object().SetActive(true);
    scaler->Object().SetActive(true);
    scaler->Object().SetLocalScale(Vec3(kSlam));
  };
  appearing.AppendCallback({this, begin});
  appearing.Append(Tweens::Scale(&scaler->Object(), restingSize, duration * 0.7f));
  appearing.Append(Fade(outerGlow, 0, duration * 0.3f));
  return appearing;
}

UIItem* UIItem::Fly(const GearPtr& gear, Vec3 from, Vec3 to, SceneObject* parent, bool fade, const TweenCall& landed) {
  auto* flying = Assets::Load<Template>("kit/gear")->Make<UIItem>(parent);
  flying->InitializeItem(gear, false, false);
  flying->UpdateVisuals(true, false);
  flying->ToggleTypeIcon(false);
  flying->ResetValues();
  flying->Object().SetPosition(from);
  if (fade) FadeGroup(flying->cg, 0, kFlight).Unscaled();
  Tweens::Move(&flying->Object(), to, kFlight).Unscaled().OnComplete(landed).OnComplete(flying, [flying] {
    flying->Object().Destroy();
  });
  return flying;
}

UIItem* UIItem::CreateUIItemFromGear(const GearPtr& gear, Vec3 initialPosition, Vec3 position, SceneObject* parent,
                                     const TweenCall& callback, bool fade) {
  return Fly(gear, initialPosition, position, parent, fade, callback);
}

UIItem* UIItem::MoveAnimation(Vec3 position, bool fade) {
  SceneObject* parent = &Object();
  for (int i = 0; i < 3 && parent->Parent(); i++) parent = parent->Parent();
  return Fly(GetGear(), Object().Position(), position, parent, fade, {{}, [] {}});
}

void UIItem::OnClick() {
  const GearPtr gear = GetGear();
  if (!gear) return;
  if (isFuse) {
    (*OnFuseTapped)(gear);
  } else if (!gear->isJoker) {
    (*OnTapped)(gear);
  }
}
