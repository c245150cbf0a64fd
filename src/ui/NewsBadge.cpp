#include "ui/NewsBadge.h"

#include <algorithm>
#include <tuple>
#include <vector>

#include "engine/core/SceneObject.h"
#include "engine/core/Static.h"
#include "ui/CustomPanel.h"

COMPONENT(NewsBadge);

namespace {

engine::Static<std::vector<const NewsBadge*>> lit;

}  // namespace

void NewsBadge::Awake() { panel = Object().GetInParents<CustomPanel>(); }
void NewsBadge::OnEnable() { lit->push_back(this); }
void NewsBadge::OnDisable() { std::erase(*lit, this); }

void NewsBadge::LateUpdate() {
  const auto isBefore = [this](const NewsBadge* each) { return each->IsBefore(*this); };
  const bool isLeading = turn == 0 || (turn < kNever && std::ranges::none_of(*lit, isBefore));
  if (isLeading == count->IsActive()) return;
  count->SetActive(isLeading);
  Get<engine::Image>()->SetPicture(isLeading ? leading : quiet);
}

bool NewsBadge::IsBefore(const NewsBadge& other) const {
  if (turn == 0 || (panel && !panel->isActive)) return false;
  const auto rank = [](const NewsBadge& badge) {
    const engine::Vec3 place = badge.Object().Position();
    return std::tuple(badge.turn, -place.y, place.x);
  };
  return rank(*this) < rank(other);
}
