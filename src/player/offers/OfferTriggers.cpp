#include "player/offers/OfferTriggers.h"

#include <algorithm>
#include <utility>

#include "base/settings/OrvellFramework.h"
#include "base/time/ServerTimeController.h"
#include "engine/core/Guard.h"
#include "engine/core/Static.h"
#include "player/offers/SaleDays.h"
#include "player/progress/FeatureUnlockData.h"

namespace {

std::vector<Unasked>& Rows() {
  static std::vector<Unasked> rows;  // in their order
  return rows;
}

engine::Static<std::vector<const Unasked*>> due;                   // what may open as soon as the player is at home
engine::Static<OfferTriggerType> outcome{OfferTriggerType::None};  // of the last run, until home has raised it
engine::Static<bool> gameStarted{false};

bool IsDue(const Unasked& row) { return std::ranges::find(*due, &row) != due->end(); }

}  // namespace

bool OfferTriggers::Add(const Unasked& row) {
  Rows().insert(std::ranges::upper_bound(Rows(), row.place, {}, &Unasked::place), row);
  return true;
}

void OfferTriggers::Raise(OfferTriggerType type) {
  if (!ServerTimeController::IsOnline()) return;
  const bool canPay = orvell::OrvellFramework::CanPurchase();
  for (const Unasked& row : Rows()) {
    if (row.sells && !row.gives && !canPay) continue;
    bool canOpen = false;
    engine::Guarded("what may open by itself", [&] { canOpen = row.canForce(type); });
    if (canOpen && !IsDue(row)) due->push_back(&row);
  }
}

void OfferTriggers::RunEnded(bool success) {
  outcome = success ? OfferTriggerType::GameplaySuccess : OfferTriggerType::GameplayFail;
}

std::vector<OfferTriggers::Turn> OfferTriggers::ComeHome() {
  using enum OfferTriggerType;
  if (const OfferTriggerType last = std::exchange(*outcome, None); last != None) Raise(last);
  if (!std::exchange(*gameStarted, true)) Raise(GameStart);
  Raise(MainMenuEnter);

  std::vector<Turn> turns;
  bool isTaken = !SaleDays::IsFree();
  for (const Unasked& row : Rows()) {
    if (!IsDue(row) || (row.sells && std::exchange(isTaken, true))) continue;
    turns.push_back({row.popup, FeatureUnlockData::GetFeaturePriority(row.feature), row.sells, row.gives});
  }
  due->clear();
  return turns;
}
