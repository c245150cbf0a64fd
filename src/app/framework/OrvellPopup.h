#pragma once
#include "engine/content/Action.h"
#include "engine/core/Component.h"
#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "engine/ui/Image.h"

namespace orvell {

// Base of the framework's own few popups, which need nothing of the game.
class OrvellPopup : public engine::Component {
 public:
  static inline engine::Static<engine::Event<OrvellPopup*>> OnClose;

  engine::Ref<engine::Image> background;          // dims what is behind
  engine::Ref<engine::SceneObject> popupContent;  // what pops up

  void Show(float animationDuration);
  void Close();

  void Start() override { Init(); }
  RECORD(OrvellPopup, (background, Optional()), popupContent)
  ACTIONS(OrvellPopup, Close)

 protected:
  virtual void Init() = 0;  // fills it
};

}  // namespace orvell
