#include "ui/Popups.h"

#include <algorithm>
#include <unordered_map>
#include <vector>

#include "engine/core/Static.h"
#include "engine/ui/Canvas.h"

using namespace engine;

namespace {

Static<Ref<Canvas>> layer;
Static<std::unordered_map<std::string, std::vector<Ref<CustomPopup>>>> made;  // the first of each, then its copies

CustomPopup* Make(const AssetRef& path) {
  return Assets::Load<Template>(path)->Make<CustomPopup>(&Popups::Layer().Object());
}

CustomPopup* OnTop(CustomPopup* popup) {  // the popup opened last is the topmost child
  if (!popup->isOpen) popup->Object().SetSiblingIndex(Popups::Layer().Object().ChildCount());
  return popup;
}

}  // namespace

Canvas& Popups::Layer() {
  if (!*layer) {
    layer = Assets::Load<Template>("kit/popups")->Make<Canvas>();
    made->clear();
  }
  return **layer;
}

CustomPopup* Popups::Opened(const AssetRef& path) {
  for (const Ref<CustomPopup>& each : (*made)[path.Path()]) {
    if (each && each->isOpen) return each;
  }
  return nullptr;
}

CustomPopup* Popups::Find(const AssetRef& path) {
  Layer();
  std::vector<Ref<CustomPopup>>& copies = (*made)[path.Path()];
  if (copies.empty()) copies.emplace_back();
  if (!copies[0]) copies[0] = Make(path);
  return OnTop(copies[0]);
}

CustomPopup* Popups::FindClosed(const AssetRef& path) {
  if (CustomPopup* first = Find(path); !first->isOpen) return first;
  std::vector<Ref<CustomPopup>>& copies = (*made)[path.Path()];
  std::erase_if(copies, [](const Ref<CustomPopup>& each) { return !each; });
  const auto closed = std::ranges::find_if(copies, [](const Ref<CustomPopup>& each) { return !each->isOpen; });
  return OnTop(closed == copies.end() ? copies.emplace_back(Make(path)) : *closed);
}
