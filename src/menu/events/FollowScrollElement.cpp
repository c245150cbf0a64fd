#include "menu/events/FollowScrollElement.h"

#include <algorithm>

#include "engine/core/SceneObject.h"

using namespace engine;

COMPONENT(FollowScrollElement);

namespace {

// In units.
constexpr float kFade = 50;    // the image is clear while the row is no further below, and opaque at twice that
constexpr float kMargin = 10;  // above the row at the list's upper edge
constexpr float kFar = 1e4f;   // to a row that isn't seen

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
  const Rect& own = *Get<Rect>();
  const float low = (own.Low().y + own.High().y) / 2;
  const float high = list->Get<Rect>()->BoxIn(own).high.y - own.Size().y / 2 - kMargin;
  const float place = PlaceOfRow(own);
  ContentRect->Object().SetActive(place <= low || place >= high);
  ContentRect->SetAnchoredPosition({0, std::clamp(place, low, high) - low});
  transitionImage->SetAlpha(std::clamp((low - place) / kFade - 1, 0.0f, 1.0f));
}

// How high its middle lies.
float FollowScrollElement::PlaceOfRow(const Rect& own) const {
  if (const SceneObject* row = list->ViewOf(index)) {
    const Rect::Box box = row->Get<Rect>()->BoxIn(own);
    return (box.low.y + box.high.y) / 2;
  }
  return list->LastVisible() < index ? -kFar : kFar;
}
