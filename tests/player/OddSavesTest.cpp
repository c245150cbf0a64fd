/*
 * Puts odd values into a rich player's save, loads it again and looks at what is left. The first
 * test changes one value at a time and asks only that loading and using the menu throw nothing.
 * The second changes all the values it can in one go and compares the repairs with a golden text.
 * The third damages live records, restarts and checks what must survive. The first two share a
 * pattern: ForEach finds the places, IsReadable sorts out what the reader refuses, and the save is
 * stored before SaveLoadManager::Initialize loads it.
 */
#include <functional>

#include "Golden.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/data/SaveFile.h"
#include "player/PlayerTest.h"
#include "player/Records.h"
#include "player/RichPlayer.h"
#include "player/economy/CurrencyData.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/heroes/HeroesData.h"
#include "player/items/GearsData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/DailyQuestsData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TalentsData.h"
#include "player/progress/TrackingEventData.h"

using engine::Json;

namespace {

// A save that any tool may have changed: what can't be is dropped or limited, and the player goes on with the rest.
class OddSavesTest : public PlayerTest {
 protected:
  using Visitor = std::function<void(Json& value, const std::string& place)>;

  // Reads everything that the menu asks, and does everything that a player can do there.
  static void Use() {
    // Fetched anew in each call, since the caller runs Initialize just before and the records may
    // be other objects by then.
    auto& wallet = Saved<CurrencyData>();
    auto& gears = Saved<GearsData>();
    auto& account = Saved<ConvertedPlayerData>();
    auto& stages = Saved<StageProgressData>();
    // Results are thrown away here and below: what counts is that no call throws, whatever the
    // records hold.
    gears.GetPowerRatio();
    gears.CanFuseItems();
    gears.CanUpgradeAnyItem();
    gears.CanEquipAnyGearToEmptySlot();
    for (int slot = 0; slot < GearsData::kSlots; slot++) gears.AutoEquipGear(slot);
    // Walks a copy, so that Equip may change unequippedGears without upsetting the loop.
    for (const GearPtr& gear : gears.unequippedGears.Copy()) gear->Equip();
    gears.SalvageAllGear();
    gears.MergeAll(gears.unequippedGears);
    gears.GainBluePrint(ItemSlot::Ring, 1);
    gears.GainJoker(ItemSlot::Ring, ItemRarity::Epic, 1);
    account.GetUnlockedSkills();
    account.GetCumulativeXp();
    account.GainXp(ContextCategory::EndStage, 10);
    account.GainUnflowedXp(10);
    stages.CanGainBossRewards();
    stages.GainBossRewards();
    stages.GetStageProgress(stages.GetCurrentStageIndex());
    stages.UpdateStageProgress(stages.GetCurrentStageIndex(), 10);
    stages.HasWall();
    for (int kind = 0; kind < kKeyKinds; kind++) wallet.TrySpendKeys(ContextCategory::SmallChest, kind);
    Saved<TalentsData>().CanBuyAnyPermanentUpgrade();
    Saved<TalentsData>().GetPermanentUpgradesLevel();
    Saved<TalentsData>().GetLastUnlockedTalentGroup();
    Saved<TalentsData>().GetTotalPermanentUpgradesCount();
    Saved<HeroesData>().IsAnyHeroEvolvable();
    for (const auto& [type, hero] : Saved<HeroesData>().heroesDict) {
      hero->IsReadyToLevelUp();
      hero->GetRequiredRuneToLevelUp();
      hero->GetSalvageGoldYield();
      hero->GetAttackMultiplier();
      hero->GetLevelBonusStats();
    }
    Saved<SecondaryCurrencyData>().CheckEnergyTimer();
    Saved<SecondaryCurrencyData>().NextEnergyCapTime();
    Saved<SecondaryCurrencyData>().GainToken(TokenType::REVIVE, 1);
    Saved<DailyQuestsData>().GainQuestProgress(QuestType::FuseGear, 1);
    Saved<TrackingEventData>().GetTotalAttempts();
    // Saving belongs to the trial too: records that were repaired and then used must still be
    // writable.
    SaveLoadManager::SaveAllDirty();
  }
  // Visits the values of a record; of long lists only the first two.
  static void ForEach(Json& value, const std::string& place, const Visitor& visit) {
    if (value.IsList()) {
      // The limit keeps the number of cases small. Entry 0 of a list at
      // "v1_GearsData.equippedGears" gets the place "v1_GearsData.equippedGears.0".
      for (size_t i = 0; i < std::min<size_t>(value.AsList().size(), 2); i++) {
        ForEach(value.AsList()[i], place + "." + std::to_string(i), visit);
      }
    }
    if (value.IsObject()) {
      for (auto& [key, member] : value.AsObject()) ForEach(member, place + "." + key, visit);
    }
    // Comes after the members, because visit may replace the whole value. Were it called first, a
    // list turned into null would have no entries left to visit, and entries that visit appends
    // would be visited as well.
    visit(value, place);
  }
  // A value of another kind is damage, which the save file deals with.
  static bool IsReadable(const SaveLoadManager::RecordType& type, const Json& entry) {
    try {
      // Reads into a record made for this purpose, so the player's own records stay untouched.
      // Only JsonError counts as unreadable; anything else that is thrown goes on to the caller.
      const std::shared_ptr<Savable> record = type.make();
      type.info->Read(entry, type.self(record.get()));
      return true;
    } catch (const engine::JsonError&) {
      return false;
    }
  }
  static Json AsRead(const SaveLoadManager::RecordType& type, const Json& entry) {
    // Writing the record out again gives the same form as AllOwned, which also uses info->Write.
    // What the reader itself changes is then in both sides of the comparison, and TellPutRight
    // doesn't take it for a repair. A JsonError isn't caught here, so entry must be readable.
    const std::shared_ptr<Savable> record = type.make();
    type.info->Read(entry, type.self(record.get()));
    Json read;
    type.info->Write(type.self(record.get()), read);
    return read;
  }
  // A line for each place whose value was put right; of long lists only for two entries.
  static std::string TellPutRight(const Json& read, const Json& now, const Json& before, const std::string& place) {
    // Compares three states: what was read, what the game made of it, and what the player had
    // before the damage. If gold was read as -7, is 0 now and was 500 before, the line is "
    // CurrencyData.gold 0"; if it is 500 again, the line ends with "as before".
    if (read == now) return "";
    if (now == before) return "  " + place + " as before\n";
    const auto in = [](const Json& all, const std::string& key) {
      // A missing member counts as null, so one that only came with the load is told as well.
      const Json* found = all.IsObject() ? all.Find(key) : nullptr;
      return found ? *found : Json();
    };
    const bool areObjects = read.IsObject() && now.IsObject(), areLists = read.IsList() && now.IsList();
    // Goes deeper only where members or entries can be paired. Lists of different lengths can't,
    // as an entry dropped in front shifts the rest, so the whole list is told in words.
    if (!areObjects && (!areLists || read.AsList().size() != now.AsList().size())) {
      constexpr size_t kLongest = 500;  // of lists that designers fill
      // The limit keeps long lists out of the golden text, which would otherwise change with each
      // of their entries.
      const std::string words = InWords(now);
      return "  " + place + " " + (words.size() < kLongest ? words : "as in a new game") + "\n";
    }
    std::string lines;
    for (size_t i = 0; areLists && i < std::min<size_t>(now.AsList().size(), 2); i++) {
      const bool isKnown = before.IsList() && i < before.AsList().size();
      lines += TellPutRight(read.AsList()[i], now.AsList()[i], isKnown ? before.AsList()[i] : Json(),
                            place + "." + std::to_string(i));
    }
    for (size_t i = 0; areObjects && i < now.AsObject().size(); i++) {
      const auto& [key, value] = now.AsObject()[i];
      lines += TellPutRight(in(read, key), value, in(before, key), place + "." + key);
    }
    return lines;
  }
};

TEST_F(OddSavesTest, StopNobodyFromPlaying) {
  const Json odd[] = {Json(), true,  -1,    0,  6,        99,           2147483647,    -2147483647 - 1,
                      1e30,   -1e30, "NaN", "", "Random", Json::List{}, Json::Object{}};
  // Values that once crashed, hung or stopped the start.
  const std::vector<std::pair<std::string, Json>> known = {{"v1_CurrencyData.silverKeys.0", Json()},
                                                           {"v1_GearsData.unequippedGears.0", Json()},
                                                           {"v1_GearsData.equippedGears.0.slot", 6},
                                                           {"v1_GearsData.equippedGears.0.slot", -1},
                                                           {"v1_GearsData.equippedGears.0.rarity", -1},
                                                           {"v1_GearsData.equippedGears.0.archetypeIndex", 99},
                                                           {"v1_GearsData.equippedGears.0.level", 2147483647},
                                                           {"v1_GearsData.unequippedGears.0.slot", 99},
                                                           {"v1_GearsData.unequippedGears.0.subRarity", 99},
                                                           {"v1_PlayerData.level", 2147483647},
                                                           {"v1_PlayerData.unflowedXp", 1e30},
                                                           {"v1_StageProgressData.lastUnlockedStage", 99},
                                                           {"v1_StageProgressData.currentStageIndex", -1},
                                                           {"v1_HeroesData.heroesDict", Json()},
                                                           {"v1_HeroesData.heroesDict.Zada.stars", 99},
                                                           {"v1_HeroesData.heroesDict.Zada.level", 2147483647},
                                                           {"v1_SecondaryCurrencyData.tokens", Json()},
                                                           {"v1_TalentsData.talentGroupData.1.id", 99},
                                                           {"v1_TalentsData.talentGroupData.1.talents", Json()}};
  // Counting goes on across places and records, and unreadable cases use up their turn too. There
  // are 15 odd values and 499 is 33 * 15 + 4, so each pick lies 4 further in the list: first 0,
  // then the lowest int, then "". As 4 and 15 share no divisor, every value gets its turn after 15
  // picks. A multiple of 15 would try the same value forever.
  constexpr int kEach = 499;  // every 499th of the other cases is tried; with 1 all are, which takes minutes

  GrowRich();
  SaveLoadManager::SaveAllDirty();
  engine::SaveFile file(Folder() + "/tvSave_v1.es3");
  file.Load();
  engine::Log::Capture log;
  int count = 0;
  size_t knownCount = 0;
  for (const SaveLoadManager::RecordType* type : SaveLoadManager::RecordTypes()) {
    Json entry;
    // A record that the save doesn't hold gives no cases. If a known place lies in it, the count
    // at the end fails.
    if (!file.Read(type->prefix, entry)) continue;
    const auto load = [&](Json& value, const Json& other, const std::string& place) {
      // value is a part of entry, so changing it changes the record that is written below. It must
      // be put back afterwards, or the next case would have two odd values.
      const Json before = std::exchange(value, other);
      if (IsReadable(*type, entry)) {
        file.Write(type->prefix, entry);
        file.Store();
        // A failure doesn't end the test; it names the place and the value, and the next case
        // follows.
        EXPECT_NO_THROW({
          SaveLoadManager::Initialize();
          Use();
        }) << place
           << " = " << other.ToText();
      }
      value = before;
    };
    ForEach(entry, type->prefix, [&](Json& value, const std::string& place) {
      for (const auto& [knownPlace, other] : known) {
        // Goes on after a match, since a place can be listed more than once, as the slot with 6
        // and -1.
        if (knownPlace != place) continue;
        load(value, other, place);
        knownCount++;
      }
      for (const Json& other : odd) {
        if (++count % kEach == 0) load(value, other, place);
      }
    });
    // The last case left its odd value in file. The sound record has to replace it before the next
    // record has its turn, or two records would be damaged at once.
    file.Write(type->prefix, entry);
  }
  // Each known case must meet its place exactly once. A renamed member or a list that has become
  // too short would otherwise drop a case in silence.
  EXPECT_EQ(knownCount, known.size());
}

// Repairs of a save in which every value is odd. golden/odd-saves.txt has the results.
TEST_F(OddSavesTest, BecomeWhatCanBe) {
  // Each way gets every visited value and returns those of other kinds unchanged, so texts and
  // switches stay sound while numbers are spoilt.
  const std::pair<const char*, void (*)(Json&)> ways[] = {
      {"numbers below nothing", [](Json& value) { value = value.IsNumber() ? Json(-7) : value; }},
      {"numbers too large", [](Json& value) { value = value.IsNumber() ? Json(2147483647) : value; }},
      {"no numbers", [](Json& value) { value = value.IsNumber() ? Json("NaN") : value; }},
      {"numbers without an end", [](Json& value) { value = value.IsNumber() ? Json("Infinity") : value; }},
      {"entries twice, and none",
       [](Json& value) {
         if (!value.IsList() || value.AsList().empty()) return;
         // Makes [a, b] into [a, b, a, null]. Entry a has been visited before, so its copy has the
         // changes made within it.
         value.AsList().push_back(value.AsList()[0]);
         value.AsList().emplace_back();
       }},
      {"no entries", [](Json& value) { value = value.IsList() || value.IsObject() ? Json() : value; }}};
  UseSteadyNumbers();
  // Comes before GrowRich, so that whatever is drawn from Random is the same at each run, as the
  // golden text needs.
  engine::Random::Seed(1);
  GrowRich();
  for (const GearPtr& each : Saved<GearsData>().unequippedGears) each->archetypeIndex = 0;
  SaveLoadManager::SaveAllDirty();
  const Json before = AllOwned();
  engine::SaveFile sound(Folder() + "/tvSave_v1.es3");
  sound.Load();
  engine::Log::Capture log;
  std::string told;
  for (const auto& [name, change] : ways) {
    // Each way starts from a copy of the sound save; damage done by one way doesn't reach the
    // next.
    engine::SaveFile file = sound;
    std::vector<std::pair<std::string, Json>> read;
    for (const SaveLoadManager::RecordType* type : SaveLoadManager::RecordTypes()) {
      Json entry;
      if (!file.Read(type->prefix, entry)) continue;
      ForEach(entry, "", [&](Json& value, const std::string& place) {
        if (place.empty()) return;  // only the record's members, not itself
        const Json usual = value;
        change(value);
        // Changes add up within a record, and one that makes it unreadable is taken back alone. A
        // text that the reader refuses in place of a number goes, while earlier changes stay. When
        // a list can't become null, it returns with the changes of its entries.
        if (value != usual && !IsReadable(*type, entry)) value = usual;
      });
      file.Write(type->prefix, entry);
      read.emplace_back(type->info->Name(), AsRead(*type, entry));
    }
    file.Store();
    SaveLoadManager::Initialize();
    const Json now = AllOwned();
    told += std::string(name) + "\n";
    for (const auto& [record, entry] : read) {
      // AllOwned leaves the run out, so Find gives null for that record and it isn't told.
      if (now.Find(record)) told += TellPutRight(entry, *now.Find(record), *before.Find(record), record);
    }
  }
  ExpectGolden("odd-saves", told);
}

TEST_F(OddSavesTest, KeepWhatIsSound) {
  GrowRich();
  // Counted before the damage, as two false entries are added below.
  const int owned = Saved<GearsData>().unequippedGears.Count();
  // Held beyond the restart, as the measure for the piece that is loaded then.
  const GearPtr worn = Saved<GearsData>().equippedGears[0];
  const float gold = Saved<CurrencyData>().gold;
  Saved<GearsData>().unequippedGears.Add(worn);  // the same piece is worn and unworn
  Saved<GearsData>().unequippedGears.Add(nullptr);
  Saved<GearsData>().equippedGears[2]->slot = static_cast<ItemSlot>(99);
  std::swap(Saved<GearsData>().equippedGears[3], Saved<GearsData>().equippedGears[4]);  // boots on a finger
  // The pieces were changed directly, so the record has to be marked by hand for StartAgain to
  // store it.
  Saved<GearsData>().SetDirty();
  Saved<CurrencyData>().silverKeys.Add(nullptr);
  const std::shared_ptr<TalentGroupData> talents = Saved<TalentsData>().talentGroupData[1];
  talents->talents[3].purchased = true;
  talents->id = 7;
  engine::Log::Capture log;
  StartAgain();
  // The two swapped pieces may come back to the list, which makes 2 more; the copy of the worn
  // piece, the null and the piece with slot 99 must not add to it.
  EXPECT_EQ(Saved<GearsData>().unequippedGears.Count(), owned + 2);
  EXPECT_FALSE(Saved<GearsData>().equippedGears[3] || Saved<GearsData>().equippedGears[4]);
  // Compared by content, since the loaded piece is another object than worn.
  EXPECT_TRUE(Saved<GearsData>().equippedGears[0]->IsExactlySame(*worn));
  EXPECT_FALSE(Saved<GearsData>().equippedGears[2]);
  EXPECT_EQ(Saved<CurrencyData>().gold, gold);
  // Asks the group that was loaded, not talents, which belongs to the records before the restart.
  EXPECT_TRUE(Saved<TalentsData>().talentGroupData[1]->IsTalentPurchased(3));
}

}  // namespace
