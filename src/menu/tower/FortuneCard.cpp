#include "menu/tower/FortuneCard.h"

#include <cmath>

#include "base/sounds/SfxManager.h"
#include "engine/core/Tweens.h"
#include "engine/ui/Timelines.h"

using namespace engine;

COMPONENT(FortuneCard);

void FortuneCard::Initialize(const AssetRef& back, const AssetRef& face) {
  surfaceImage->SetPicture(back);
  innerFaceImage->SetPicture(face);
}

void FortuneCard::SetReward(const RemoteRewardData& reward) {
  rewardData = reward.Settled();
  rewardGo->Initialize(rewardData);
}

void FortuneCard::SetTrap() {
  isTrap = true;
  innerFaceImage->SetPicture(failInnerFaceSprite);
  rewardGo->Object().SetActive(false);
  trapGo->SetActive(true);
}

Sequence FortuneCard::Open(bool isChosen) {
  IsOpened = true;
  if (isChosen) Object().SetSiblingIndex(Object().Parent()->ChildCount());  // it is larger than those beside it
  return Need<Timelines>()->Make(!isChosen ? "show" : isTrap ? "trap" : "turn");
}

// It whirls away, and points to where it goes.
Sequence FortuneCard::Flow(Vec3 target, float seconds) const {
  const Vec3 way = target - contentGo->Position();
  const float angle = std::atan2(way.y, way.x) * 57.29578f + 90;
  SceneObject* const moving = contentGo;
  return Sequence::New(this)
      .Unscaled()
      .Append(Tweens::Move(moving, target, seconds).Eased(Ease::InQuad))
      .Join(Tweens::Scale(moving, {0, 0.3f, 1}, seconds).Eased(Ease::InQuad))
      .Join(Tweens::Rotate(moving, {0, 0, angle}, seconds))
      .AppendCallback(moving, [moving] { moving->SetActive(false); });
}

Sequence FortuneCard::Leave() const { return Need<Timelines>()->Make("leave"); }
void FortuneCard::Land() { SfxManager::Play2D(SoundEvent::ui_meta_fortune_deal); }
