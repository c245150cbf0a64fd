/*
 * Checks that changes to the player's records and settings are still there after saving and
 * loading. The player first gets enough to spend; then a table gives each change together with a
 * way to read its value. One loop runs them all: save, change, compare, save, load, compare.
 */
#include <functional>

#include "base/settings/SettingsSaveData.h"
#include "base/time/ServerTimeController.h"
#include "player/PlayerTest.h"
#include "player/economy/CurrencyData.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/heroes/HeroesData.h"
#include "player/progress/AdData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/DailyQuestsData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TalentsData.h"

namespace {

class RestartTest : public PlayerTest {};

// Nothing that was spent comes back, and nothing that was chosen is forgotten. Gear has a test of its own.
TEST_F(RestartTest, EveryChangeOutlivesTheProgram) {
  // A constexpr value can be used in the lambdas below without a capture, and so can Saved, which
  // fetches the record at each call. That matters, as the records are loaded anew after every
  // change.
  constexpr auto kReason = ContextCategory::Null;
  // With a set time, changes that depend on the clock don't vary with the moment at which the test
  // runs.
  ServerTimeController::SetServerTime(engine::DateTime::Of(2026, 12, 24, 12));
  Saved<CurrencyData>().GainGold(kReason, 100'000);
  Saved<CurrencyData>().GainGem(kReason, 100);
  Saved<CurrencyData>().GainRune(kReason, 100);
  for (int kind = 0; kind < kKeyKinds; kind++) {
    // Each kind gets a key object of its own; a shared one would end up with the last subType for
    // all.
    const auto key = std::make_shared<ItemKey>();
    key->subType = kind;
    Saved<CurrencyData>().GainKey(kReason, key);
  }
  Saved<SecondaryCurrencyData>().GainToken(kReason, TokenType::REVIVE, 3);
  Saved<SecondaryCurrencyData>().GainBossRushEnergy(kReason, 3, true);
  Saved<ConvertedPlayerData>().GainXp(kReason, 1000);  // talents need a level
  Saved<StageProgressData>().UnlockAllStages();
  // Values are read as double, so that counts, switches and enums fit one table: a switch gives 0
  // or 1.
  const struct {
    const char* name;
    std::function<void()> change;
    std::function<double()> value;
  } changes[] = {
      {"gold", [] { Saved<CurrencyData>().TrySpendGold(kReason, 70); }, [] { return Saved<CurrencyData>().gold; }},
      {"gems", [] { Saved<CurrencyData>().TrySpendGem(kReason, 7); }, [] { return Saved<CurrencyData>().gem; }},
      {"runes", [] { Saved<CurrencyData>().TrySpendGoldAndRunes(kReason, 0, 3); },
       [] { return Saved<CurrencyData>().runes; }},
      {"keys", [] { Saved<CurrencyData>().TrySpendKeys(kReason, 0); },
       [] { return Saved<CurrencyData>().silverKeys.Count(); }},
      {"the chosen hero", [] { Saved<HeroesData>().GetHero(HeroType::Zada)->Select(); },
       [] { return static_cast<int>(Saved<HeroesData>().GetCurrentHeroType()); }},
      {"a token", [] { Saved<SecondaryCurrencyData>().TrySpendToken(kReason, TokenType::REVIVE, 1); },
       [] { return Saved<SecondaryCurrencyData>().GetToken(TokenType::REVIVE); }},
      {"energy", [] { Saved<SecondaryCurrencyData>().TrySpendEnergy(kReason, 5); },
       [] { return Saved<SecondaryCurrencyData>().energy; }},
      {"energy of boss rushes", [] { Saved<SecondaryCurrencyData>().TrySpendBossRushEnergy(kReason, 1); },
       [] { return Saved<SecondaryCurrencyData>().bossRushEnergy; }},
      {"experience", [] { Saved<ConvertedPlayerData>().GainXp(kReason, 3); },
       [] { return Saved<ConvertedPlayerData>().xp; }},
      {"a free claim", [] { Saved<AdData>().GetRewardedAdData(RewardedType::GoldFree).TryFree(false); },
       [] { return Saved<AdData>().GetRewardedAdData(RewardedType::GoldFree).currentAttempts; }},
      {"a talent", [] { Saved<TalentsData>().talentGroupData[0]->PurchaseTalent(0); },
       [] { return Saved<TalentsData>().talentGroupData[0]->IsTalentPurchased(0); }},
      {"a hero's shards", [] { Saved<HeroesData>().GetHero(HeroType::Zada)->GainShards(kReason, 5); },
       [] { return Saved<HeroesData>().GetHero(HeroType::Zada)->GetShards(); }},
      {"the chosen stage", [] { Saved<StageProgressData>().TryChangeCurrentStage(1); },
       [] { return StageProgressData::CurrentStage(); }},
      {"sound", [] { Saved<SettingsSaveData>().ToggleSound(true); },
       [] { return Saved<SettingsSaveData>().soundMuted; }},
      {"music", [] { Saved<SettingsSaveData>().ToggleMusic(!Saved<SettingsSaveData>().musicMuted); },
       [] { return Saved<SettingsSaveData>().musicMuted; }},
      {"vibration", [] { Saved<SettingsSaveData>().ToggleHaptic(!Saved<SettingsSaveData>().hapticDisabled); },
       [] { return Saved<SettingsSaveData>().hapticDisabled; }},
      {"the joystick", [] { Saved<SettingsSaveData>().ToggleJoystick(true); },
       [] { return Saved<SettingsSaveData>().joystickDisabled; }},
      {"graphics", [] { Saved<SettingsSaveData>().ToggleGraphics(); },
       [] { return Saved<SettingsSaveData>().graphics; }}};
  // The changes add up, since nothing is reset between them. A new row must still have enough left
  // to spend after the rows above it.
  for (const auto& [name, change, value] : changes) {
    // Clears the marks left by earlier changes. Without this, a change that forgets to mark its
    // record could be stored thanks to another one's mark, and the test would pass wrongly.
    SaveLoadManager::SaveAllDirty();
    const double before = value();
    change();
    const double after = value();
    // A change that does nothing, such as spending that is refused, would pass the last check
    // without proving anything. With 100000 gold, spending 70 has to leave 99930 here.
    EXPECT_NE(after, before) << name;
    SaveLoadManager::SaveAllDirty();
    // Loads the records from the save again, so the value read next comes from there and not from
    // the change in memory.
    SaveLoadManager::Initialize();
    EXPECT_EQ(value(), after) << name;
  }
}

}  // namespace
