#pragma once
#include <array>
#include <string>
#include <utility>

#include "base/save/Savable.h"
#include "player/heroes/BaseStats.h"
#include "player/items/Gear.h"
#include "player/items/ItemKinds.h"

class HeroesData;
struct FusePopupData;

// The player's gear: what he wears, what else he owns, and the blueprints and jokers that improve it. Everything that
// changes gear goes through here and is announced by an event; a refusal is silent. So is what is asked of pieces that
// the player no longer has: screens may call twice.
class GearsData final : public Savable {
 public:
  static constexpr int kSlots = static_cast<int>(ItemSlot::count), kRarities = static_cast<int>(ItemRarity::count);

  using Worn = std::array<GearPtr, kSlots>;  // by ItemSlot; null where nothing is worn
  Worn equippedGears;
  GearList unequippedGears = GearList::New();
  std::array<std::shared_ptr<Blueprint>, kSlots> blueprints, materials;  // materials aren't used any more
  std::array<std::shared_ptr<Joker>, kSlots * kRarities> jokers;         // stacks, by slot and then rarity

  // What the worn pieces give, worked out anew before each use.
  BaseStats baseStats;
  float critFromItems = 0, cdrFromItems = 0, lootRadiusFromItems = 0;  // in percentage points
  float overchargeDuration = 0;
  int hexSetBonusCount = 0;  // worn pieces of the enchanted set
  bool isNaked = true;

  template <class... Args>
  using Event = engine::Static<engine::Event<Args...>>;
  static inline Event<GearPtr> OnItemEquipped, OnGearAdded, OnGearRemoved, OnGearUpgraded, OnGearDowngraded;
  static inline Event<GearPtr, bool> OnItemUnequipped;  // the bool: whether another piece takes its place
  static inline Event<std::shared_ptr<Blueprint>, int> OnMaterialGained, OnMaterialSpent;
  static inline Event<std::shared_ptr<Joker>, int> OnJokerGained, OnJokerSpent;
  static inline Event<GearPtr, FusePopupData> OnGearFused;
  static inline Event<GearList, GearList> OnMergeAll;                          // consumed and new pieces
  static inline Event<GearList, int, std::array<int, kSlots>> OnGearSalvaged;  // gold and blueprints that came back

  const BaseStats& RecalculateAndGetBaseStats();
  void RecalculateBaseStats();
  static BaseStats GetBaseStatsWith(const Worn& worn);          // the statistics if he wore these; changes no record
  static BaseStats GetBaseStatsWith(const HeroesData& roster);  // likewise, if these were his heroes
  // By how much all attack or health would be multiplied if the player wore the piece. `movesLevels`: once it has the
  // levels of the worn one, which are paid back and cost the same for each piece.
  double GetChangeWith(const GearPtr& gear, bool movesLevels) const;
  bool BeatsWorn(const GearPtr& gear) const;  // by a percent at least, if need be with the levels of the worn piece
  void ReCalculateItemStats();
  std::pair<double, double> GetTotalApAndHp(const HeroesData& roster) const;
  std::pair<double, double> GetTotalApAndHpV2(const HeroesData& roster) const;
  // The player's attack and health as one number: the attack of somebody in whom both have grown alike.
  double GetPower();
  // The player's power, compared with what a stage asks for: its enemies' toughness rises to the hardest wave, while
  // their blows stay near the first. Who wins it has a little more than 1.
  double GetPowerRatio(int stage);
  double GetPowerRatio();  // on the last open stage

  void EquipGear(const GearPtr& gear);
  void UnequipGear(const GearPtr& gear, bool replaced);
  void AutoEquipGear(int slotIndex);
  bool CanEquipToEmptySlot(const Gear& gear) const { return !equippedGears[SlotOf(gear)]; }
  bool CanEquipAnyGearToEmptySlot() const;
  bool IsBestGearOption(const GearPtr& gear) const;
  bool HasBetterGear() const;  // whether the player owns a better piece than he wears
  bool HasGearToPutOn() const { return CanEquipAnyGearToEmptySlot() || HasBetterGear(); }

  void AddGear(const GearPtr& gear, bool isNew);
  void RemoveGear(const GearPtr& gear);
  void GainBluePrint(ItemSlot slot, int amount);
  void SpendMaterial(ItemSlot slot, int amount);
  void GainJoker(ItemSlot slot, ItemRarity rarity, int amount);  // only for rarities from Epic up
  void SpendJoker(ItemSlot slot, ItemRarity rarity, int amount);

  void LevelUpGear(const GearPtr& gear, bool invoke);  // the caller has checked that the piece can rise
  void InvokeOnGearUpgraded(const GearPtr& gear);
  bool CanUpgradeAnyItem() const { return GetUpgradeableGear() != nullptr; }
  bool CanUpgradeAnyEquippedItem() const;
  GearPtr GetUpgradeableGear() const;

  void SalvageGear(const GearPtr& gear, bool isMerge);  // back to level 1 for what the levels cost
  void SalvageAllGear();
  bool HasSalvagableGear() const;
  bool CanSalvageGear() const { return HasSalvagableGear(); }
  void DowngradeGear(const GearPtr& gear);  // back to sub-rarity 0 for the jokers that went in

  // All pieces, those that are worn first. Then the jokers, one for one, but of each stack no more than `mostJokers`.
  GearList GetAllGear(int mostJokers = 0) const;
  bool CanFuseItems() const;            // not counting jokers
  bool CanFuseItemsWithJokers() const;  // what the fuse screen offers, jokers included
  void FuseGear(const GearPtr& mainGear, const GearList& mergingGear);
  void MergeAll(const GearList& gearList);  // in threes, below Epic
  struct Merged {
    GearList consumed = GearList::New(), result = GearList::New();
  };
  Merged GetMerged(const GearList& gearList, bool isMerge);
  GearPtr GetMergedGear(const GearList& gearList);

  void OnEveryLoad() override;

  RECORD(GearsData, equippedGears, unequippedGears, blueprints, materials, jokers)

 private:
  BaseStats SumOfBaseStats(const HeroesData& roster) const;
  bool IsRecommended(const GearPtr& gear, ItemRarity aboveRarity, double aboveMainStat) const;
  static size_t SlotOf(const Item& item) { return static_cast<size_t>(item.slot); }
  const std::shared_ptr<Joker>& JokersOf(ItemSlot slot, ItemRarity rarity) const;
  bool Has(const GearPtr& gear) const;
  bool HasEach(const GearList& pieces) const;  // counts pieces that are named twice as two
  void DropOddGear();
  void Place(const GearPtr& gear);
  void Announce(const GearPtr& gear, bool isNew);
};
