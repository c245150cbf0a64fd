#include "base/save/SaveLoadManager.h"
#include "menu/watchtower/IdleEarningsSaveData.h"
#include "player/economy/Sources.h"
#include "player/progress/FeatureUnlockData.h"

namespace sources {
namespace {

IdleEarningsSaveData& Tower() { return Saved<IdleEarningsSaveData>(); }

Gift Sum(const ItemList& items) {
  Gift sum{.ignoreScale = true};
  for (const ItemPtr& each : items) {
    if (each->type == ItemType::Gold) sum.gold += each->GetAmount();
    if (each->type == ItemType::Xp) sum.experience += each->GetAmount();
    if (each->type == ItemType::Rune) sum.rune += each->GetAmount();
    if (each->type == ItemType::Material) sum.blueprint += each->GetAmount();
    if (each->type == ItemType::Gear) sum.gearCommon++;
  }
  return sum;
}

Gift Claim(const Visit&) {
  bool& isOpen = Saved<FeatureUnlockData>().newFeaturePopupIdleEarningsComplete;
  if (!isOpen) Tower().RewardClaimedInitial();
  isOpen = true;
  return Sum(Tower().RewardClaimed());
}

// For energy that he has left over.
Gift SendGuard(const Visit&) {
  return Source::TryFree(RewardedType::NightguardGem) ? Sum(Tower().NightguardClaimed()) : Gift();
}

}  // namespace

Source IdleEarnings() {
  return {.name = "idle earnings",
          .gold = 1.8,
          .opening = {.feature = FeatureType::IDLEEARNINGS},
          .reason = ContextCategory::IdleEarnings,
          .take = &Claim,
          .isBuilt = true};
}

Source NightGuard() {
  return {.name = "night guard",
          .gold = 1.4,
          .opening = {.feature = FeatureType::IDLEEARNINGS},
          .reason = ContextCategory::NightGuard,
          .take = &SendGuard,
          .isBuilt = true};
}

}  // namespace sources
