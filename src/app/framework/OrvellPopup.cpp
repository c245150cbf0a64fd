#include "app/framework/OrvellPopup.h"

#include "engine/core/Tweens.h"

using engine::Ease;
using engine::Tweens;

namespace orvell {

void OrvellPopup::Show(float animationDuration) {
  popupContent->SetLocalScale(engine::Vec3(0.001f));
  Tweens::Scale(popupContent, 1, animationDuration).Eased(Ease::OutBack);
  if (!background) return;
  engine::Image* const image = background;
  const auto get = [image] { return image->Alpha(); };
  Tweens::To(image, get, [image](float alpha) { image->SetAlpha(alpha); }, image->Alpha(), 0.2f).Eased(Ease::OutSine);
  image->SetAlpha(0);
}

void OrvellPopup::Close() {
  OnClose->RaiseSafely("OrvellPopup", this);
  Object().Destroy();
}

}  // namespace orvell
