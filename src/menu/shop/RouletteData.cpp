#include "menu/shop/RouletteData.h"

#include <algorithm>
#include <numeric>

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "base/settings/ReadFeature.h"
#include "base/time/OtherTimes.h"
#include "base/time/ServerTimeController.h"
#include "engine/core/Random.h"
#include "engine/data/Numbers.h"
#include "menu/rewards/RewardTiles.h"
#include "player/economy/EconomyFormulas.h"
#include "player/items/Gear.h"
#include "player/progress/AdData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/CustomEventTracker.h"
#include "player/progress/StageProgressData.h"
#include "player/rewards/IBaseIAPProduct.h"

using engine::Random;
using engine::WrapAdd;

SAVABLE(RouletteData);

namespace {

constexpr RouletteType kTypes[] = {RouletteType::Free, RouletteType::Rewarded, RouletteType::Golden};

RewardedType AttemptOf(RouletteType type) {
  constexpr RewardedType kAttempts[] = {RewardedType::RouletteFree, RewardedType::RouletteRewarded,
                                        RewardedType::RouletteGem};
  return kAttempts[static_cast<int>(type)];
}
RewardedAdData& AttemptsOf(RouletteType type) { return Saved<AdData>().GetRewardedAdData(AttemptOf(type)); }

const RoulettePrize& DrawFrom(const RoulettePrizes& prizes) {
  auto weights = engine::List<int>::New();
  for (const RoulettePrize& each : prizes) weights.Add(each.weight);
  return prizes[static_cast<size_t>(EconomyFormulas::GetIndexFromWeightArray(weights))];
}

// The prize that is won, and others that lie beside it: each is drawn from those that are left.
std::vector<RewardData> GetEndItemDataList(RoulettePrizes rest, size_t itemCount) {
  std::vector<RewardData> drawn;
  while (drawn.size() < itemCount && !rest.empty()) {
    const RoulettePrize& prize = DrawFrom(rest);
    drawn.push_back(prize.reward);
    rest.erase(rest.begin() + (&prize - rest.data()));
  }
  return drawn;
}

ItemPtr ShownOf(const RewardData& reward) { return reward.GetItemsToShow()[0]; }

bool IsGreat(const RoulettePrizes& prizes, const RewardData& won) {
  constexpr int kSeldom = 25;  // one in so many
  int total = 0, share = 0;
  for (const RoulettePrize& each : prizes) {
    total = engine::LimitedSum(total, each.weight);
    if (each.reward.items.IsSame(won.items)) share = each.weight;
  }
  return share <= total / kSeldom || RewardTiles::RarityOf(*won.items[0]) >= ItemRarity::Epic;
}

constexpr const char* kGoldenSpin = "golden spin";  // its offerId: another product may sell it by now

// A golden spin that was paid for with money, also when the store has told it late.
ItemList GiveSpin(const IBaseIAPProduct& product, const std::string& offerId) {
  auto& roulette = Saved<RouletteData>();
  if (offerId != kGoldenSpin && product.GetId() != roulette.RemoteData.iapReferenceProduct) return {};
  AttemptsOf(RouletteType::Golden).TryFree(false);
  return roulette.OnClaim(RouletteType::Golden);
}
SOLD(GoldenSpin, &GiveSpin);

// Enchanted gear from here is an achievement.
void CheckRewardForQuest(const Item& item) {
  const auto* gear = dynamic_cast<const Gear*>(&item);
  if (gear && gear->isEnchanted()) CustomEventTracker::GainProgress(CustomEventType::GetEncRoulette, 1, true);
}

}  // namespace

// ---- What is configured

const engine::List<RouletteItemData>& RouletteSettings::ProductsOf(RouletteType type) const {
  return type == RouletteType::Free ? freeProducts : type == RouletteType::Rewarded ? rewardedProducts : iapProducts;
}

bool RouletteSettings::HasPrizes(RouletteType type) const {
  return std::ranges::any_of(ProductsOf(type), [](const RouletteItemData& each) { return each.weight > 0; });
}

