#include "ui/UITimer.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/texts/LanguageManager.h"
#include "base/time/ServerTimeController.h"

COMPONENT(UITimer);

namespace {

constexpr float kSlack = 30;  // units by which the words may change before their box does: else it trembles

}  // namespace

void UITimer::Initialize(engine::DateTime expireTime, std::function<void()> complete) {
  end = expireTime;
  onComplete = std::move(complete);
  isCounting = true;
  RemainingTime = SecondsUntil(end);
  Tell();
}

void UITimer::Stop() {
  isCounting = false;
  onComplete = nullptr;
}

bool UITimer::IsOver() const { return end != engine::DateTime() && SecondsUntil(end) == 0; }

int UITimer::SecondsUntil(engine::DateTime end) {
  const engine::TimeSpan left = end - ServerTimeController::Now();
  return std::max(engine::ToInt(left.TotalSeconds() + 1), 0);
}

void UITimer::Update() {
  if (!isCounting) return;
  const int before = std::exchange(RemainingTime, SecondsUntil(end));
  if (RemainingTime != before) Tell();
  if (RemainingTime > 0) return;
  const auto complete = std::move(onComplete);
  Stop();
  if (complete) complete();
}

void UITimer::Tell() {
  text->Write([seconds = RemainingTime, isLong = isLong, key = key] {
    const std::string time = isLong ? LanguageManager::GetRemainingTimeString(seconds)
                                    : LanguageManager::GetShortRemainingTimeString(seconds);
    return key.empty() ? time : engine::FillIn(LanguageManager::GetString(key), time);
  });
  Fit();
}

void UITimer::Fit() {
  const float needed = text->PreferredSize().x;
  if (needed == 0 || (fitted > 0 && std::abs(needed - fitted) <= kSlack)) return;
  fitted = needed;
  text->GetRect().SetWidth(fitted + kSlack);
}
