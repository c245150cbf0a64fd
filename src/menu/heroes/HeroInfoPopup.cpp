#include "menu/heroes/HeroInfoPopup.h"

#include "base/save/SaveLoadManager.h"
#include "player/heroes/HeroesData.h"

COMPONENT(HeroInfoPopup);

void HeroInfoPopup::Open(const HeroShard& shard) {
  const Hero* hero = Saved<HeroesData>().GetHero(shard.heroType);
  if (!hero) return;  // this build doesn't offer him
  CustomPopup::Open();
  hall->ShowOwn(shard.heroType);
  title->Write([type = shard.heroType] { return Saved<HeroesData>().GetHero(type)->GetName(); });
  level->Show("ui_level", hero->GetLevel());
  attack->Show({hero->GetAttackMultiplier(), hero->GetAttackMultiplier(), true}, false);
  health->Show({hero->GetHpMultiplier(), hero->GetHpMultiplier(), false}, false);
  const auto ultimate = std::make_shared<ItemUlti>(hero->GetUltiType());
  ulti->Show(ultimate, false);
  ultiDescription->Write(
      [ultimate] { return "<color=gold>" + ultimate->GetName() + "</color>\n" + ultimate->GetDescription(); });
  shards->Show(*hero);
}
