#pragma once
#include "engine/core/Static.h"
#include "menu/hall/Hall.h"
#include "menu/hall/RecordChanges.h"
#include "ui/CustomPanel.h"

// The menu's fourth panel: the roster, and the one of it who stands in the hall.
class HeroPanel final : public CustomPanel {
 public:
  static inline engine::Static<engine::Ref<HeroPanel>> instance;  // of the present menu

  engine::Ref<RecordChanges> changes;
  engine::Ref<Hall> hall;

  HeroType GetActiveHeroType() const { return activeHeroType; }  // who is shown; not always the one who plays
  void ActivateHero(HeroType type);

  void Awake() override;
  void Activate() override;
  void Deactivate() override;
  RECORD_OF(HeroPanel, CustomPanel, changes, hall)

 private:
  void UpdateVisuals();  // shows everything as the records have it
  HeroType activeHeroType = HeroType::Dived;
};
