#pragma once
#include <typeinfo>
#include <vector>

#include "app/framework/OrvellPopup.h"
#include "engine/content/Template.h"
#include "engine/core/List.h"

namespace orvell {

// Shows the framework's popups and knows which are open.
class OrvellPopupHandler final : public engine::Component {
 public:
  engine::List<engine::AssetRef> popupTemplates = engine::List<engine::AssetRef>::New();
  engine::Ref<engine::SceneObject> canvas;  // the framework's popups are placed on it

  template <class T>
  void Show(float delay) {
    Show(typeid(T), delay);
  }
  void Show(const engine::Template& popup, float delay);  // delay: in seconds
  template <class T>
  bool Hide() {  // closes the first popup of that class; false when there is none
    return Hide(typeid(T));
  }
  void CloseAllPopups();  // the last one opened goes first
  const std::vector<engine::Ref<OrvellPopup>>& ActivePopups() const { return activePopups; }

  void Awake() override;
  RECORD(OrvellPopupHandler, popupTemplates, canvas)

 private:
  void Show(const std::type_info& type, float delay);
  bool Hide(const std::type_info& type);
  void Forget(OrvellPopup* popup);
  engine::Task<> Appear(engine::Ref<OrvellPopup> popup, float delay);

  std::vector<engine::Ref<OrvellPopup>> activePopups;
};

}  // namespace orvell
