#include "ui/PiggyBankBar.h"

#include <algorithm>

#include "base/save/SaveLoadManager.h"
#include "base/texts/CalcUtils.h"
#include "engine/core/Tweens.h"
#include "engine/data/Numbers.h"
#include "player/progress/PiggyBankData.h"

COMPONENT(PiggyBankBar);

namespace {

constexpr float kFirstPlace = 20;  // units: the number never leaves the bar

const RemotePiggyBankData& Limits() { return Saved<PiggyBankData>().remoteData; }

}  // namespace

const char* PiggyBankBar::LookOf(double gems) {
  return gems >= Limits().FinalGemLimit ? "full" : gems >= Limits().MilestoneGemLimit ? "half" : "empty";
}

void PiggyBankBar::Show(double gems) {
  shown = gems;
  const int milestone = Limits().MilestoneGemLimit, most = std::max(Limits().FinalGemLimit, 1);
  const float width = progressBarRt->sizeDelta.x;
  const auto placeOf = [&](double amount) { return width * engine::LimitPart(static_cast<float>(amount / most)); };
  const auto mark = [&](engine::Text& text, int limit) {
    text.SetText(CalcUtils::FormatNumber(limit));
    text.color = gems >= limit ? reached : engine::Color();
  };
  mark(*milestoneGemText, milestone);
  mark(*finalGemText, most);
  milestoneGemRt->SetAnchoredPosition({placeOf(milestone), 0});
  fill->SetFillAmount(placeOf(gems) / width);
  tooltipRT->SetAnchoredPosition({std::max(placeOf(gems), kFirstPlace), tooltipRT->AnchoredPosition().y});
  gems >= most ? tooltipText->SetKey("ui_full") : tooltipText->SetText(CalcUtils::FormatNumber(std::floor(gems)));
}

engine::Tween PiggyBankBar::Count(double from, double to, float seconds) {
  Show(from);
  return engine::Tweens::To(
             this, [this] { return shown; }, [this](double gems) { Show(gems); }, to, seconds)
      .Unscaled();
}
