#include "menu/shop/StageOffers.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "base/settings/ReadFeature.h"
#include "engine/core/Static.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/StageProgressData.h"
#include "player/rewards/IBaseIAPProduct.h"
#include "player/rewards/RewardData.h"
#include "ui/buying/IapManager.h"

using orvell::OrvellFramework;

namespace {

// The settings' text, and what it says: it is only read again when it has changed.
engine::Static<std::pair<std::optional<std::string>, engine::List<StageOfferData>>> read;

const engine::List<StageOfferData>& Configured() {
  const std::optional<std::string>& text = OrvellFramework::Settings().stageOfferConfig;
  if (text != read->first) {
    const auto config = orvell::ReadFeature<RemoteStageOffersData>(text, "packs of stages");
    *read = {text, config ? config->StageOffers : engine::List<StageOfferData>()};
  }
  return read->second;
}

ItemList Give(const IBaseIAPProduct& product, const std::string&) {
  const auto& all = Configured();
  for (int stage = 0; stage < all.Count(); stage++) {
    if (all[stage].IapID != product.GetId()) continue;
    const RewardData held = IapManager::ContentOf(product, stage);
    ConvertedPlayerData::CollectRewards(ContextCategory::StageOffers, held.GetItemsToGain(), true);
    return held.GetItemsToShow();
  }
  return {};
}
SOLD(StageOffers, &Give);

}  // namespace

std::vector<StageOffers::Offer> StageOffers::All() {
  std::vector<Offer> offers;
  const auto& all = Configured();
  const int reached = std::min(Saved<StageProgressData>().GetLastUnlockedStageIndex() + 1, all.Count());
  for (int stage = 0; stage < reached; stage++) {
    const auto product = all[stage].IapID.empty() ? nullptr : OrvellFramework::GetProduct(all[stage].IapID);
    if (product) offers.push_back({stage, all[stage], product});
  }
  return offers;
}

ItemList StageOffers::ContentOf(const IBaseIAPProduct& product, int stage) {
  return IapManager::ContentOf(product, stage).GetItemsToShow();
}
