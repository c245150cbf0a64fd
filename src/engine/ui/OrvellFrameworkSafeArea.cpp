#include "engine/ui/OrvellFrameworkSafeArea.h"

#include "engine/core/Log.h"

namespace engine {

COMPONENT(OrvellFrameworkSafeArea);

void OrvellFrameworkSafeArea::Awake() {
  Panel = Get<Rect>();
  if (Panel) return Refresh();
  Log::Error("Cannot apply safe area - no RectTransform found on {}", Object().Name());
  Object().Destroy();
}

void OrvellFrameworkSafeArea::Refresh() {
  const Screen::Part safe = GetSafeArea();
  if (!Panel || (safe == LastSafeArea && Screen::Size() == LastScreenSize)) return;
  LastScreenSize = Screen::Size();
  ApplySafeArea(safe);
}

void OrvellFrameworkSafeArea::ApplySafeArea(Screen::Part r) {
  LastSafeArea = r;
  const Vec2 screen = Screen::Size();
  if (!ConformX) r.low.x = 0, r.size.x = screen.x;
  if (!ConformY) r.low.y = 0, r.size.y = screen.y;
  Panel->SetAnchors(r.low / screen, (r.low + r.size) / screen);
  if (Logging) {
    Log::Info("New safe area applied to {0}: x={1}, y={2}, w={3}, h={4} on full extents w={5}, h={6}", Object().Name(),
              r.low.x, r.low.y, r.size.x, r.size.y, screen.x, screen.y);
  }
}

}  // namespace engine
