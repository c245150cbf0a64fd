#include "player/heroes/HeroesData.h"

#include <algorithm>

#include "base/content/CustomResourceManager.h"
#include "base/save/SaveLoadManager.h"
#include "engine/content/Assets.h"
#include "engine/content/Template.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/draw/Sprite.h"
#include "player/config/GameSettings.h"
#include "player/rewards/RemoteRewardData.h"

using engine::Assets;
using engine::List;

SAVABLE(HeroesData);

namespace {

constexpr int kLevelsPerBonus = 20;

void Apply(const StatData& bonus, float weight, BaseStats& stats) {
  const float points = bonus.value * weight, factor = 1 + points / 100;
  switch (bonus.type) {
    case StatType::AttackPower:
      stats.attackPower *= factor;
      break;
    case StatType::MaxHealth:
      stats.maxHealth *= factor;
      break;
    case StatType::LootRadius:
      stats.lootRadius *= factor;
      break;
    case StatType::ExperienceGain:
      stats.xpMultiplier *= factor;
      break;
    case StatType::MovementSpeed:
      stats.movementSpeed *= factor;
      break;
    case StatType::CooldownReduction:
      stats.cooldownReduction += points;
      break;
    case StatType::DamageReduction:
      stats.damageReduction += points;
      break;
    case StatType::Dodge:
      stats.dodge += points;
      break;
    case StatType::CritChance:
      stats.critChance += points;
      break;
    case StatType::HealPerSecond:
      stats.healthRegen += points;
      break;
    case StatType::Ulti:
    case StatType::Custom:
      break;
  }
}

void ApplyFirst(const List<StatData>& bonuses, int count, float weight, BaseStats& stats) {
  for (int i = 0; i < std::min(count, bonuses.Count()); i++) Apply(bonuses[i], weight, stats);
}

}  // namespace

void HeroesData::OnEveryLoad() {
  Savable::OnEveryLoad();
  Initialize();
}

// The roster stands at once; content follows in the background.
void HeroesData::Initialize() {
  const HeroSettings& settings = SaveLoadManager::Refs().heroSettings;
  availableHeroTypes = List<HeroType>::New();
  availableHeroTypesByRarity = decltype(availableHeroTypesByRarity)::New();
  heroDataStateDict = decltype(heroDataStateDict)::New();
  ultiDict = decltype(ultiDict)::New();

  AddHero(settings.startingHeroData.type, settings.startingHeroData, {});
  for (const auto& [type, dataRef] : settings.availableHeroDataRefs) {
    AddHero(type, settings.placeholderHeroData, dataRef);
  }
  const HeroData& placeholder = settings.placeholderHeroData;
  if (placeholder.ultiSettingRef.IsValid()) LoadUlti(placeholder.ulti, placeholder.ultiSettingRef);

  if (!heroesDict) heroesDict = decltype(heroesDict)::New();
  if (!availableHeroTypes.Contains(currentHero)) SelectHero(settings.startingHeroData.type);
  for (const HeroType type : availableHeroTypes) {
    if (!GetHero(type) || GetHero(type)->GetType() != type)
      heroesDict[type] = std::make_shared<Hero>(type, type == availableHeroTypes[0], 0, 1);
    GetHero(type)->LoadData();
  }
}

void HeroesData::AddHero(HeroType type, const HeroData& standIn, const engine::AssetRef& dataRef) {
  if (availableHeroTypes.Contains(type)) {
    engine::Log::Warning("the hero {} is offered twice; the first one counts", engine::EnumName(type));
    return;
  }
  availableHeroTypes.Add(type);
  const auto state = std::make_shared<HeroDataState>(standIn);
  state->dataRef = dataRef;
  heroDataStateDict[type] = state;
  LoadContent(type, state);
}

engine::Task<> HeroesData::LoadMissing() {
  std::vector<engine::Task<>> loads;
  for (const auto& [type, state] : heroDataStateDict) {
    const bool hasData = !state->data.HasFailed();
    if (hasData && !state->ulti.HasFailed()) continue;
    if (!hasData) state->data = {};
    state->ulti = {};
    loads.push_back(LoadContent(type, state));
  }
  co_await engine::WhenAll(std::move(loads));
}

