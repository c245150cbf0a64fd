#include "menu/events/FollowScrollElement.h"

#include <algorithm>

#include "engine/core/SceneObject.h"

using namespace engine;

COMPONENT(FollowScrollElement);

namespace {

constexpr float kFade = 50;  // units: the image is clear while the row is no further below, and opaque at twice that

}  // namespace

void FollowScrollElement::Init(RecyclingList* rows, Rect* contentRect, int followElementIndex) {
  list = rows;
  index = followElementIndex;
  ConfigureContent(contentRect);
}

void FollowScrollElement::ConfigureContent(Rect* contentRect) {
  if (ContentRect && ContentRect != contentRect) ContentRect->Object().Destroy();
  ContentRect = contentRect;
  contentRect->Object().SetParent(&Object(), false);
  contentRect->SetAnchors(Vec2(0.5f), Vec2(0.5f));
  contentRect->SetAnchoredPosition({0, 0});
}

void FollowScrollElement::LateUpdate() {
  if (!list || !ContentRect) return;
  if (list->LastVisible() < index) return Show(true, 1);
  const SceneObject* row = list->ViewOf(index);
  if (!row) return Show(false, 0);  // it lies above
  const Rect& own = *Get<Rect>();
  const Rect::Box box = row->Get<Rect>()->BoxIn(own);
  const float below = (own.Low().y + own.High().y - box.low.y - box.high.y) / 2;
  Show(below >= 0, std::clamp(below / kFade - 1, 0.0f, 1.0f));
}

void FollowScrollElement::Show(bool isShown, float alpha) {
  ContentRect->Object().SetActive(isShown);
  transitionImage->SetAlpha(alpha);
}
