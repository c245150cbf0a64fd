#pragma once
#include "menu/stages/BossChests.h"
#include "menu/stages/StageUIManager.h"
#include "ui/CustomPopup.h"

// A new stage: its island, home's own, hangs dark above the sea until its lock bursts, falls, and shows what it brings.
class StageUnlockPopup final : public CustomPopup {
 public:
  engine::Ref<engine::SceneObject> skillsGo;
  engine::Ref<engine::Rect> skills;
  engine::Ref<BossChests> chests;          // in place of skills when the stage brings none
  engine::Ref<engine::Timelines> content;  // "title", "skills" and "end", one after the other

  void Appear(int stage);
  void Close() override;
  void OnClick(const engine::TouchEvent& event) override;  // anywhere but on a skill: the player goes on
  RECORD_OF(StageUnlockPopup, CustomPopup, skillsGo, skills, chests, content)

 private:
  void LetTouch(bool may);  // whether rewards can be tapped: before they are seen a tap means to go on
  engine::Task<> Present(int stage);
  engine::Task<> presenting;
};
