/*
 * Writes what the reward, unlock and talent code answers for chosen inputs into one long text and
 * compares that text as a whole at the end. The sections share the saved records and run in a
 * fixed order: stages opened, counters set or talents bought in one section are still there in the
 * next. Random draws are made under a seed set close by, so the rows come out the same in each
 * run. Moving a section can therefore change rows that seem to have nothing to do with it.
 */
#include "Golden.h"
#include "engine/core/Random.h"
#include "player/PlayerTest.h"
#include "player/economy/BlueprintData.h"
#include "player/economy/Utils.h"
#include "player/heroes/HeroShopData.h"
#include "player/items/GearsData.h"
#include "player/items/ItemKinds.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TalentsData.h"
#include "player/progress/TrackingEventData.h"
#include "player/rewards/EnchantedChestData.h"
#include "run/state/GameStateSaveData.h"

using engine::EnumName;
using engine::Random;

namespace {

// What stages, levels, chests and talents bring and open, row by row, with numbers that stay: golden/tables.txt.
class TablesTest : public PlayerTest {
 protected:
  TablesTest() {
    UseSteadyNumbers();
    SaveLoadManager::Initialize();
    Step(20);  // loads all heroes
  }
  // Gear reads as rarity and name, anything else as name and amount, with commas between them. An
  // empty list gives an empty text.
  static std::string InWords(const ItemList& items) {
    std::string words;
    for (const ItemPtr& each : items) {
      const auto* gear = dynamic_cast<const Gear*>(each.get());
      words += (words.empty() ? "" : ", ") + (gear ? EnumName(gear->rarity) + " " : "") + each->GetName(true);
      if (!gear) words += " " + std::to_string(each->GetAmount());
    }
    return words;
  }
  // The numbers stand in the order of the slots, with blanks between them.
  static std::string InWords(const BlueprintData::Drop& drop) {
    std::string words;
    for (const int each : drop) words += (words.empty() ? "" : " ") + std::to_string(each);
    return words;
  }
  void Title(const std::string& title) { told += title + "\n"; }
  template <class... Args>
  void Row(fmt::format_string<Args...> format, Args&&... values) {
    told += "  " + fmt::format(format, std::forward<Args>(values)...) + "\n";
  }
  // Takes an index that counts from 0, while the rows print stages from 1.
  void OpenStages(int last) {
    Saved<StageProgressData>().lastUnlockedStage = Saved<StageProgressData>().currentStageIndex = last;
  }
  std::string told;
};

TEST_F(TablesTest, HoldWhatTheyHeld) {
  auto& stages = Saved<StageProgressData>();
  auto& account = Saved<ConvertedPlayerData>();
  auto& attempts = Saved<TrackingEventData>();
  Title("a new level");
  for (const int level : {2, 3, 4, 10, 30}) {
    // Seeded anew for each row, so that a row with more or fewer draws than before does not shift
    // the luck of the rows after it.
    const Random::Scope luck(1);
    Row("{}: {}", level, InWords(account.GetLevelUpRewards(level).GetItemsToGain()));
  }
  Title("bosses");
  for (const int stage : {0, 1, 5, 29}) {
    for (int boss = 0; boss < 3; boss++) {
      const Random::Scope luck(1);
      Row("{}.{}: {}", stage + 1, boss + 1, InWords(stages.GetBossRewards(stage, boss).GetItemsToGain()));
    }
  }
  Title("chests");
  for (const int stage : {0, 1, 5, 29}) {
    for (const int opened : {0, 1, 2, 9}) {
      // The seed is the number of chests opened so far, which gives the four rows of a stage
      // different luck.
      const Random::Scope luck(opened);
      // The count goes through the saved record, since the call below takes just the kind of chest
      // and the stage.
      attempts.totalOpenedSmallChests = opened;
      Row("the {}. silver one at stage {}: {}", opened + 1, stage + 1,
          InWords(ConvertedPlayerData::GetChestRewards(0, stage).GetItemsToGain()));
    }
    const Random::Scope luck(1);
    Row("a mega one: {}", InWords(ConvertedPlayerData::GetChestRewards(1, stage).GetItemsToGain()));
  }
  Title("the end of a run");
  OpenStages(1);
  Saved<FeatureUnlockData>().newFeaturePopupHeroComplete = true;
  for (const int stage : {0, 1}) {
    for (const int waves : {0, 4, 9, 29, 60, 90}) {
      const Random::Scope luck(1);
      GameStateSaveData run;
      // The run is built afresh for each row, but the saved records are not: whatever one call
      // saves is there for the next, so the order of the rows counts.
      run.stageId = stage, run.waveCount = waves;
      run.goldCollected = 7, run.silverKeysCollected = 1, run.goldKeysCollected = 2;
      // Only the row with 90 waves passes true as the second argument.
      Row("stage {}, {} waves: {}", stage + 1, waves, InWords(stages.GainEndGameRewards(run, waves == 90)));
    }
  }
  Title("spells");
  for (const int stage : {0, 1, 2, 5, 12}) {
    std::string spells;
    for (const auto& each : stages.GetStageSkills(stage)) spells += ", " + each->GetName(true);
    // GetUnlockedSkills takes no stage, so the stage has to be opened before the row asks for the
    // count. GetStageSkills above is told its stage.
    OpenStages(stage);
    Row("stage {}: {} in all{}", stage + 1, account.GetUnlockedSkills().Count(), spells);
  }
  Title("what is open");
  // The first pair names its type so that the bare braces after it can be read as pairs too.
  for (const auto& [last, tries] : {std::pair(0, 0), {0, 1}, {0, 5}, {1, 0}, {1, 1}, {2, 3}, {2, 40}, {2, 70}, {9, 90}}) {
    OpenStages(last);
    // The list has ten places and is indexed by the stage, so the 9 of the last pair is the
    // highest stage that fits.
    attempts.stageAttempts = engine::List<int>::New(10);
    attempts.stageAttempts[last] = tries;
    std::string open;
    for (const auto& [type, feature] : SaveLoadManager::remoteFeatureData().features) {
      if (FeatureUnlockData::FeatureUnlockCondition(type)) open += " " + EnumName(type);
    }
    Row("at stage {} after {} runs there:{}", last + 1, tries, open);
  }
  Title("talents");
  for (int group = 0; group < 4; group++) {
    for (const TalentData& each : Saved<TalentsData>().talentGroupData[group]->talents) {
      Row("{}: {} {:g} for {}", group + 1, EnumName(each.type), each.value, each.price);
    }
  }
  Title("blueprints, by slot");
  for (const int owned : {0, 40, 80, 800, 8000, 80000}) {
    auto& stacks = Saved<GearsData>().blueprints;
    // Each slot has 20 more than the one before: with 40 owned, slot 0 has 40 and slot 3 has 100.
    // The gap stays the same while the amounts grow, so it matters less and less in proportion.
    for (size_t slot = 0; slot < stacks.size(); slot++) stacks[slot]->amount = owned + static_cast<int>(slot) * 20;
    for (const int amount : {1, 7, 500}) {
      // Both drops draw from this one seed, the weighted one first. If the weighted drop takes
      // another number of draws, the plain one changes as well.
      const Random::Scope luck(1);
      const auto weighted = BlueprintData::GetRandomBlueprintDrop(amount);
      const auto plain = BlueprintData::GetRandomBlueprintDropWithoutWeights(amount);
      Row("{} for who has {}: {}, without weights {}", amount, owned, InWords(weighted), InWords(plain));
    }
  }
  Title("chests in a row");
  {
    // One seed covers the whole series, since the chests count down to an epic, an enchanted and a
    // master piece, and that shows only over many chests in a row.
    const Random::Scope luck(1);
    std::string gear, shards;
    auto& enchanted = Saved<EnchantedChestData>();
    auto& heroes = Saved<HeroShopData>();
    for (int i = 0; i < 60; i++) {
      const auto piece = std::static_pointer_cast<Gear>(enchanted.GetRewards()[0]);
      // A piece is the first letter of its rarity, with "!" after it if it is enchanted.
      gear += fmt::format(" {}{}", EnumName(piece->rarity)[0], piece->isEnchanted() ? "!" : "");
      // The argument is false for i = 0, 3, 6 and so on, so 20 of the 60 shards are drawn with
      // false and 40 with true. Both kinds of chest take turns at the same luck.
      shards += fmt::format(" {}", EnumName(heroes.GetShard(i % 3 > 0)->heroRarity)[0]);
    }
    Row("enchanted:{}; an epic piece comes in {}, an enchanted one in {}", gear, enchanted.GetEpicIn(),
        enchanted.GetEnchantedIn());
    Row("heroes:{}; a master comes in {}", shards, heroes.GetBonusIn());
    for (int rarity = 0; rarity < 4; rarity++) {
      Row("{}: {:g} %, {:g} %", EnumName(static_cast<HeroRarity>(rarity)), heroes.GetChance(rarity, false),
          heroes.GetChance(rarity, true));
    }
  }
  Title("how numbers are shown");
  for (const int formulas : {1, 2}) {
    Configure(engine::Json::Object{{"formulasVersion", formulas}});
    // "log2" differs from "Log2" in its first letter alone, so the rows also show whether case
    // counts.
    for (const char* type : {"Direct", "Log2", "Percentage", "PseudoLineer", "TrueLineer", "2", "log2"}) {
      orvell::OrvellFramework::Settings().statsDisplayType = type;
      std::string values;
      // The three lowest bits of flags are the three switches, and the highest of them also picks
      // the number: flags = 5 shows 1.25 with true, false, true.
      for (int flags = 0; flags < 8; flags++) {
        values +=
            fmt::format(" {:g}", Utils::GetDisplayValue(flags < 4 ? 34.5 : 1.25, flags & 1, flags & 2, flags & 4));
      }
      Row("{} {}:{}; {} {} {}", formulas, type, values, Utils::GetItemDisplayStr("5", false, false),
          Utils::GetItemDisplayStr("5", true, false), Utils::GetItemDisplayStr("5", false, true));
    }
  }
  Title("how far talents are said to have come, where there are four groups");
  {
    auto& talents = Saved<TalentsData>();
    // The number of groups has to be set before they are built, and the old ones are emptied so
    // that InitializeTalentGroupData starts from none.
    orvell::OrvellFramework::Settings().maxPermaLevel = 4;
    talents.talentGroupData = {};
    talents.InitializeTalentGroupData();
    for (int bought = 0; bought <= 4; bought++) {
      std::string groups;
      for (int level = 1; level <= 8; level++) {
        account.level = level;
        groups += fmt::format(" {}", talents.GetLastUnlockedTalentGroup());
      }
      Row("{} of them bought, at level 1 to 8:{}", bought, groups);
      // The row with all four groups bought is still wanted, but there is no group at index 4 to
      // buy next.
      if (bought == 4) break;
      for (TalentData& each : talents.talentGroupData[bought]->talents) each.purchased = true;
    }
  }
  ExpectGolden("tables", told);
}

}  // namespace
