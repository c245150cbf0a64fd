#include "player/heroes/HeroShopData.h"

#include <numeric>

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/data/Numbers.h"
#include "player/economy/EconomyFormulas.h"
#include "player/heroes/HeroesData.h"
#include "player/rewards/Chests.h"

SAVABLE(HeroShopData);

void HeroShopData::LoadRemoteData() {
  RemoteData = orvell::ReadConfig<RemoteHeroShopData>(orvell::OrvellFramework::Settings().heroShopConfig);
}

int HeroShopData::GetHeroRarity(bool isMega) const {
  return EconomyFormulas::GetIndexFromWeightArray(isMega ? RemoteData.megaChestWeight : RemoteData.smallChestWeight);
}

float HeroShopData::GetChance(int index, bool isMega) const {
  const engine::List<int>& weights = isMega ? RemoteData.megaChestWeight : RemoteData.smallChestWeight;
  const int sum = std::accumulate(weights.begin(), weights.end(), 0);
  return sum == 0 || index >= weights.Count() ? 0
                                              : 100.f / static_cast<float>(sum) * static_cast<float>(weights[index]);
}

int HeroShopData::GetBonusIn() const { return Chests::SureIn(RemoteData.inXOpens, bonusCounter); }

std::shared_ptr<HeroShard> HeroShopData::GetShard(bool isMega) {
  const bool isSure = isMega && GetBonusIn() == 1;
  if (isMega) bonusCounter = engine::LimitedSum(bonusCounter, 1);
  auto rarity = static_cast<HeroRarity>(GetHeroRarity(isMega));
  if (isSure) rarity = HeroRarity::Master;
  if (rarity == HeroRarity::Master) bonusCounter = 0;
  return std::make_shared<HeroShard>(Saved<HeroesData>().GetRandomHeroTypeOfRarity(rarity), rarity, 1);
}
