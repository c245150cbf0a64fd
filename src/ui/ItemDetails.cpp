#include "ui/ItemDetails.h"

#include <map>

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

bool ItemDetails::Open(const ItemPtr& item) {
  const auto found = places->find(item->type);
  if (found == places->end() || found->second.owner.IsGone()) return false;
  const Place place = found->second;  // it may set another
  place.opener(item);
  return true;
}
