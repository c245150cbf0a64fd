#pragma once
#include "engine/content/Action.h"
#include "menu/shell/MenuLock.h"
#include "menu/stages/BossChests.h"
#include "menu/stages/StageUIManager.h"

// The choice of a stage: the player swipes from island to island and sees what each brings.
class StageRoad final : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> content, leftArrow, rightArrow;
  engine::Ref<engine::Group> midCg;           // skills and answers, while an island rests above them
  engine::Ref<engine::SceneObject> spellsGo;  // stages without new spells hide it
  engine::Ref<engine::Text> skillUnlockText;
  engine::Ref<engine::Rect> spells, manySpells;  // a tile for each, with its name; many stand closer
  engine::Ref<CustomButton> selectButton;
  engine::Ref<BossChests> progress;             // shown in place of the skills
  engine::Ref<engine::SceneObject> selectLock;  // older stages can't be played again yet

  void Open();    // does nothing while a popup is open
  void OnBack();  // leaves without choosing a stage
  void OnSelect();
  void Step(int stages);  // swings so many islands on
  bool IsOpen() const { return isOpen; }

  void Start() override;
  RECORD(StageRoad, content, leftArrow, rightArrow, midCg, spellsGo, skillUnlockText, spells, manySpells, selectButton,
         progress, selectLock)
  ACTIONS(StageRoad, Open, OnBack, OnSelect, Step)

 private:
  void Arrive();
  void Close();
  void Leave();
  void OnPressed(int stage);
  void OnScrollChanged(bool isScrolling);
  void OnScrolled(float position);
  void OnScrollSnapped(int stage, engine::SceneObject* view, bool isFirst);
  engine::Task<> Land();
  void UpdateButtons();
  void UpdateSpells();
  void UpdateArrows();
  bool IsReplayLocked() const;
  void Move(const char* movement, void (StageRoad::*then)());

  bool isOpen = false, snapped = false;
  int currentStage = 0;  // the stage in the middle
  engine::Tween openCloseSeq;
  engine::Task<> landing;
  MenuLock lock;
};
