#include "player/rewards/RewardData.h"

#include "player/items/Gear.h"
#include "player/rewards/RemoteRewardData.h"

ItemList RewardData::ConvertHiddenToQmark(const ItemList& items) {
  ItemList shown = ItemList::New();
  auto questionMarks = engine::Map<ItemType, ItemPtr>::New();
  for (const ItemPtr& item : items) {
    if (const auto* gear = dynamic_cast<const Gear*>(item.get())) {
      if (gear->hideType == HideType::NONE) {
        shown.Add(item);
      } else {
        const GearPtr copy = Gear::GetGearFromData(gear->GetData());
        copy->questionMark = true;
        shown.Add(copy);
      }
    } else if (!item->hidden) {
      shown.Add(item);
    } else {
      ItemPtr& sum = questionMarks[item->type];
      if (!sum) sum = Item::CreateItemFromType(item->type, true);
      sum->SetAmount(sum->GetAmount() + item->GetAmount());
    }
  }
  for (const auto& [type, sum] : questionMarks) {
    if (sum->GetAmount() > 0) shown.Add(sum);
  }
  return shown;
}
