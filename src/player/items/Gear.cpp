#include "player/items/Gear.h"

#include "base/save/SaveLoadManager.h"
#include "engine/core/Random.h"
#include "engine/data/Numbers.h"
#include "engine/data/Text.h"
#include "player/config/GameSettings.h"
#include "player/economy/CurrencyData.h"
#include "player/economy/EconomyFormulas.h"
#include "player/items/FuseRules.h"
#include "player/items/GearsData.h"
#include "player/progress/CustomEventTracker.h"
#include "player/progress/DailyQuestsData.h"
#include "player/rewards/RemoteRewardData.h"

using engine::EnumName;
using engine::Random;

RECORD_KIND(Item, Gear);
RECORD_KIND(Item, Joker);

namespace {

constexpr int kSlots = static_cast<int>(ItemSlot::count);

const ItemSettings& Settings() { return SaveLoadManager::Refs().itemSettings; }
GearsData& Inventory() { return Saved<GearsData>(); }

}  // namespace

int Gear::GetCumRarity() const { return EconomyFormulas::GetCumRarity(rarity, subRarity); }
int Gear::GetMaxLevel() const { return EconomyFormulas::GetMaxLevel(rarity, subRarity); }

bool Gear::HasAttackPower() const {
  return !isJoker && SaveLoadManager::GetArchetype(slot, archetypeIndex).stats[0] == ItemStat::AttackPower;
}

double Gear::GetMainStatValue(int atLevel) const {
  return EconomyFormulas::GetMainStatValue(atLevel, slot, rarity, subRarity, isEnchanted());
}

const engine::Map<ItemRarity, int>& Gear::RarityPower() const {
  return isEnchanted() ? Settings().enchantedRarityPower : Settings().rarityPower;
}

// ---- Making

GearPtr Gear::GetRandomGear() {
  const auto gear = std::make_shared<Gear>();
  gear->Randomize();
  return gear;
}

GearPtr Gear::GetGearFromWeightArray(const engine::List<int>& weights) {
  const GearPtr gear = GetRandomGear();
  // Settings may hold more weights than there are rarities.
  const int rarity = EconomyFormulas::GetIndexFromWeightArray(weights);
  gear->rarity = static_cast<ItemRarity>(std::clamp(rarity, 0, static_cast<int>(ItemRarity::Artifact)));
  return gear;
}

GearPtr Gear::GetBaseSetItem(ItemSlot slot, int archetype) {
  const auto gear = std::make_shared<Gear>();
  gear->slot = slot;
  gear->archetypeIndex = archetype;
  gear->rarity = ItemRarity::Epic;
  return gear;
}

GearPtr Gear::GetGearFromData(const GearData& data) {
  const auto gear = std::make_shared<Gear>();
  gear->rarity = static_cast<ItemRarity>(std::clamp(data.rarity, 0, static_cast<int>(ItemRarity::Artifact)));
  gear->level = std::clamp(data.level, 1, gear->GetMaxLevel());
  gear->archetypeIndex =
      data.archetype < 0 ? Random::Range(0, kEnchantedArchetype) : std::min(data.archetype, kEnchantedArchetype);
  gear->slot = static_cast<ItemSlot>(data.slot < 0 ? Random::Range(0, kSlots) : std::min(data.slot, kSlots - 1));
  gear->amount = data.amount;
  gear->hideType = data.hideType;
  return gear;
}

GearData Gear::GetData() const {
  return {static_cast<int>(slot), archetypeIndex, level, static_cast<int>(rarity), amount, hideType};
}

void Gear::Randomize() {
  archetypeIndex = Random::Range(0, kEnchantedArchetype);
  slot = static_cast<ItemSlot>(Random::Range(0, kSlots));
}

// ---- Showing

void Gear::GetSprite(const SpriteAction& action) const {
  if (questionMark && hideType == HideType::HIDEARCHETYPE) {
    return LoadSprite(Settings().hiddenGearRefs.Get(slot), action);
  }
  SaveLoadManager::GetArchetype(slot, archetypeIndex).GetSprite(action, GetQuality());
}

int Gear::GetQuality() const {
  if (isEnchanted() || rarity == ItemRarity::Common) return 0;
  return rarity >= ItemRarity::Epic ? 2 : 1;
}

const engine::AssetRef& Gear::GetHeldSpriteRef() const {
  return SaveLoadManager::GetArchetype(slot, archetypeIndex).heldSpriteRefs[GetQuality()];
}

