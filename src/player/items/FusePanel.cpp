#include "player/items/FusePanel.h"

#include <tuple>

#include "player/economy/EconomyFormulas.h"

std::string FusePanel::GetId(const Gear& gear, bool requiresSameArchetype, bool requiresSameGrade) {
  const auto part = [](int number) { return fmt::format("{:03}", number); };
  return part(static_cast<int>(gear.slot)) + (requiresSameArchetype ? part(gear.archetypeIndex) : "***") +
         part(static_cast<int>(gear.rarity)) + (requiresSameGrade ? part(gear.subRarity) : "***");
}

std::string FusePanel::GetId(const Gear& gear) {
  const auto grade = static_cast<size_t>(gear.GetCumRarity());
  return GetId(gear, EconomyFormulas::mergeRequiresSameArchetype.at(grade),
               EconomyFormulas::mergeRequiresSameGrade.at(grade));
}

FusePanel::Groups FusePanel::GetFuseableItemDict(const GearList& gearList) {
  Groups groups;
  for (const GearPtr& gear : gearList) {
    for (const auto [archetype, grade] : {std::pair(true, true), {false, true}, {true, false}, {false, false}}) {
      groups[GetId(*gear, archetype, grade)].push_back(gear);
    }
  }
  return groups;
}

bool FusePanel::CheckMerge(const Gear& gear, const Groups& groups, int reqMergeCount) {
  const auto group = groups.find(GetId(gear));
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

void FusePanel::ListInsertOrAdd(int index, const GearPtr& gear, GearList& list) {
  list.Insert(index >= 0 && index < list.Count() ? index : list.Count(), gear);
}

GearList FusePanel::SortGear(const GearList& gearList) {
  const auto key = [](const GearPtr& gear) {
    return std::tuple(!gear->equipped, !gear->isEnchanted(), -gear->GetCumRarity(), -gear->level, gear->slot,
                      gear->archetypeIndex);
  };
  std::vector<GearPtr> sorted(gearList.begin(), gearList.end());
  std::reverse(sorted.begin(), sorted.end());
  std::stable_sort(sorted.begin(), sorted.end(), [&](const GearPtr& a, const GearPtr& b) { return key(a) < key(b); });
  return GearList(std::move(sorted));
}
