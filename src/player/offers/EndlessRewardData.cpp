#include "player/offers/EndlessRewardData.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/ReadFeature.h"
#include "engine/core/Random.h"
#include "engine/data/Numbers.h"
#include "player/events/EventRecords.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TrackingEventData.h"
#include "player/rewards/RemoteRewardData.h"

using orvell::OrvellFramework;

SAVABLE(EndlessRewardData);
SAVABLE(EndlessRewardDataV2);
EVENT_RECORD(RemoteEndlessRewardData, CalendarEvent::stepOfferv1);
[[maybe_unused]] static const bool eventRecordSecond =
    EventRecords::Add<RemoteEndlessRewardData>(CalendarEvent::stepOfferv2);

namespace {

int LastStage() { return Saved<StageProgressData>().GetLastUnlockedStageIndex(); }

bool IsKnown(const EndlessRewardItemData& card) {
  return card.purchaseType >= PurchaseType::RewardedAd && card.purchaseType <= PurchaseType::Paid;
}

// As a server has sent it: a card of a kind that this version doesn't know is left out, and all others count.
struct SentSteps : RemoteEndlessRewardData {
  void CheckConfig() {
    for (const auto& each : Offers) {
      if (!IsKnown(each)) engine::Log::Error("a card of a step offer is left out: nobody can take {}", each.productId);
    }
    Offers.RemoveWhere([](const EndlessRewardItemData& each) { return !IsKnown(each); });
    RemoteEndlessRewardData::CheckConfig();
  }
  RECORD_OF(SentSteps, RemoteEndlessRewardData)
};

RemoteRewardData BundleOf(const EndlessRewardItemData& card) {
  return RemoteRewardData::GetRewardDataFromIapProduct(OrvellFramework::GetProduct(card.productId).get());
}

}  // namespace

// ---- Its cards

RewardData EndlessRewardItemData::GetRewards() const {
  const engine::Random::Scope seeded(static_cast<int>(engine::HashText(fmt::format("{} {}", opening, number))));
  return BundleOf(*this).GetRewardData(stage, true);
}

ItemList EndlessRewardItemData::GetItemsToShow() const {
  const ItemList items = GetRewards().GetItemsToShow();
  if (purchaseType != ::PurchaseType::Paid) return items;
  const bool hasBpArray = static_cast<bool>(BundleOf(*this).blueprintArray);
  return RewardData::ConvertHiddenToQmark(Item::ConvertToHidden(items, {ItemType::Material}, hasBpArray));
}

void RemoteEndlessRewardData::CheckConfig() const {
  if (!std::ranges::all_of(Offers, &IsKnown)) throw engine::Error("nobody can take a card of this kind");
  const auto isPaid = [](const EndlessRewardItemData& each) { return each.purchaseType == PurchaseType::Paid; };
  if (!std::ranges::any_of(Offers, isPaid)) throw engine::Error("it pays endlessly: no card costs money");
}

// ---- When it is there

EndlessRewardData& EndlessRewardData::Of(bool isV2) {
  return isV2 ? Saved<EndlessRewardDataV2>() : Saved<EndlessRewardData>();
}

void EndlessRewardData::LoadRemoteData() {
  remoteData = {};
  currentReward = std::max(currentReward, 0);
  const auto* event = CalendarEvent::GetEventData(isV2 ? CalendarEvent::stepOfferv2 : CalendarEvent::stepOfferv1);
  if (!event) return;
  const auto config = orvell::ReadFeature<SentSteps>(event->ConfigText(), "a step offer");
  if (!config) return;
  remoteData = *config;
  SetEvent(*event, remoteData);
  SetRule(remoteData);
}

bool EndlessRewardData::IsUnlocked() const {
  const int first = remoteData.UnlockStage - 1;
  return first >= 0 && LastStage() >= first &&
         Saved<TrackingEventData>().GetCumulativeAttemptsAfterStage(first) >= remoteData.UnlockAttempts;
}

bool EndlessRewardData::AllProductsReady() const {
  return std::ranges::all_of(remoteData.Offers, [](const EndlessRewardItemData& each) {
    return OrvellFramework::GetProduct(each.productId) != nullptr;
  });
}

bool EndlessRewardData::IsAvailable() const { return IsOpen() && AllProductsReady(); }

void EndlessRewardData::Follow() {
  if (IsUnlocked() && AllProductsReady()) FollowClock();
}

bool EndlessRewardData::CanForce(OfferTriggerType type) {
  Follow();
  return type == TriggerType && IsThere() && CountTrigger();
}

// ---- Taking them

EndlessRewardItemData EndlessRewardData::GetItemData(int index) const {
  const int number = engine::LimitedSum(currentReward, index);
  EndlessRewardItemData card = remoteData.Offers[number % remoteData.Offers.Count()];
  card.opening = _lastSeenTime.ToUnixSeconds();
  card.number = number;
  card.stage = LastStage();
  return card;
}

bool EndlessRewardData::IsPresent(const EndlessRewardItemData& card) const {
  return card.opening == _lastSeenTime.ToUnixSeconds() && card.number == currentReward;
}

ItemList EndlessRewardData::Claim(const EndlessRewardItemData& card) {
  const bool isPresent = IsPresent(card);
  const bool wasTaken = card.opening == _lastSeenTime.ToUnixSeconds() && card.number < currentReward;
  if (wasTaken && card.purchaseType == PurchaseType::Free) return {};
  const ItemList items = card.GetRewards().GetItemsToGain();
  ConvertedPlayerData::CollectRewards(ContextCategory::EndlessReward, items, true);
  Saved<ConvertedPlayerData>().SetDirty();
  if (isPresent) currentReward = engine::LimitedSum(currentReward, 1);
  SetDirty();
  return items;
}