void Gear::GetBackgroundSprite(const SpriteAction& action) const {
  LoadSprite(Settings().rarityBgRefs.Get(rarity), action);
}

std::string Gear::TextKey() const {
  return "item_" + engine::ToLower(EnumName(slot)) + std::to_string(archetypeIndex + 1);
}

std::string Gear::GetName(bool english) const {
  if (!questionMark) return Translate(TextKey() + "Name", english);
  const std::string what = hideType == HideType::HIDESLOT ? "gear" : engine::ToLower(EnumName(slot));
  return Translate("ui_" + what + EnumName(rarity), english);
}

std::string Gear::GetTypeName(bool english) const { return Translate("item_gearName", english); }

std::string Gear::GetDescription() const {
  return Translate("ui_rewardItem_gear_" + std::to_string(static_cast<int>(rarity)) + "_desc");
}

bool Gear::IsExactlySame(const Item& item) const {
  if (item.type != type || item.slot != slot) return false;
  const auto* other = dynamic_cast<const Gear*>(&item);
  return other && other->archetypeIndex == archetypeIndex && other->rarity == rarity && other->subRarity == subRarity &&
         other->isJoker == isJoker;
}

std::string Gear::GetRarityString() const {
  const std::string name = Colored(GetColor(), Translate("ui_inventory_itemRarity_" + EnumName(rarity)));
  if (!isEnchanted()) return name;
  const std::string enchanted = "<material=\"NewPaytoneOneEnchanted\">" + Translate("ui_enchanted") + "</material>";
  return engine::FillIn(Translate("ui_enchantedRarity"), enchanted, name);
}

std::string Gear::GetAttributeString(int rarityIndex) const {
  const auto power = [&] {
    const int percent = RarityPower().Get(static_cast<ItemRarity>(rarityIndex));
    return engine::FillIn(Translate(HasAttackPower() ? "item_attackPower" : "item_hp"), percent);
  };
  switch (rarityIndex) {
    case 1:
      return Translate(TextKey() + "Desc1");
    case 3:
      return Translate(TextKey() + "Desc2");
    case 5:
      return isEnchanted() ? Translate(TextKey() + "Desc3") : power();
    case 2:
    case 4:
      return power();
    default:
      return "Temp";
  }
}

std::string Gear::GetSetInfo(int index) const {
  return isEnchanted() ? Translate("item_set_zorerivar_" + std::to_string(index)) : "";
}

engine::Color Gear::GetSpriteColor() const {
  const bool isDisguised = questionMark && hideType != HideType::NONE;
  return isDisguised ? Settings().disguiseColors.Get(rarity) : engine::Color();
}

engine::Color Gear::GetEnchantColor() const { return Settings().enchantColors.Get(rarity); }

std::string Gear::GetEventString() const {
  const std::string value = engine::ToValueText(GetMainStatValue());
  return fmt::format("{}|{}|{}|{}|{}|{}", GetName(true), EnumName(rarity), subRarity, level,
                     HasAttackPower() ? value : "0", HasAttackPower() ? "0" : value);
}

// ---- Levels

int Gear::GetBlueprintCountToLevelUp() const { return EconomyFormulas::GetBlueprintCountToLevelUp(level); }
int Gear::GetGoldAmountToLevelUp() const { return EconomyFormulas::GetGoldAmountToLevelUpGear(level); }

bool Gear::CanLevelUpBlueprintCheck() const {
  return Inventory().blueprints[static_cast<size_t>(slot)]->amount >= GetBlueprintCountToLevelUp();
}

bool Gear::CanLevelUpGoldCheck() const {
  return Saved<CurrencyData>().gold >= static_cast<float>(GetGoldAmountToLevelUp());
}

bool Gear::CanLevelUp() const {
  return CanLevelUpMaxLevelCheck() && CanLevelUpBlueprintCheck() && CanLevelUpGoldCheck();
}

void Gear::ReportLevels(int count) const {
  const int first = static_cast<int>(CustomEventType::UpgradeWeaponXTimes);
  CustomEventTracker::GainProgress(static_cast<CustomEventType>(first + static_cast<int>(slot)), count);
  CustomEventTracker::GainProgress(CustomEventType::UpgradeAnyItemXTimes, count);
}

void Gear::LevelUp() { LevelUpBy(1); }
void Gear::LevelUpAll() { LevelUpBy(GetMaxLevel()); }

