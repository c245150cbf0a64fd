#include "menu/heroes/InsufficientShardsPopup.h"

#include "base/save/SaveLoadManager.h"
#include "base/texts/LanguageManager.h"
#include "menu/shell/NavMenuController.h"
#include "player/heroes/HeroesData.h"

COMPONENT(InsufficientShardsPopup);

namespace {

constexpr int kShop = 0;

}  // namespace

void InsufficientShardsPopup::Open(const Hero& hero) {
  const std::string name = LanguageManager::GetString("ui_heroName_" + engine::EnumName(hero.GetType()) + "Short");
  const int missing = hero.GetRequiredShardsToStarUp() - hero.GetShards();
  title->Show("ui_heroShard_title", name);
  description->Show("ui_insufficientShards_desc",
                    "<color=#FF6666><size=140%>" + std::to_string(missing) + "</size></color>", name);
  shard->SetPicture(Saved<HeroesData>().GetHeroData(hero.GetType()).shardIconRef);
  const NavMenuController* menu = *NavMenuController::instance;
  shop->SetActive(menu && !menu->IsPanelLocked(kShop));
  CustomPopup::Open();
}

void InsufficientShardsPopup::GoToShop() {
  Close();
  (*NavMenuController::instance)->ChangePanel(kShop);
}
