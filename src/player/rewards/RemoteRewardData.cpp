#include "player/rewards/RemoteRewardData.h"

#include <algorithm>
#include <optional>
#include <tuple>
#include <utility>

#include "base/save/SaveLoadManager.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/data/Numbers.h"
#include "engine/data/ToJson.h"
#include "player/config/RemoteConfigData.h"
#include "player/economy/BlueprintData.h"
#include "player/economy/EconomyFormulas.h"
#include "player/heroes/HeroesData.h"
#include "player/items/Gear.h"
#include "player/items/ItemKinds.h"
#include "player/progress/StageProgressData.h"
#include "player/rewards/IBaseIAPProduct.h"
#include "player/rewards/RewardData.h"

using engine::Json;
using engine::List;
using engine::Map;
using engine::WrapAdd;

namespace {

// What bundles add up to, in the order in which equal amounts are drawn from.
constexpr int RemoteRewardData::* kAmounts[] = {&RemoteRewardData::energy,
                                                &RemoteRewardData::gem,
                                                &RemoteRewardData::gold,
                                                &RemoteRewardData::blueprint,
                                                &RemoteRewardData::hiddenBlueprint,
                                                &RemoteRewardData::gearChest,
                                                &RemoteRewardData::gearCommon,
                                                &RemoteRewardData::experience,
                                                &RemoteRewardData::rerollToken,
                                                &RemoteRewardData::reviveToken,
                                                &RemoteRewardData::guardToken,
                                                &RemoteRewardData::silverKey,
                                                &RemoteRewardData::goldKey,
                                                &RemoteRewardData::enchantedKey,
                                                &RemoteRewardData::heroSmallKey,
                                                &RemoteRewardData::heroMegaKey,
                                                &RemoteRewardData::bossRushEnergy,
                                                &RemoteRewardData::rune,
                                                &RemoteRewardData::newbieXp,
                                                &RemoteRewardData::weeklyXp};

template <class T>
void Join(List<T>& own, const List<T>& others) {
  if (!others) return;
  if (!own) {
    own = others;
    return;
  }
  own = own.Copy();
  own.AddAll(others);
}

template <class T>
void Enter(List<T>& own, const T& one) {
  if (!own) own = List<T>::New();
  own.Add(one);
}

void Sum(Map<std::string, int>& own, const Map<std::string, int>& others) {
  if (!others) return;
  if (!own) {
    own = others;
    return;
  }
  own = own.Copy();
  for (const auto& [key, amount] : others) own[key] = WrapAdd(own[key], amount);
}

// In a bundle, or nobody could go on playing: each piece, and what each hero's shards, collectables and tickets make,
// is an object of its own, and all chests of a kind open at once.
constexpr int kMostPieces = 1000, kMostKeys = 1000;

// Makes the items of a bundle, in the fixed order in which they are drawn and shown.
class Expansion {
 public:
  Expansion(const RemoteRewardData& data, int stageNo) : data(data), stageNo(stageNo) {}

  ItemList Make() {
    AddCurrency(ItemType::Rune, data.rune);
    AddProgress(data.newbieXp, ProgressXpType::newbieXp);
    AddProgress(data.weeklyXp, ProgressXpType::weeklyXp);
    for (const HeroShardData& each : data.heroShardList) AddShard(each);
    AddToken(TokenType::REVIVE, data.reviveToken);
    AddToken(TokenType::NIGHTGUARD, data.guardToken);
    AddToken(TokenType::REROLL, data.rerollToken);
    AddCurrency(ItemType::Energy, data.energy);
    AddCurrency(ItemType::BossRushEnergy, data.bossRushEnergy);
    if (data.experience >= 1) AddCurrency(ItemType::Xp, Scaled(data.experience), true);
    AddCurrency(ItemType::Gem, data.gem);
    if (data.gold >= 1) AddCurrency(ItemType::Gold, Scaled(data.gold), true);
    AddByKey<ItemEventCollectable>(data.eventCollectableList);
    AddByKey<ItemTowerOfFortuneTicket>(data.towerOfFortuneTickets);
    const int keys[kKeyKinds] = {data.silverKey, data.goldKey, data.enchantedKey, data.heroSmallKey, data.heroMegaKey};
    for (int type = 0; type < kKeyKinds; type++) AddKey(type, keys[type]);
    AddBlueprints();
    AddGear();
    return items;
  }

 private:
  int Scaled(int amount) const {
    if (data.ignoreScale) return amount;
    return engine::ToInt(static_cast<float>(amount) * EconomyFormulas::GetDropMultiplier(stageNo));
  }

