#include "ui/Popups.h"

#include <unordered_map>

#include "engine/core/Static.h"
#include "engine/ui/Canvas.h"

using namespace engine;

namespace {

Static<Ref<Canvas>> layer;
Static<std::unordered_map<std::string, Ref<CustomPopup>>> made;

}  // namespace

Canvas& Popups::Layer() {
  if (!*layer) {
    layer = Assets::Load<Template>("kit/popups")->Make<Canvas>();
    made->clear();
  }
  return **layer;
}

CustomPopup* Popups::Find(const AssetRef& path) {
  SceneObject& canvas = Layer().Object();
  Ref<CustomPopup>& popup = (*made)[path.Path()];
  if (!popup) popup = Assets::Load<Template>(path)->Make<CustomPopup>(&canvas);
  if (!popup->isOpen) popup->Object().SetSiblingIndex(canvas.ChildCount());  // the last one opened lies on top
  return popup;
}