engine::Task<> HeroesData::LoadContent(HeroType type, std::shared_ptr<HeroDataState> state) {
  try {
    if (state->dataRef.IsValid()) {
      state->heroData = co_await Assets::LoadAsync<HeroData>(state->dataRef);
      // Loaded early, so that the menu can show him at once.
      if (state->heroData->uiPrefabRef.IsValid()) {
        co_await Assets::LoadAsync<engine::Template>(state->heroData->uiPrefabRef);
      }
    }
    state->data.Set(state->heroData);
    state->ulti.Set(co_await LoadUlti(state->heroData->ulti, state->heroData->ultiSettingRef));
    List<HeroType>& sameRarity = availableHeroTypesByRarity[state->heroData->rarity];
    if (!sameRarity) sameRarity = List<HeroType>::New();
    sameRarity.Add(type);
  } catch (const std::exception& e) {
    engine::Log::Error("the content of the hero {} is missing: {}", engine::EnumName(type), e.what());
    state->data.Cancel();
    state->ulti.Cancel();
  }
}

engine::Task<std::shared_ptr<const UltiData>> HeroesData::LoadUlti(UltiType type, engine::AssetRef ref) {
  const std::shared_ptr<const UltiData> ulti = co_await Assets::LoadAsync<UltiData>(ref);
  if (ultiDict.Has(type)) {
    engine::Log::Warning("two heroes have the ultimate {}; the first one counts", engine::EnumName(type));
  } else {
    ultiDict[type] = ulti;
  }
  co_return ulti;
}

Hero* HeroesData::GetHero(HeroType type) const {
  const std::shared_ptr<Hero>* found = heroesDict.Find(type);
  return found ? found->get() : nullptr;
}

const HeroData& HeroesData::GetHeroData(HeroType type) const {
  const std::shared_ptr<HeroDataState>* found = heroDataStateDict.Find(type);
  return found ? (*found)->HeroData() : SaveLoadManager::Refs().heroSettings.placeholderHeroData;
}

bool HeroesData::IsAnyHeroEvolvable() const {
  return std::any_of(availableHeroTypes.begin(), availableHeroTypes.end(),
                     [this](HeroType type) { return GetHero(type)->IsReadyToStarUp(); });
}

List<HeroType> HeroesData::GetHeroTypesOfRarity(HeroRarity rarity) const {
  return availableHeroTypesByRarity.Get(rarity, List<HeroType>::New());
}

// A player who draws has paid already: while content is missing, what is known of the heroes without it has to do.
HeroType HeroesData::GetRandomHeroTypeOfRarity(HeroRarity rarity) const {
  List<HeroType> heroes = GetHeroTypesOfRarity(rarity);
  if (heroes.Count() == 0) {
    heroes = List<HeroType>::New();
    for (const HeroType type : availableHeroTypes) {
      if (HeroShardData{type, 1}.GetRarity() == rarity) heroes.Add(type);
    }
  }
  return heroes.Count() == 0 ? availableHeroTypes[0] : heroes[engine::Random::Range(0, heroes.Count())];
}

void HeroesData::GetShardSprite(HeroType type, const SpriteAction& action) const {
  const std::shared_ptr<HeroDataState>* state = heroDataStateDict.Find(type);
  if (!state) return;
  const auto load = [action](const HeroData& data) {
    CustomResourceManager::LoadAsset<engine::Sprite>(data.shardIconRef, action);
  };
  if (!(*state)->IsLoaded()) load((*state)->HeroData());
  (*state)->WhenLoaded(load);
}

void HeroesData::GetUltiSprite(UltiType ulti, const SpriteAction& action) const {
  for (const auto& [type, state] : heroDataStateDict) {
    state->WhenUltiLoaded([ulti, action, &hero = *state](const UltiData& data) {
      if (hero.HeroData().ulti == ulti) CustomResourceManager::LoadAsset<engine::Sprite>(data.iconRef, action);
    });
  }
}

void HeroesData::UpdateBaseStats(BaseStats& baseStats) const {
  for (const HeroType type : availableHeroTypes) {
    const Hero& hero = *GetHero(type);
    ApplyFirst(hero.GetLevelBonusStats(), hero.GetLevel() / kLevelsPerBonus, type == currentHero ? 2.f : 1.f,
               baseStats);
    ApplyFirst(hero.GetStarBonusStats(), hero.GetStars(), 1, baseStats);
  }
}