  template <class T>
  T& Add() {
    const auto item = std::make_shared<T>();
    items.Add(item);
    return *item;
  }
  void AddCurrency(ItemType type, int amount, bool anyAmount = false) {
    if (amount >= 1 || anyAmount) items.Add(std::make_shared<Currency>(type, amount));
  }
  void AddProgress(int amount, ProgressXpType type) {
    if (amount >= 1) items.Add(std::make_shared<EventProgressXp>(amount, type));
  }
  void AddToken(TokenType type, int amount) {
    if (amount < 1) return;
    Token& token = Add<Token>();
    token.subType = type;
    token.amount = amount;
  }
  void AddKey(int type, int amount) {
    if (amount < 1) return;
    ItemKey& key = Add<ItemKey>();
    key.subType = type;
    key.stageIndex = stageNo;
    key.amount = std::min(amount, kMostKeys);
  }
  // Draws the hero first, since the shard takes its rarity from him.
  void AddShard(HeroShardData shard) {
    if (items.Count() >= kMostPieces) return;
    if (shard.heroType == HeroType::Random) {
      shard.heroType = static_cast<HeroType>(engine::Random::Range(0, static_cast<int>(HeroType::count)));
    }
    items.Add(std::make_shared<HeroShard>(shard.heroType, shard.GetRarity(), shard.amount));
  }
  template <class T>
  void AddByKey(const Map<std::string, int>& amounts) {
    for (const auto& [key, amount] : amounts) {
      if (items.Count() >= kMostPieces) return;
      T& item = Add<T>();
      item.key = key;
      item.amount = amount;
    }
  }

  void AddBlueprint(size_t slot, int amount, bool isHidden) {
    Blueprint& blueprint = Add<Blueprint>();
    blueprint.slot = static_cast<ItemSlot>(slot);
    blueprint.amount = amount;
    blueprint.hidden = isHidden;
  }
  void AddBlueprints() {
    BlueprintData::Drop totals{};
    if (data.blueprint >= 1) totals = BlueprintData::GetRandomBlueprintDrop(data.blueprint);
    if (data.hiddenBlueprint >= 1) {
      const BlueprintData::Drop hidden = BlueprintData::GetRandomBlueprintDrop(data.hiddenBlueprint);
      for (size_t slot = 0; slot < hidden.size(); slot++) {
        if (hidden[slot] != 0) AddBlueprint(slot, hidden[slot], true);
      }
    }
    for (size_t slot = 0; slot < totals.size(); slot++) {
      const int index = static_cast<int>(slot);
      if (index < data.blueprintArray.Count()) totals[slot] = WrapAdd(totals[slot], data.blueprintArray[index]);
      if (totals[slot] >= 1) AddBlueprint(slot, totals[slot], false);
    }
  }

  void AddGear() {
    auto gears = ItemList::New();
    const auto add = [&gears](int amount, const auto& draw) {
      for (int i = std::min(amount, kMostPieces - gears.Count()); i > 0; i--) gears.Add(draw());
    };
    if (data.gearRarityWeights) gears.Add(Gear::GetGearFromWeightArray(data.gearRarityWeights));
    add(data.gearChest,
        [] { return Gear::GetGearFromWeightArray(SaveLoadManager::remoteConfigData().SilverChestGearWeights); });
    add(data.gearCommon, [] { return Gear::GetRandomGear(); });
    for (GearData each : data.gearDataList) {
      const int count = std::max(std::exchange(each.amount, 1), 1);
      add(count, [&each] { return Gear::GetGearFromData(each); });
    }
    items.AddAll(RemoteRewardData::SortGear(gears));
  }

  const RemoteRewardData& data;
  const int stageNo;
  ItemList items = ItemList::New();
};

}  // namespace

HeroRarity HeroShardData::GetRarity() const {
  switch (heroType) {
    case HeroType::Dived:
    case HeroType::Zada:
      return HeroRarity::Apprentice;
    case HeroType::Vaverov:
    case HeroType::Ruzazo:
      return HeroRarity::Adept;
    case HeroType::Zoz:
    case HeroType::Dovu:
      return HeroRarity::Master;
    default:
      return HeroRarity::Apprentice;
  }
}

RewardData RemoteRewardData::GetRewardData(const RemoteRewardData& data, int stageNo, bool isRandom) {
  std::optional<engine::Random::Scope> seeded;
  if (!isRandom) seeded.emplace(data.GetSeed());
  return RewardData(Expansion(data, stageNo).Make());
}

RewardData RemoteRewardData::GetRewardData(int stageNo, bool isRandom) const {
  return GetRewardData(*this, stageNo, isRandom);
}

