#include "menu/heroes/InsufficientShardsPopup.h"

#include "base/save/SaveLoadManager.h"
#include "base/texts/LanguageManager.h"
#include "menu/shell/NavMenuController.h"
#include "player/heroes/HeroesData.h"
#include "player/progress/BossRushData.h"
#include "ui/Popups.h"

COMPONENT(InsufficientShardsPopup);

namespace {

constexpr int kShop = 0, kHeroChests = 1;

std::string ShortNameOf(HeroType type) { return Saved<HeroesData>().GetHero(type)->GetShortName(); }

}  // namespace

void InsufficientShardsPopup::Open(const Hero& hero) {
  const int missing = hero.GetRequiredShardsToStarUp() - hero.GetShards();
  title->Write([type = hero.GetType()] {
    return engine::FillIn(LanguageManager::GetString("ui_heroShard_title"), ShortNameOf(type));
  });
  description->Write([type = hero.GetType(), missing] {
    return engine::FillIn(LanguageManager::GetString("ui_insufficientShards_desc"),
                          "<color=#FF6666><size=140%>" + std::to_string(missing) + "</size></color>",
                          ShortNameOf(type));
  });
  shard->SetPicture(Saved<HeroesData>().GetHeroData(hero.GetType()).shardIconRef);
  const NavMenuController* menu = *NavMenuController::instance;
  shop->SetActive(menu && !menu->IsPanelLocked(kShop));
  daily->SetActive(menu && Saved<BossRushData>().IsOpen());
  CustomPopup::Open();
}

void InsufficientShardsPopup::GoToShop() {
  Close();
  (*NavMenuController::instance)->GoTo(kShop, kHeroChests);
}

void InsufficientShardsPopup::GoToDaily() {
  Close();
  (*NavMenuController::instance)->ChangePanel(NavMenu::kHomePanel);
  Popups::Open("popups/boss-rush");
}
