#include "menu/market/BlackMarketPopup.h"

#include <algorithm>

#include "base/save/SaveLoadManager.h"
#include "base/sounds/SfxManager.h"
#include "engine/draw/Sprite.h"
#include "menu/market/BlackMarketCard.h"
#include "menu/shell/HomeIcons.h"
#include "ui/Popups.h"
#include "ui/Rows.h"
#include "ui/UIScenePopupManager.h"

COMPONENT(BlackMarketPopup);

namespace {

constexpr const char* kCard = "popups/market-card";

BlackMarketData& Market() { return Saved<BlackMarketData>(); }

}  // namespace

void BlackMarketPopup::Open() {
  BlackMarketData& market = Market();
  market.Follow();
  if (!market.IsThere()) return;
  about->SetActive(!market.WasSeen());
  if (!market.WasSeen()) {
    market.StartDuration();
    market.Follow();
  }
  isShut = false;
  Initialize();
  CustomPopup::Open();
  UIScenePopupManager::CountShowing(
      this, [](bool isForced) { Market().CountShowing(isForced); },
      [] { HomeIcons::FlyTo(HomeIconPlace::BlackMarket); });
  SfxManager::Play2D(SoundEvent::ui_meta_market);
}

void BlackMarketPopup::Initialize() {
  BlackMarketData& market = Market();
  const RemoteBlackMarketData& config = *market.remoteData;
  shownReset = market.lastNotifReset = market.resetCount;
  market.SetDirty();

  config.TitleIsKey ? titleText->SetKey(config.Title) : titleText->SetText(config.Title);
  const bool hasImage = engine::Sprites::Has(config.ImageKey);
  mainImage->Object().SetActive(hasImage);
  if (hasImage) mainImage->SetPicture(config.ImageKey);

  time->key = BlackMarketCard::TimeKey();
  time->Initialize(market.GetNextReset());

  auto deals = market.offers.Copy();
  deals.RemoveWhere([](const BlackMarketDeal& each) { return each->ProductIsNull(); });
  std::ranges::stable_partition(deals, [](const BlackMarketDeal& each) { return !each->claimed; });
  Rows::Fill<BlackMarketCard>(scroll->content, kCard, deals.Count(),
                              [&](BlackMarketCard& card, int index) { card.Initialize(deals[index]); });
  scroll->SetNormalizedPosition({0, 1});
}

void BlackMarketPopup::Update() {
  if (!isOpen || isShut) return;
  if (second.HasPassed()) {
    Market().Follow();
    if (!Market().IsThere()) return Shut();
  }
  if (Market().resetCount == shownReset) return FollowCards();
  // A thumb that lies on a card lets go of it, and one that taps on still means the card that was there.
  Rows::Fill<BlackMarketCard>(scroll->content, kCard, 0, [](BlackMarketCard&, int) {});
  Initialize();
  AwaitThumb(ThumbRests::AfterPrice());
}

// What was taken is stamped once the player can see it.
void BlackMarketPopup::FollowCards() {
  if (Popups::Opened("popups/rewards")) return;
  bool isNews = false;
  for (engine::SceneObject* each : scroll->content->Object().Children()) {
    isNews |= each->IsActive() && each->Need<BlackMarketCard>()->TryStamp();
  }
  if (!isNews) return;
  merchant->Play("cheer");
  AwaitThumb();
}

// Nothing can be taken any more, and he sees why.
void BlackMarketPopup::Shut() {
  isShut = true;
  const engine::DateTime next = Market().GetNextOpening();
  const bool isKnown = next > Market().GetCloseTime();
  opensText->Object().SetActive(isKnown);
  if (isKnown) opensText->Initialize(next);
  cg->Need<engine::Timelines>()->Play("closed");
}
