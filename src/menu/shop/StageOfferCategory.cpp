#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/ui/RecyclingList.h"
#include "menu/shop/StageOfferItem.h"
#include "menu/shop/StoreCategory.h"

// Packs of stages side by side, the newest first in view. Only those in view exist.
class StageOfferCategory final : public StoreCategory {
 public:
  engine::Ref<engine::RecyclingList> items;
  engine::Ref<engine::SceneObject> leftArrow, rightArrow;

  bool HasItems() const override { return !StageOffers::All().empty(); }
  void Fill() override;
  void MoveItems(int step) { items->GlideTo(items->Goal() + step); }
  void Update() override { ShowArrows(); }
  RECORD_OF(StageOfferCategory, StoreCategory, items, leftArrow, rightArrow)
  ACTIONS(StageOfferCategory, MoveItems)

 private:
  void ShowArrows() const {
    leftArrow->SetActive(items->Goal() > 0);
    rightArrow->SetActive(items->Goal() < count - 1);
  }
  int count = 0;
};
COMPONENT(StageOfferCategory);

// After a pack was bought the row stays where it is.
void StageOfferCategory::Fill() {
  const auto offers = StageOffers::All();
  count = static_cast<int>(offers.size());
  if (!orvell::OrvellFramework::Settings().stageOfferStartFromBeginning) items->first = count - 1;
  items->Fill<StageOfferItem>("screens/stage-pack", count, [offers](StageOfferItem& card, int index) {
    card.Initialize(offers[static_cast<size_t>(index)]);
  });
  ShowArrows();
}
