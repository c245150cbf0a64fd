#pragma once
#include <array>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Event.h"
#include "engine/core/Ref.h"
#include "engine/core/Static.h"
#include "engine/data/Record.h"
#include "player/items/ItemSettings.h"
#include "player/items/ItemTypes.h"

class Item;
using ItemPtr = std::shared_ptr<Item>;
using ItemList = engine::List<ItemPtr>;

// A reward, a price, the content of a chest, an entry of the inventory: it describes itself to screens and credits
// itself to the player. ItemKinds.h has the kinds, Gear.h the largest of them. Items have identity: lists are searched
// by object. This class alone stands for kinds that have no class of their own.
class Item : public std::enable_shared_from_this<Item> {
 public:
  ItemSlot slot = ItemSlot::Weapon;  // of gear and blueprints
  ItemType type = ItemType::Gear;
  engine::Ref<engine::SceneObject> uiItem, fuseUiItem;  // the tiles that show it in the inventory and the fuse screen
  bool questionMark = false;                            // shows a question mark instead of the item
  bool hidden = false;                                  // becomes part of a question mark before it is shown
  bool isCollected = false;                             // a reward is given once, however often it is claimed

  virtual ~Item() = default;

  // The picture comes later, or never when it can't be loaded.
  virtual void GetSprite(const SpriteAction&) const {}
  virtual void GetBackgroundSprite(const SpriteAction&) const {}
  virtual engine::Color GetColor() const { return {}; }
  virtual int GetAmount() const { return 1; }
  virtual void SetAmount(int) {}
  virtual std::string GetName(bool english = false) const { return "Temp Name"; }
  virtual std::string GetTypeName(bool english = false) const { return "Temp Name"; }
  virtual std::string GetDescription() const { return "Temp Description"; }
  virtual float GetScale() const { return 1; }     // of the icon
  virtual void Flow(engine::SceneObject* from) {}  // lets its picture fly to the item's place in the menu
  virtual void Gain(ContextCategory) {}
  virtual bool IsExactlySame(const Item&) const { return false; }  // the same kind of reward, whatever the amount

  // Asks the menu to show a flight: the amount, the start and the item.
  static inline engine::Static<engine::Event<float, engine::SceneObject*, ItemPtr>> OnFlow;

  static engine::Color GetRarityColor(ItemRarity rarity);
  static ItemPtr CreateItemFromType(ItemType type, bool isQuestionMark);  // of amount 0
  // Disguises the items of those types before a reveal; of other types than gear and blueprints they are left out.
  static ItemList ConvertToHidden(const ItemList& items, const std::vector<ItemType>& types, bool hasBpArray);
  // Gives them as the content of a chest that comes with something else, and lets the menu show them. The number is a
  // ChestKind.
  static void OpenChest(const ItemList& contents, engine::SceneObject* flowTransform, int chestVisualId,
                        ContextCategory category);
  static std::string GetEventString(const ItemList& items);  // for analytics

  RECORD(Item, slot, type)

 protected:
  void StartFlow(int total, engine::SceneObject* from);
  static void LoadSprite(const engine::AssetRef& ref, const SpriteAction& action);
  static std::string Translate(const std::string& key, bool english = false);
  // A text in a colour, as labels understand it.
  static std::string Colored(const engine::Color& color, const std::string& text);
};
