#include "menu/shop/RouletteInfoPopup.h"

#include "base/save/SaveLoadManager.h"
#include "base/texts/CalcUtils.h"
#include "engine/core/SceneObject.h"
#include "ui/Rows.h"
#include "ui/items/RewardTile.h"

COMPONENT(RouletteInfoPopup);

void RouletteInfoPopup::Open() {
  const auto& record = Saved<RouletteData>();
  Fill(*freeList, record.GetFreeItemDataSorted());
  Fill(*goldList, record.GetGoldItemDataSorted());
  CustomPopup::Open();
  pages->Show(record.NextType() == RouletteType::Golden ? 1 : 0);
}

// What never comes isn't told.
void RouletteInfoPopup::Fill(engine::ScrollView& list, const RoulettePrizes& prizes) const {
  constexpr double kLeast = 0.01;  // percent
  double total = 0;
  for (const RoulettePrize& each : prizes) total += each.weight;
  const auto percent = [total](const RoulettePrize& prize) { return 100 * prize.weight / total; };
  const auto told = std::ranges::find_if(prizes, [&](const RoulettePrize& each) { return percent(each) < kLeast; });
  Rows::Fill<RewardTile>(list.content, tile, static_cast<int>(told - prizes.begin()), [&](RewardTile& each, int index) {
    const RoulettePrize& prize = prizes[static_cast<size_t>(index)];
    each.Show(prize.reward.GetItemsToShow()[0], false);
    each.Object().FindDescendant("chance")->Need<engine::Text>()->Show(
        "ui_amount%", CalcUtils::FormatNumber(percent(prize), false, true, true));
  });
}