RewardData RemoteRewardData::GetRewardData() const {
  return GetRewardData(*this, Saved<StageProgressData>().GetLastUnlockedStageIndex(), true);
}

bool RemoteRewardData::HoldsNothing() const { return engine::ToJson(*this) == engine::ToJson(RemoteRewardData()); }

int RemoteRewardData::GetSeed() const {
  int seed = 0;
  for (const int amount : {experience, energy, gem, gold, silverKey, goldKey, enchantedKey, blueprint, reviveToken,
                           guardToken, rerollToken}) {
    seed = WrapAdd(seed, amount);
  }
  return seed;
}

RemoteRewardData RemoteRewardData::Copy() const {
  RemoteRewardData copy;
  engine::CopyValue(*this, copy);
  return copy;
}

RemoteRewardData RemoteRewardData::Settled() const {
  RemoteRewardData settled = Copy();
  settled.ignoreScale = true;
  settled.gold = settled.experience = settled.blueprint = settled.gearChest = settled.gearCommon = 0;
  settled.gearRarityWeights = {}, settled.blueprintArray = {}, settled.gearDataList = {}, settled.heroShardList = {};
  for (const ItemPtr& item : GetRewardData(Saved<StageProgressData>().GetLastUnlockedStageIndex(), false).items) {
    if (item->type == ItemType::Gold) settled.gold = item->GetAmount();
    if (item->type == ItemType::Xp) settled.experience = item->GetAmount();
    if (item->type == ItemType::Gear) Enter(settled.gearDataList, static_cast<const Gear&>(*item).GetData());
    if (item->type == ItemType::Shard) {
      Enter(settled.heroShardList, {static_cast<const HeroShard&>(*item).heroType, item->GetAmount()});
    }
    if (item->type != ItemType::Material || item->hidden) continue;
    if (!settled.blueprintArray) settled.blueprintArray = List<int>::New(static_cast<int>(ItemSlot::count));
    settled.blueprintArray[static_cast<int>(item->slot)] = item->GetAmount();
  }
  return settled;
}

void RemoteRewardData::Merge(const RemoteRewardData& newData) {
  for (int RemoteRewardData::* const amount : kAmounts) this->*amount = WrapAdd(this->*amount, newData.*amount);
  if (newData.blueprintArray) {
    const List<int> before = blueprintArray;
    blueprintArray = newData.blueprintArray.Copy();
    for (int i = 0; i < before.Count(); i++) {
      if (i == blueprintArray.Count()) blueprintArray.Add(0);
      blueprintArray[i] = WrapAdd(blueprintArray[i], before[i]);
    }
  }
  if (!gearRarityWeights) gearRarityWeights = newData.gearRarityWeights;
  Join(gearDataList, newData.gearDataList);
  Join(heroShardList, newData.heroShardList);
  Sum(eventCollectableList, newData.eventCollectableList);
  Sum(towerOfFortuneTickets, newData.towerOfFortuneTickets);
}

ItemList RemoteRewardData::SortGear(const ItemList& gearList) {
  const auto rank = [](const ItemPtr& item) {
    const auto& gear = static_cast<const Gear&>(*item);
    return std::tuple(-static_cast<int>(gear.rarity), !gear.isEnchanted(), gear.slot, gear.archetypeIndex);
  };
  std::vector<ItemPtr> sorted(gearList.begin(), gearList.end());
  std::reverse(sorted.begin(), sorted.end());  // the later of two equal ones comes first
  std::stable_sort(sorted.begin(), sorted.end(), [&](const ItemPtr& a, const ItemPtr& b) { return rank(a) < rank(b); });
  return ItemList(std::move(sorted));
}

RemoteRewardData RemoteRewardData::GetRewardDataFromIapProduct(const IBaseIAPProduct* product) {
  RemoteRewardData data;
  if (!product) return data;
  // Reads each value by itself, so that a buyer gets all that can be read.
  const auto enter = [&](const std::string& name, auto&& read) {
    try {
      RemoteRewardData one;
      ReadJson(Json(Json::Object{{name == "diamond" ? "gem" : name, read()}}), one);
      data.Merge(one);
      data.ignoreScale |= one.ignoreScale;
    } catch (const engine::JsonError& error) {
      engine::Log::Error("{} of a product is left out: {}", name, error.what());
    }
  };
  for (const auto& [name, count] : product->GetItems()) enter(name, [&] { return Json(static_cast<int64_t>(count)); });
  for (const auto& [name, text] : product->GetProperties()) enter(name, [&] { return Json::Parse(text); });
  return data;
}
