#include "menu/heroes/ShardBar.h"

#include "base/save/SaveLoadManager.h"
#include "base/texts/CalcUtils.h"
#include "player/heroes/HeroesData.h"

COMPONENT(ShardBar);

void ShardBar::Show(const Hero& hero) {
  const bool hasAll = hero.GetStars() >= Hero::maxStars;
  bar->Show(hero.GetShards(), hasAll ? 0 : hero.GetRequiredShardsToStarUp());
  if (hasAll) bar->text->SetText(CalcUtils::FormatNumber(hero.GetShards()));
  if (shard) shard->SetPicture(Saved<HeroesData>().GetHeroData(hero.GetType()).shardIconRef);
}
