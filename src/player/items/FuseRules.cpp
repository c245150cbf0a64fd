#include "player/items/FuseRules.h"

#include <tuple>

#include "player/economy/EconomyFormulas.h"
#include "player/items/GearOrder.h"

namespace {

constexpr FuseRules::Key kAny = 0xfff;  // more than any archetype or sub-rarity

template <class Function>
auto AsItsGradeAsks(const Gear& gear, Function function) {
  const auto grade = static_cast<size_t>(gear.GetCumRarity());
  return function(gear, EconomyFormulas::mergeRequiresSameArchetype.at(grade),
                  EconomyFormulas::mergeRequiresSameGrade.at(grade));
}

}  // namespace

FuseRules::Key FuseRules::GetKey(const Gear& gear, bool requiresSameArchetype, bool requiresSameGrade) {
  const Key archetype = requiresSameArchetype ? static_cast<Key>(gear.archetypeIndex) : kAny;
  const Key grade = requiresSameGrade ? static_cast<Key>(gear.subRarity) : kAny;
  return static_cast<Key>(gear.slot) << 28 | static_cast<Key>(gear.rarity) << 24 | archetype << 12 | grade;
}

FuseRules::Key FuseRules::GetKey(const Gear& gear) {
  return AsItsGradeAsks(gear, [](const auto&... all) { return GetKey(all...); });
}

std::string FuseRules::GetId(const Gear& gear, bool requiresSameArchetype, bool requiresSameGrade) {
  const auto part = [](int number) { return fmt::format("{:03}", number); };
  return part(static_cast<int>(gear.slot)) + (requiresSameArchetype ? part(gear.archetypeIndex) : "***") +
         part(static_cast<int>(gear.rarity)) + (requiresSameGrade ? part(gear.subRarity) : "***");
}

std::string FuseRules::GetId(const Gear& gear) {
  return AsItsGradeAsks(gear, [](const auto&... all) { return GetId(all...); });
}

FuseRules::Groups FuseRules::GetFuseableItemDict(const GearList& gearList) {
  Groups groups;
  for (const GearPtr& gear : gearList) {
    for (const auto [archetype, grade] : {std::pair(true, true), {false, true}, {true, false}, {false, false}}) {
      groups[GetKey(*gear, archetype, grade)].push_back(gear);
    }
  }
  return groups;
}

bool FuseRules::CheckMerge(const Gear& gear, const Groups& groups, int reqMergeCount) {
  const auto group = groups.find(GetKey(gear));
  if (group == groups.end()) return false;
  const int grade = gear.GetCumRarity();
  const bool isAnyGradeFine =
      gear.rarity < ItemRarity::Epic || EconomyFormulas::mergeRequiresSameGrade.at(static_cast<size_t>(grade));
  int count = 0;
  for (const GearPtr& each : group->second) {
    if (isAnyGradeFine || each->GetCumRarity() <= grade) count++;
    if (count >= reqMergeCount) return true;
  }
  return false;
}

bool FuseRules::CanFuseAny(const GearList& gearList) {
  const Groups groups = GetFuseableItemDict(gearList);
  return std::any_of(gearList.begin(), gearList.end(), [&groups](const GearPtr& gear) {
    const int grade = gear->GetCumRarity();
    return !gear->isJoker && grade < EconomyFormulas::GetMaxCumRarity() &&
           CheckMerge(*gear, groups, EconomyFormulas::mergeItemCount[static_cast<size_t>(grade)] + 1);
  });
}

void FuseRules::ListInsertOrAdd(int index, const GearPtr& gear, GearList& list) {
  list.Insert(index >= 0 && index < list.Count() ? index : list.Count(), gear);
}

GearList FuseRules::SortGear(const GearList& gearList) {
  return SortedBy(gearList, [](const Gear& gear) {
    return std::tuple(!gear.equipped, !gear.isEnchanted(), -gear.GetCumRarity(), -gear.level, gear.slot,
                      gear.archetypeIndex);
  });
}
