#pragma once
#include "engine/core/Task.h"
#include "engine/core/Tween.h"
#include "engine/ui/RecyclingList.h"
#include "player/items/Gear.h"
#include "ui/CustomPopup.h"
#include "ui/items/UIItem.h"

// All that could be merged rushes into one point, and what it has become appears piece by piece.
class MergeAllPopup final : public CustomPopup {
 public:
  engine::Ref<engine::SceneObject> itemMergePos, initialItemsParent;
  engine::Ref<engine::RecyclingList> results;
  engine::Ref<engine::SceneObject> burst;       // of light and sparks
  engine::Ref<engine::Group> endCg, tapToText;  // the results; "Tap to continue"

  void Open() override;
  // `visibleMergeGears` and `allVisibles` have tiles in the forge: the pieces seem to come from there.
  void OnMergeAll(const GearList& visibleMergeGears, const GearList& allVisibles, const GearList& mergedGears,
                  const GearList& newGears);

  void OnClick(const engine::TouchEvent& event) override;
  void OnClosed() override;
  RECORD_OF(MergeAllPopup, CustomPopup, itemMergePos, initialItemsParent, results, burst, endCg, tapToText)

 private:
  void AddFlight(const GearPtr& gear, engine::Vec3 from, float glow);
  void Flash();
  void ShowResults();
  void ShowNext();
  void Finish();
  engine::Task<> EnableInputDelayed();

  GearList newGears = GearList::New();
  int shownCount = 0;  // how many results are shown by now
  bool inputEnabled = false, sequencePlaying = false;
  engine::Sequence mainSequence, endSequence;
  engine::Task<> letTap;
};
