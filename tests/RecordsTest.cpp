#include <cstring>
#include <map>

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "player/config/IngameAssetRefs.h"
#include "player/config/RemoteConfigData.h"
#include "player/config/RemoteFeatures.h"
#include "player/config/StageData.h"
#include "player/heroes/HeroSettings.h"
#include "player/items/Gear.h"
#include "player/items/ItemKinds.h"
#include "player/items/ItemSettings.h"
#include "player/progress/QuestData.h"
#include "player/skills/SkillData.h"
#include "run/state/EnemyDataSO.h"

using engine::RecordInfo;

namespace {

constexpr size_t kAlignment = 64;

// Which bytes belong to members. All others keep what the memory was filled with.
std::vector<bool> OwnBytes(size_t size, RecordInfo::Maker makeAt) {
  std::vector<bool> isOwn(size);
  void* const place = ::operator new(size, std::align_val_t(kAlignment));
  for (const unsigned char fill : {0x5a, 0xa5}) {
    std::memset(place, fill, size);
    const std::shared_ptr<void> made = makeAt(place);
    const auto* bytes = static_cast<const unsigned char*>(place);
    for (size_t i = 0; i < size; i++) isOwn[i] = isOwn[i] || bytes[i] != fill;
  }
  ::operator delete(place, std::align_val_t(kAlignment));
  return isOwn;
}

// Counts the bytes of members that a RECORD doesn't list, for the record and all that its fields hold, however deep.
class UnlistedBytes {
 public:
  void Count(const RecordInfo& record) {
    if (!counts.try_emplace(record.Name(), 0).second) return;
    if (record.MakeAt()) counts[record.Name()] = CountOwn(record);
    for (const engine::FieldInfo& field : record.Fields()) {
      for (const engine::ValueType* type = field.type; type; type = type->element ? type->element() : nullptr) {
        if (type->record) Count(*type->record());
      }
    }
  }
  std::map<std::string, int> counts;

 private:
  static int CountOwn(const RecordInfo& record) {
    std::vector<bool> isOpen = OwnBytes(record.Size(), record.MakeAt());
    for (const engine::FieldInfo& field : record.Fields()) {
      for (size_t i = 0; i < field.type->size; i++) isOpen[static_cast<size_t>(field.offset) + i] = false;
    }
    return static_cast<int>(std::count(isOpen.begin(), isOpen.end(), true));
  }
};

// What is worked out anew after loading, or belongs to screens: that many bytes of members are left out on purpose.
const std::map<std::string, int> kLeftOut{
    {"ConvertedPlayerData", 8},
    {"QuestData", 99},
    {"MetaChestData", 8},
    {"GearsData", 69},
    {"HeroesData", 64},
    {"Hero", 32},
    {"Item", 67},
    {"Gear", 67},
    {"Blueprint", 67},
    {"Currency", 67},
    {"ItemKey", 67},
    {"Token", 67},
    {"TrackingEventData", 24},
    {"Diary", 1},
    {"EnemyDataSO", 16},
    {"ActiveSkillData", 8},
    {"PassiveSkillData", 8},
    {"AchievementsData", 17},
    {"NewbieQuestData", 26},
    {"WeeklyQuestsData", 25},
    {"IdleEarningsSaveData", 8},
    {"DailyQuestsData", 193},  // what a day may bring, and its chest
    {"PiggyBankData", 81},  // what it takes over from its configuration at each load
    {"RemotePiggyBankData", 17},
    {"OfferData", 69},
    {"BlackMarketData", 69},
    {"EndlessRewardData", 69},
    {"EndlessRewardDataV2", 69},
    {"RouletteData", 86}};

struct Forgetful {
  int kept = 1, forgotten = 2;
  RECORD(Forgetful, kept)
};

// A member that its RECORD forgets would be lost when the game is closed, without a word.
TEST(Records, ForgetNoMember) {
  UnlistedBytes records, others;
  for (const SaveLoadManager::RecordType* each : SaveLoadManager::RecordTypes()) records.Count(*each->info);
  for (const RecordInfo* each : {&IngameAssetRefs::Record(),
                                 &HeroSettings::Record(),
                                 &ItemSettings::Record(),
                                 &RemoteConfigData::Record(),
                                 &orvell::OrvellFrameworkSettings::Record(),
                                 &RemoteWallConfigData::Record(),
                                 &RemoteSpellConfigData::Record(),
                                 &RemoteFeatureConfigData::Record(),
                                 &RemoteFeaturePriorityData::Record(),
                                 &RemoteHeroShopData::Record(),
                                 &RemoteBlueprintConfig::Record(),
                                 &RemoteEnchantedChestData::Record(),
                                 &EnemyDataSO::Record(),
                                 &StageData::Record(),
                                 &ActiveSkillData::Record(),
                                 &PassiveSkillData::Record(),
                                 &Gear::Record(),
                                 &Currency::Record(),
                                 &Token::Record(),
                                 &QuestData::Record(),
                                 &Forgetful::Record()})
    others.Count(*each);
  EXPECT_EQ(std::exchange(others.counts["Forgetful"], 0), 4);

  const std::vector<bool> savable = OwnBytes(sizeof(Savable), [](void* place) {
    return std::shared_ptr<void>(static_cast<void*>(new (place) Savable),
                                 [](void* made) { static_cast<Savable*>(made)->~Savable(); });
  });
  for (const SaveLoadManager::RecordType* each : SaveLoadManager::RecordTypes()) {
    records.counts[each->info->Name()] -= static_cast<int>(std::count(savable.begin(), savable.end(), true));
  }
  records.counts.merge(others.counts);
  for (const auto& [name, count] : records.counts) {
    const auto leftOut = kLeftOut.find(name);
    EXPECT_EQ(count, leftOut == kLeftOut.end() ? 0 : leftOut->second)
        << name << " has other members than its RECORD: list them there";
  }
}

}  // namespace
