#pragma once
#include "engine/core/Component.h"
#include "engine/core/Event.h"

// Tells a panel or popup that shows what the player has when to show it anew: once a frame at most, before the layout,
// however much has changed. Events of gear, wallet, heroes and the language only mark it. It works while it is enabled,
// and begins with a refresh: whoever is hidden switches it off.
class RecordChanges final : public engine::Component {
 public:
  static constexpr int UpdateOrder = -10;  // before lists show what they were filled with

  engine::Event<> OnRefresh;
  void Mark() { isMarked = true; }  // call it when something that is shown has changed, but no record
  void RefreshNow();                // for who needs the new values within this call

  void OnEnable() override;
  void OnDisable() override;
  void LateUpdate() override;

 private:
  bool isMarked = false;
};
