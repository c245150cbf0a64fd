#include "ui/items/ItemDetails.h"

#include <map>

#include "player/items/Gear.h"

namespace {

struct Place {
  engine::OwnerRef owner;
  ItemDetails::Opener opener;
};
engine::Static<std::map<ItemType, Place>> places;

}  // namespace

void ItemDetails::Set(ItemType type, engine::OwnerRef owner, Opener opener) {
  (*places)[type] = {std::move(owner), std::move(opener)};
}

// A joker has no details of its own.
bool ItemDetails::Open(const ItemPtr& item) {
  if (const auto* gear = dynamic_cast<const Gear*>(item.get()); gear && gear->isJoker) return false;
  const auto found = places->find(item->type);
  if (found == places->end() || found->second.owner.IsGone()) return false;
  const Place place = found->second;  // a copy: the opener may set another one
  place.opener(item);
  return true;
}
