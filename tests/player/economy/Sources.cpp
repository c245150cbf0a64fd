#include "player/economy/Sources.h"

#include <algorithm>
#include <map>

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "base/settings/ReadFeature.h"
#include "engine/content/Assets.h"
#include "menu/daily/DailyLoginSaveData.h"
#include "partners/brennet/EventRhythm.h"
#include "player/config/RemoteConfigData.h"
#include "player/economy/EconomyFormulas.h"
#include "player/economy/MetaConverter.h"
#include "player/progress/AdData.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TrackingEventData.h"

using Gift = RemoteRewardData;
using Visit = Source::Visit;

namespace {

constexpr int kWeek = 7;

const orvell::OrvellFrameworkSettings& Settings() { return orvell::OrvellFramework::Settings(); }
int LastStage() { return Saved<StageProgressData>().GetLastUnlockedStageIndex(); }
bool TryTake(RewardedType type) { return Saved<AdData>().GetRewardedAdData(type).TryFree(false); }

// ---- Those of every day

Gift Idle(const Visit&) {
  return MetaConverter::GetIdleEarnings(LastStage(), 60 * EconomyFormulas::config().maxEarningsHour);
}
// For energy that he has left over.
Gift NightGuard(const Visit&) {
  if (!TryTake(RewardedType::NightguardGem)) return {};
  return MetaConverter::GetIdleEarnings(LastStage(), EconomyFormulas::config().nightGuardMinutes);
}

Gift SmallestGoldPack(RewardedType type) {
  if (!TryTake(type)) return {};
  const auto price = static_cast<float>(Settings().storeGold1GemPrice);
  return {.gold = static_cast<int>(MetaConverter::ConvertGemToGold(price, LastStage() + 1)), .ignoreScale = true};
}

// With the chests that its calendar opens.
Gift DailyGift(const Visit&) {
  auto& progress = Saved<DailyLoginSaveData>();
  progress.FollowClock();
  const auto config = orvell::ReadFeature<RemoteDailyLoginData>(Settings().dailyLoginRewards, "the daily gift");
  if (!config || !progress.CanClaim()) return {};
  const auto& week = config->weeks[progress.GetCurrentWeek() % config->weeks.Count()];
  Gift gift = week[progress.nextRewardDayCounter % DailyLoginSaveData::kWeek].Copy();
  progress.RewardClaimed();
  while (progress.CanClaimAnyChest()) {
    gift.Merge(config->chestRewards[progress.lastClaimedChest + 1]);
    progress.ChestClaimed();
  }
  return gift;
}

Gift FirstWeek(const Visit& visit) {
  if (visit.day >= kWeek) return {};
  Gift gift{.gem = 5, .silverKey = 1};
  if (visit.day == 3) gift.goldKey = 1;
  if (visit.day == kWeek - 1) gift.heroMegaKey = gift.enchantedKey = 1;
  return gift;
}

// He wins it on two days of three. Each thirty victories open four chests.
Gift BossRush(const Visit& visit) {
  if (visit.day % 3 == 2) return {};
  const int victory = (visit.day / 3 * 2 + visit.day % 3) % 30 + 1;
  Gift gift{.rune = 20};
  if (victory % 5 == 2) gift = {.heroSmallKey = 1};
  if (victory % 5 == 4) gift = {.silverKey = 1};
  const std::map<int, Gift> chests{{8, {.goldKey = 1}},
                                   {15, {.heroMegaKey = 1}},
                                   {22, {.enchantedKey = 1}},
                                   {30, {.gem = 20, .guardToken = 2, .heroMegaKey = 1}}};
  if (const auto chest = chests.find(victory); chest != chests.end()) gift.Merge(chest->second);
  return gift;
}

Gift Spin(const Visit&) {
  const Gift prizes[]{{.silverKey = 1},  {.gem = 2},     {.rune = 20},       {.heroSmallKey = 1},
                      {.guardToken = 1}, {.goldKey = 1}, {.enchantedKey = 1}};
  return prizes[EconomyFormulas::GetIndexFromWeightArray({30, 25, 25, 10, 6, 3, 1})];
}

// ---- Those of longer spans

bool IsLastOf(int days, const Visit& visit) { return visit.day % days == days - 1; }

// All chests of a week take twenty runs.
Gift WeeklyQuests(const Visit& visit) {
  constexpr int kRuns = 20;
  if (!IsLastOf(kWeek, visit) || visit.runsPerDay * kWeek < kRuns) return {};
  return {.gem = 5, .goldKey = 1, .heroSmallKey = 2};
}

std::shared_ptr<const brennet::EventRhythm> RhythmOf(const std::string& event) {
  return engine::Assets::Load<brennet::EventRhythm>(std::string(brennet::EventRhythm::kFolder) + "/" + event);
}

// Once for each time that the calendar brings it.
auto EachTime(const char* event, Gift gift) {
  return [rhythm = RhythmOf(event), gift](const Visit& visit) {
    return rhythm->NumberAt(visit.now) > rhythm->NumberAt(visit.now.AddDays(-1)) ? gift : Gift();
  };
}

// The free track: what its tiers hold in all, spread evenly. Each takes five runs.
Gift BattlePass(const Visit& visit) {
  constexpr int kTiers = 30, kRuns = 5;
  const auto rhythm = RhythmOf("battle-pass");
  const int day = std::min((visit.now - rhythm->BeginOf(rhythm->NumberAt(visit.now))).Days(), visit.day);
  const auto tierAfter = [&](int days) { return std::min(days * visit.runsPerDay / kRuns, kTiers); };
  const auto part = [from = tierAfter(day), to = tierAfter(day + 1)](int whole) {
    return whole * to / kTiers - whole * from / kTiers;
  };
  return {.gem = part(20),
          .guardToken = part(3),
          .silverKey = part(6),
          .goldKey = part(2),
          .enchantedKey = part(1),
          .heroSmallKey = part(6),
          .heroMegaKey = part(1)};
}

// ---- For adverts

Gift Snitch(const Visit& visit) {
  if (!TryTake(RewardedType::Snitch)) return {};
  const Gift bag[]{{.gem = 5}, {.silverKey = 1}, {.rune = 30}, {.guardToken = 1}, {.heroSmallKey = 2}};
  return bag[static_cast<size_t>(visit.day) % std::size(bag)];
}

}  // namespace

