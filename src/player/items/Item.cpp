#include "player/items/Item.h"

#include "base/content/CustomResourceManager.h"
#include "base/save/SaveLoadManager.h"
#include "base/texts/LanguageManager.h"
#include "engine/data/Numbers.h"
#include "engine/draw/Sprite.h"
#include "player/config/GameSettings.h"
#include "player/items/Gear.h"
#include "player/items/ItemKinds.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/rewards/Chests.h"
#include "player/rewards/RemoteRewardData.h"

RECORD_KIND(Item, Item);

namespace {

// A line of the analytics text: names and sums, in order.
template <class T>
std::string Sums(const std::vector<int>& amounts, const char* ending) {
  std::string text;
  for (size_t i = 0; i < amounts.size(); i++) {
    text += "|" + engine::EnumName(static_cast<T>(i)) + ending + "," + std::to_string(amounts[i]);
  }
  return text;
}

void Count(std::vector<int>& amounts, int index, int amount, int other = -1) {
  const bool isKnown = index >= 0 && index < static_cast<int>(amounts.size());
  if (!isKnown && other < 0) return;
  int& sum = amounts[static_cast<size_t>(isKnown ? index : other)];
  sum = engine::LimitedSum(sum, amount);
}

}  // namespace

void Item::StartFlow(int total, engine::SceneObject* from) {
  (*OnFlow)(static_cast<float>(total), from, shared_from_this());
}

void Item::LoadSprite(const engine::AssetRef& ref, const SpriteAction& action) {
  if (ref.IsValid()) CustomResourceManager::LoadAsset<engine::Sprite>(ref, action);
}

std::string Item::Translate(const std::string& key, bool english) {
  return english ? LanguageManager::GetEnglishString(key) : LanguageManager::GetString(key);
}

std::string Item::Colored(const engine::Color& color, const std::string& text) {
  const auto part = [](float value) { return engine::RoundToInt(value * 255); };
  return fmt::format("<color=#{:02X}{:02X}{:02X}>{}</color>", part(color.r), part(color.g), part(color.b), text);
}

engine::Color Item::GetRarityColor(ItemRarity rarity) {
  return SaveLoadManager::Refs().itemSettings.rarityColors.Get(rarity);
}

ItemPtr Item::CreateItemFromType(ItemType type, bool isQuestionMark) {
  const ItemPtr item = [type]() -> ItemPtr {
    switch (type) {
      case ItemType::Gear:
        return std::make_shared<Gear>();
      case ItemType::Material:
        return std::make_shared<Blueprint>();
      case ItemType::Gold:
      case ItemType::Gem:
      case ItemType::Energy:
      case ItemType::Xp:
      case ItemType::BossRushEnergy:
      case ItemType::Rune:
        return std::make_shared<Currency>();
      case ItemType::Key:
        return std::make_shared<ItemKey>();
      case ItemType::Token:
        return std::make_shared<Token>();
      case ItemType::Shard:
        return std::make_shared<HeroShard>();
      case ItemType::EventProgressXp:
        return std::make_shared<EventProgressXp>();
      default:
        return std::make_shared<Item>();
    }
  }();
  item->type = type;
  item->questionMark = isQuestionMark;
  item->SetAmount(0);
  return item;
}

ItemList Item::ConvertToHidden(const ItemList& items, const std::vector<ItemType>& types, bool hasBpArray) {
  ItemList converted = ItemList::New();
  for (const ItemPtr& item : items) {
    if (item->questionMark) return items;
    if (std::find(types.begin(), types.end(), item->type) == types.end()) {
      converted.Add(item);
    } else if (item->type == ItemType::Material && hasBpArray) {
      converted.Add(item);
    } else if (item->type == ItemType::Material) {
      const auto blueprint = std::make_shared<Blueprint>();
      blueprint->slot = item->slot;
      blueprint->amount = item->GetAmount();
      blueprint->hidden = true;
      converted.Add(blueprint);
    } else if (item->type == ItemType::Gear) {
      const GearPtr gear = Gear::GetGearFromData(static_cast<const Gear&>(*item).GetData());
      gear->hideType = HideType::HIDESLOT;
      converted.Add(gear);
    }
  }
  return converted;
}

