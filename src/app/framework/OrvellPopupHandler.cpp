#include "app/framework/OrvellPopupHandler.h"

#include "base/settings/OrvellLog.h"

using namespace engine;

namespace orvell {

COMPONENT(OrvellPopupHandler);

namespace {

bool Is(const OrvellPopup* popup, const std::type_info& type) { return popup && typeid(*popup) == type; }

}  // namespace

void OrvellPopupHandler::Awake() { OrvellPopup::OnClose->Add(this, &OrvellPopupHandler::Forget); }

void OrvellPopupHandler::Show(const std::type_info& type, float delay) {
  for (const AssetRef& each : popupTemplates) {
    if (!each.IsValid()) continue;
    const auto popup = Assets::Load<Template>(each);
    if (Is(popup->Prototype().Get<OrvellPopup>(), type)) return Show(*popup, delay);
  }
  OrvellLog::LogE("OrvellPopupHandler",
                  Log::ClassName(type) + " can't be found: add it to the handler's popupTemplates");
}

void OrvellPopupHandler::Show(const Template& popup, float delay) {
  activePopups.emplace_back(popup.Make<OrvellPopup>(canvas));
  Appear(activePopups.back(), delay);
}

Task<> OrvellPopupHandler::Appear(Ref<OrvellPopup> popup, float delay) {
  if (delay > 0) co_await WaitSeconds(delay);
  if (popup) popup->Open();  // null: it was closed before its turn
}

bool OrvellPopupHandler::Hide(const std::type_info& type) {
  for (const Ref<OrvellPopup>& each : activePopups) {
    if (Is(each, type)) return each->Close(), true;
  }
  return false;
}

void OrvellPopupHandler::CloseAllPopups() {
  while (!activePopups.empty()) {
    const Ref<OrvellPopup> last = activePopups.back();
    activePopups.pop_back();
    if (last) last->Close();
  }
}

void OrvellPopupHandler::Forget(OrvellPopup* popup) {
  std::erase_if(activePopups, [popup](const Ref<OrvellPopup>& each) { return !each || each.Get() == popup; });
}

}  // namespace orvell
