#pragma once
#include "engine/core/Tween.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

// How many gems the piggy bank holds, and the mark from which on it can be opened: `popups/piggybank-bar`.
class PiggyBankBar final : public engine::Component {
 public:
  engine::Ref<engine::Rect> progressBarRt;
  engine::Ref<engine::Image> fill;
  engine::Ref<engine::Rect> milestoneGemRt, tooltipRT;  // the mark; the number that goes along with the fill
  engine::Ref<engine::Text> milestoneGemText, finalGemText, tooltipText;
  engine::Color reached;  // of marks that the gems have reached

  void Show(double gems);
  engine::Tween Count(double from, double to, float seconds);  // also while a run stands still
  // The timeline of popups/piggy that shows so many gems.
  static const char* LookOf(double gems);
  RECORD(PiggyBankBar, progressBarRt, fill, milestoneGemRt, tooltipRT, milestoneGemText, finalGemText, tooltipText,
         reached)

 private:
  double shown = 0;
};