void RouletteSettings::CheckConfig() const {
  for (const RouletteType type : kTypes) {
    for (const RouletteItemData& each : ProductsOf(type)) {
      if (each.weight < 0) throw engine::Error("a prize weighs less than nothing");
      if (each.reward.HoldsNothing()) throw engine::Error("a prize holds nothing");
    }
  }
  if (goldenWithGem && gemValue < 1) throw engine::Error("golden spins cost nothing");
}

void RouletteData::LoadRemoteData() {
  const auto& text = orvell::OrvellFramework::Settings().rouletteConfig;
  RemoteData = orvell::ReadFeature<RouletteSettings>(text, "the roulette").value_or(RouletteSettings());
}

// ---- The day

void RouletteData::OnEveryLoad() {
  Savable::OnEveryLoad();
  DrawPrizes();
}

bool RouletteData::IsThere() const { return !prizes.empty(); }
bool RouletteData::IsOver() const { return ServerTimeController::IsOnline() && !Days().IsToday(rouletteDay, date); }
int RouletteData::GetAttempts() const { return AttemptsOf(NextType()).currentAttempts; }
bool RouletteData::HasAttempt() const { return AttemptsOf(NextType()).IsAvailable(); }

bool RouletteData::TryInitialize(bool forceInit) {
  if (!RemoteData.enabled || Sale::IsHeld() || !(forceInit || IsOver())) return false;
  InitializeRoulette();
  return true;
}

void RouletteData::InitializeRoulette() {
  refreshTime = RemoteData.refreshTime;
  rouletteDay = Days().Today();
  ChangeDay();
  SetValues();
  SetDirty();
}

void RouletteData::ChangeDay() {
  constexpr int kOtherDays = 31;
  OtherSpins left{std::exchange(date, Days().DateToday())};
  for (const RouletteType type : kTypes) {
    left.attempts.at(static_cast<size_t>(type)) = AttemptsOf(type).currentAttempts;
    AttemptsOf(type).GainMaxAttempts();
  }
  if (left.date != 0 && left.date != date) PutAside(otherDays, left, kOtherDays);
  const auto today = TakeUp(otherDays, [this](const OtherSpins& each) { return each.date == date; });
  for (const RouletteType type : kTypes) {
    RewardedAdData& attempts = AttemptsOf(type);
    while (today && attempts.currentAttempts > std::max(today->attempts.at(static_cast<size_t>(type)), 0)) {
      attempts.SpendAttempt();
    }
  }
}

bool RouletteData::IsGoldenSold() const {
  return RemoteData.goldenWithGem || orvell::OrvellFramework::GetProduct(RemoteData.iapReferenceProduct);
}
bool RouletteData::HasSpins(RouletteType type) const {
  return RemoteData.HasPrizes(type) && (type != RouletteType::Golden || isGoldenSold);
}

bool RouletteData::FollowStore() {
  if (isGoldenSold == IsGoldenSold()) return false;
  DrawPrizes();
  return true;
}

// The first kind that can be spun today. When none can, the last one tells when the next day comes.
void RouletteData::SetCurrentType() {
  for (const RouletteType type : kTypes) {
    if (!HasSpins(type)) continue;
    CurrentType = static_cast<int>(type);
    if (AttemptsOf(type).IsAvailable()) return;
  }
}

// Makes the next spin ready.
void RouletteData::SetValues() {
  seed = WrapAdd(seed, 1);
  SetDirty();
  DrawPrizes();
}

// From its seeds, so that they are the same when the game begins anew.
void RouletteData::DrawPrizes() {
  prizes.clear();
  isGoldenSold = IsGoldenSold();
  if (!RemoteData.enabled || std::ranges::none_of(kTypes, [this](auto type) { return HasSpins(type); })) return;
  SetCurrentType();
  if (std::exchange(previousType, CurrentType) != CurrentType) {
    generalSeed = WrapAdd(generalSeed, 1);
    SetDirty();
  }
  prizes = GetPrizes(NextType(), generalSeed);
  order.resize(prizes.size());
  std::iota(order.begin(), order.end(), 0);
  const Random::Scope ofOrder(seed);
  const int count = static_cast<int>(order.size());
  for (int i = 0; i < count; i++) std::swap(order[i], order[Random::Range(i, count)]);
}

