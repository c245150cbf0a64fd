#pragma once
#include "engine/core/List.h"
#include "menu/inventory/EndProductHandler.h"
#include "menu/inventory/FuseItemHandler.h"
#include "ui/CustomPopup.h"

// Pieces become a better one. A first tap hurries it, a tap after the end closes it.
class FusePopup final : public CustomPopup {
 public:
  engine::List<engine::Ref<FuseItemHandler>> fuseItemHandlers;  // as they lie in the forge, the main piece first
  engine::Ref<EndProductHandler> endProductHandler;
  engine::Ref<engine::SceneObject> meeting;  // where the pieces become one

  void Appear(const FusePopupData& data);
  bool IsDone() const { return !isPlaying; }  // true also while it is hurried to its end

  void OnClick(const engine::TouchEvent& event) override;
  RECORD_OF(FusePopup, CustomPopup, fuseItemHandlers, endProductHandler, meeting)

 private:
  void Finish();
  bool isInputEnabled = false, isPlaying = false;
  engine::Sequence appearSequence;
};