void Item::OpenChest(const ItemList& contents, engine::SceneObject*, int chestVisualId, ContextCategory category) {
  ConvertedPlayerData::CollectRewards(category, contents, true);
  Saved<ConvertedPlayerData>().SetDirty();
  Chests::OnOpened->RaiseSafely("Item",
                                {Chests::WhatToShow(contents), static_cast<ChestKind>(chestVisualId), category, 1});
}

std::string Item::GetEventString(const ItemList& items) {
  if (!items) return "null";
  std::vector<int> currencies(static_cast<size_t>(ItemType::TowerOfFortuneTicket) + 1), keys(kKeyKinds),
      tokens(static_cast<size_t>(TokenType::count)), blueprints(static_cast<size_t>(ItemSlot::count)),
      shards(static_cast<size_t>(HeroType::count)), progress(static_cast<size_t>(ProgressXpType::count));
  auto collectables = engine::Map<std::string, int>::New(), tickets = engine::Map<std::string, int>::New();
  std::string gear;
  for (const ItemPtr& item : items) {
    const int amount = item->GetAmount();
    if (const auto* key = dynamic_cast<const ItemKey*>(item.get())) {
      Count(keys, key->subType, amount, 0);
    } else if (const auto* token = dynamic_cast<const Token*>(item.get())) {
      Count(tokens, static_cast<int>(token->subType), amount);
    } else if (const auto* blueprint = dynamic_cast<const Blueprint*>(item.get())) {
      Count(blueprints, static_cast<int>(blueprint->slot), amount);
    } else if (const auto* shard = dynamic_cast<const HeroShard*>(item.get())) {
      Count(shards, static_cast<int>(shard->heroType), amount);
    } else if (const auto* xp = dynamic_cast<const EventProgressXp*>(item.get())) {
      Count(progress, static_cast<int>(xp->xpType), amount);
    } else if (const auto* collectable = dynamic_cast<const ItemEventCollectable*>(item.get())) {
      collectables[collectable->key] = engine::LimitedSum(collectables[collectable->key], amount);
    } else if (const auto* ticket = dynamic_cast<const ItemTowerOfFortuneTicket*>(item.get())) {
      tickets[ticket->key] = engine::LimitedSum(tickets[ticket->key], amount);
    } else if (const auto* piece = dynamic_cast<const Gear*>(item.get())) {
      gear += "|" + piece->GetEventString();
    } else {
      Count(currencies, static_cast<int>(item->type), amount);
    }
  }
  const auto sum = [&](ItemType type) { return currencies[static_cast<size_t>(type)]; };
  std::string text =
      fmt::format("Energy,{}|XP,{}|Gem,{}|Gold,{}|SmallKey,{}|MegaKey,{}|EnchantedKey,{}", sum(ItemType::Energy),
                  sum(ItemType::Xp), sum(ItemType::Gem), sum(ItemType::Gold), keys[0], keys[1], keys[2]);
  text += Sums<ItemSlot>(blueprints, "Blueprint");
  text += fmt::format("|ReviveToken,{}|NightGuardToken,{}|RerollToken,{}|BossRushEnergy,{}", tokens[0], tokens[1],
                      tokens[2], sum(ItemType::BossRushEnergy));
  text += fmt::format("|HeroSmallKey,{}|HeroMegaKey,{}|Rune,{}", keys[3], keys[4], sum(ItemType::Rune));
  text += Sums<HeroType>(shards, "Shard") + Sums<ProgressXpType>(progress, "Progress");
  for (const auto& [key, amount] : collectables) text += "|" + key + "," + std::to_string(amount);
  for (const auto& [key, amount] : tickets) text += "|" + key + "," + std::to_string(amount);
  return text + gear;
}