void Gear::LevelUpBy(int most) {
  const int before = level;
  for (int last = 0; CanLevelUp() && level < before + most && level != last;) {  // the inventory may refuse
    last = level;
    Inventory().LevelUpGear(self(), false);
  }
  if (level == before) return;
  ReportLevels(level - before);
  Inventory().InvokeOnGearUpgraded(self());
}

// ---- The inventory

void Gear::Gain(ContextCategory) { Inventory().AddGear(self(), true); }
bool Gear::IsBestGearOption() { return Inventory().IsBestGearOption(self()); }
bool Gear::BeatsWorn() { return Inventory().BeatsWorn(self()); }
void Gear::Equip() { Inventory().EquipGear(self()); }
void Gear::Unequip() { Inventory().UnequipGear(self(), false); }
void Gear::Downgrade() { Inventory().DowngradeGear(self()); }

void Gear::Salvage() {
  Saved<DailyQuestsData>().GainQuestProgress(QuestType::SalvageItem, 1);
  Inventory().SalvageGear(self(), false);
}

// ---- Fusing and salvaging

bool Gear::CanBeMergedTo(const Gear& mainGear) const {
  const int grade = mainGear.GetCumRarity();
  if (grade >= EconomyFormulas::GetMaxCumRarity() || subRarity > mainGear.subRarity) return false;
  return FuseRules::GetKey(*this, EconomyFormulas::mergeRequiresSameArchetype[static_cast<size_t>(grade)],
                           EconomyFormulas::mergeRequiresSameGrade[static_cast<size_t>(grade)]) ==
         FuseRules::GetKey(mainGear);
}

GearPtr Gear::Copy() const {
  const GearPtr copy = isJoker ? std::make_shared<Joker>() : std::make_shared<Gear>();
  *copy = *this;
  copy->uiItem = copy->fuseUiItem = nullptr;  // only the original has tiles
  return copy;
}

GearPtr Gear::GetFusedGear() const {
  if (GetCumRarity() >= EconomyFormulas::GetMaxCumRarity()) return nullptr;
  const auto fused = std::make_shared<Gear>();
  fused->slot = slot;
  fused->archetypeIndex = archetypeIndex;
  fused->level = level;
  const bool isLastGrade = subRarity >= EconomyFormulas::subRarities[static_cast<size_t>(rarity)];
  fused->rarity = isLastGrade ? static_cast<ItemRarity>(static_cast<int>(rarity) + 1) : rarity;
  fused->subRarity = isLastGrade ? 0 : subRarity + 1;
  return fused;
}

std::shared_ptr<Joker> Gear::GetJokerYield() const {
  const int count = EconomyFormulas::GetJokerAmount(rarity, subRarity);
  if (count < 1) return nullptr;
  const auto joker = std::make_shared<Joker>();
  joker->slot = slot;
  joker->rarity = rarity;
  joker->amount = count;
  return joker;
}

int Gear::GetSalvageGoldYield() const {
  return EconomyFormulas::SumOfLevels(level, EconomyFormulas::GetGoldAmountToLevelUpGear);
}
int Gear::GetSalvageBlueprintYield() const {
  return EconomyFormulas::SumOfLevels(level, EconomyFormulas::GetBlueprintCountToLevelUp);
}

GearPtr Gear::GetSalvagedGear() const {
  const auto gear = std::make_shared<Gear>();
  gear->slot = slot;
  gear->archetypeIndex = archetypeIndex;
  gear->rarity = rarity;
  gear->subRarity = subRarity;
  gear->equipped = equipped;
  return gear;
}

ItemList Gear::GetSalvageYields() const {
  ItemList yields{GetSalvagedGear()};
  if (const int gold = GetSalvageGoldYield(); gold > 0) yields.Add(std::make_shared<Currency>(ItemType::Gold, gold));
  if (const int count = GetSalvageBlueprintYield(); count > 0) {
    const auto blueprint = std::make_shared<Blueprint>();
    blueprint->slot = slot;
    blueprint->amount = count;
    yields.Add(blueprint);
  }
  return yields;
}

// ---- Joker

Joker::Joker() {
  isJoker = true;
  level = 0;
  archetypeIndex = kJokerArchetype;
}

void Joker::GetSprite(const SpriteAction& action) const {
  LoadSprite(Settings().jokerRefs.Get(slot).Get(rarity), action);
}

void Joker::Gain(ContextCategory) { Inventory().GainJoker(slot, rarity, amount); }