// ---- Prizes

// What is random in a prize follows from the seed and its place.
RoulettePrizes RouletteData::GetPrizes(RouletteType type, int targetSeed) const {
  const int stage = Saved<StageProgressData>().GetLastUnlockedStageIndex();
  RoulettePrizes all;
  for (const RouletteItemData& each : RemoteData.ProductsOf(type)) {
    const Random::Scope ofPrize(engine::WrapMultiply(targetSeed, static_cast<int>(all.size())));
    all.push_back({each.reward.GetRewardData(stage, true), each.weight});
  }
  return all;
}

// Of equal shares the later one comes first.
RoulettePrizes RouletteData::GetSortedItemData(RouletteType type, int targetSeed) const {
  RoulettePrizes sorted = GetPrizes(type, targetSeed);
  std::ranges::reverse(sorted);
  std::ranges::stable_sort(sorted, std::greater(), &RoulettePrize::weight);
  return sorted;
}

RoulettePrizes RouletteData::GetFreeItemDataSorted() const {
  const bool isForAdvert = NextType() == RouletteType::Rewarded || !RemoteData.HasPrizes(RouletteType::Free);
  return isForAdvert ? GetSortedItemData(RouletteType::Rewarded, generalSeed)
                     : GetSortedItemData(RouletteType::Free, generalSeed - CurrentType);
}

RoulettePrizes RouletteData::GetGoldItemDataSorted() const {
  return GetSortedItemData(RouletteType::Golden, generalSeed - CurrentType + static_cast<int>(RouletteType::Golden));
}

ItemList RouletteData::GetStrip() const {
  ItemList strip = ItemList::New();
  for (size_t i = 0; i < RouletteSpin::kAtRest && !order.empty(); i++) {
    strip.Add(ShownOf(prizes[order[i % order.size()]].reward));
  }
  return strip;
}

// ---- A spin

Sale RouletteData::GetSale() const {
  const RouletteType type = NextType();
  const PayWith golden = RemoteData.goldenWithGem ? PayWith::Gems : PayWith::Money;
  return {.with = type == RouletteType::Free       ? PayWith::Nothing
                  : type == RouletteType::Rewarded ? PayWith::Advert
                                                   : golden,
          .price = RemoteData.gemValue,
          .attempts = AttemptOf(type),
          .category = ContextCategory::Roulette,
          .give = [type] { return Saved<RouletteData>().OnClaim(type); },
          .product = RemoteData.iapReferenceProduct,
          .offerId = kGoldenSpin,
          .menu = golden == PayWith::Money ? IapMenu::ROULETTE : IapMenu::SHOP};
}

ItemList RouletteData::OnClaim(RouletteType type) {
  const RoulettePrizes table = type == NextType() && IsThere() ? prizes : GetPrizes(type, generalSeed);
  if (table.empty()) throw engine::Error("there are no prizes for a spin that was paid");
  const std::vector<RewardData> ended = GetEndItemDataList(table, 5);
  spin = {type, ended[0].GetItemsToGain(), GetStrip(), IsGreat(table, ended[0])};
  while (spin.tiles.Count() < RouletteSpin::kTiles) spin.tiles.Add(ShownOf(DrawFrom(table).reward));
  for (int i = 0; i < static_cast<int>(ended.size()); i++) {
    const int beside = i % 2 == 0 ? -i / 2 : (i + 1) / 2;  // 0, 1, -1, 2, -2
    spin.tiles[RouletteSpin::kStop + beside] = ShownOf(ended[static_cast<size_t>(i)]);
  }
  SetValues();
  CustomEventTracker::GainProgress(CustomEventType::ClaimRouletteXTimes, 1);
  CheckRewardForQuest(*spin.won[0]);
  ConvertedPlayerData::CollectRewards(ContextCategory::Roulette, spin.won, true);
  return spin.won;
}
