#include "menu/rewards/LevelUpPopup.h"

#include "base/save/SaveLoadManager.h"
#include "engine/core/Tweens.h"
#include "menu/shell/Arrivals.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/FeatureUnlockData.h"
#include "ui/Popups.h"
#include "ui/flow/OrvellFlowHandler.h"

using namespace engine;

COMPONENT(LevelUpPopup);

namespace {

constexpr float kHome = 0.28f;  // seconds that the emblem takes to the wallet

bool IsDue() { return Saved<FeatureUnlockData>().showLevelupPopup; }

Task<> Show() {
  const auto& player = Saved<ConvertedPlayerData>();
  auto* popup = Popups::Get<LevelUpPopup>("popups/new-level");
  popup->Appear(player.level, player.GetLevelUpRewards(player.level).GetItemsToShow());
  co_await popup->Closed();
}

ARRIVAL(NewLevel, &IsDue, &Show);

}  // namespace

void LevelUpPopup::Appear(int level, const ItemList& items) {
  currentLevelTmp->SetText(std::to_string(level));
  levelUpTmp->Show("ui_reachedLevel", level);
  rewards->Init(items);
  Open();
}

void LevelUpPopup::Close() {
  if (!isOpen) return;
  Celebration::Close();
  auto& features = Saved<FeatureUnlockData>();
  features.showLevelupPopup = false;
  features.SetDirty();
  rewards->Flow();  // the wallet has waited for them
  SceneObject* ring = OrvellFlowHandler::PlaceOf(ItemType::Xp);
  if (!ring) return;
  const float size = ring->Need<Rect>()->Size().x / emblem->Size().x;
  Tweens::Move(&emblem->Object(), ring->Position(), kHome).Eased(Ease::InBack, 1).Unscaled();
  Tweens::Scale(&emblem->Object(), size, kHome).Eased(Ease::InCubic).Unscaled().OnComplete(ring, [ring] {
    Tweens::PunchScale(ring, Vec3(0.35f), 0.4f, 6).Unscaled();
  });
}