bool Source::Opening::IsDue() const {
  if (feature) return FeatureUnlockData::FeatureUnlockCondition(*feature);
  return Saved<TrackingEventData>().GetTotalAttempts() >= runs && LastStage() + 1 >= stage;
}

std::vector<Source> Source::All() {
  const auto with = [](FeatureType feature) { return Opening{.feature = feature}; };
  const auto after = [](int runs) { return Opening{.runs = runs}; };
  const auto from = [](int stage) { return Opening{.stage = stage}; };
  const auto daily = [](Gift gift) { return [gift](const Visit&) { return gift; }; };
  const auto every = [](int days, Gift gift) {
    return [days, gift](const Visit& visit) { return IsLastOf(days, visit) ? gift : Gift(); };
  };
  const auto pack = [](RewardedType type) { return [type](const Visit&) { return SmallestGoldPack(type); }; };
  const auto twice = [](const Visit& visit) {
    Gift both = Spin(visit);
    both.Merge(Spin(visit));
    return both;
  };
  using enum FeatureType;
  using Why = ContextCategory;
  // clang-format off
  return {
      // name              gold  gems  opens               reason                   is built  what it gives
      {"idle earnings",    1.8,  0,    with(IDLEEARNINGS), Why::IdleEarnings,       false,    &Idle},
      {"night guard",      1.4,  0,    with(IDLEEARNINGS), Why::NightGuard,         false,    &NightGuard},
      {"free gold pack",   0.45, 0,    from(2),            Why::GoldPackFree,       true,     pack(RewardedType::GoldFree)},
      {"daily gift",       0.4,  1.2,  with(DAILYLOGIN),   Why::DailyLogin,         true,     &DailyGift},
      {"first week",       0,    0,    with(NEWBIE),       Why::NewbieQuest,        false,    &FirstWeek},
      {"daily quests",     0.4,  6,    with(DAILYQUEST),   Why::DailyQuest,         false,    daily({.gem = 6, .silverKey = 1})},
      {"daily offers",     0,    1,    with(DAILYOFFER),   Why::DailyOffer,         false,    daily({.gem = 1})},
      {"battle pass",      0.55, 1,    with(BATTLEPASS),   Why::BattlePass,         false,    &BattlePass},
      {"boss rush",        0.3,  0.6,  with(DAILYMODE),    Why::DailyModeNormal,    false,    &BossRush},
      {"roulette",         0.3,  0.6,  with(ROULETTE),     Why::Roulette,           false,    &Spin},
      {"weekly quests",    0.3,  0.7,  with(ACHIEVEMENTS), Why::WeeklyQuest,        false,    &WeeklyQuests},
      {"achievements",     0.05, 1,    with(ACHIEVEMENTS), Why::Achievement,        false,    every(10, {.gem = 10, .silverKey = 2})},
      {"black market",     0.05, 0,    with(BLACKMARKET),  Why::BlackMarket,        false,    EachTime("black-market", {.silverKey = 1, .rune = 20})},
      {"step offers",      0.05, 0,    after(98),          Why::EndlessReward,      false,    every(5, {.silverKey = 1, .rune = 20})},
      {"piggy bank",       0,    0,    after(90),          Why::PiggyBank,          false,    daily({})},  // only for money
      // Events: a middle place, a goal that is reached, a first climb.
      {"tournament",       0.1,  0.8,  from(9),            Why::EventTournament,    false,    EachTime("tournament", {.gem = 8, .silverKey = 3})},
      {"shared goal",      0.25, 0.6,  from(9),            Why::EventCollaborate,   false,    EachTime("shared-goal", {.gem = 5, .guardToken = 1, .silverKey = 1, .heroSmallKey = 2})},
      {"tower",            0.05, 0.3,  from(9),            Why::EventTowerOfFortune, false,   EachTime("tower", {.gem = 3, .silverKey = 2, .heroSmallKey = 1})},
      // For adverts.
      {"gold pack, advert", 0.45, 0,   from(2),            Why::RewardedAd,         true,     pack(RewardedType::Gold), true},
      {"roulette, adverts", 0.6, 1.2,  with(ROULETTE),     Why::Roulette,           false,    twice, true},
      {"snitch",           0.55, 1,    after(66),          Why::Snitch,             false,    &Snitch, true},
      {"meter of adverts", 0,    2.8,  after(106),         Why::RewardMeter,        false,    every(7, {.gem = 20}), true},
  };
  // clang-format on
}
