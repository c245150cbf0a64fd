#include "menu/home/HomeHero.h"

#include "base/save/SaveLoadManager.h"
#include "player/heroes/HeroesData.h"
#include "player/items/GearsData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TrackingEventData.h"

COMPONENT(HomeHero);

namespace {

constexpr const char* kMovements = "animators/hero-home";
constexpr float kDizzy = 4;  // seconds

}  // namespace

void HomeHero::Refresh() {
  const auto& heroes = Saved<HeroesData>();
  figure->Show(heroes.GetHeroData(heroes.GetCurrentHeroType()).uiPrefabRef);
  if (engine::Animator* animator = figure->GetAnimator();
      animator && animator->controller != engine::AssetRef(kMovements)) {
    animator->SetController(kMovements);
  }
  const GearPtr& worn = Saved<GearsData>().equippedGears[0];
  const int holder = worn ? worn->archetypeIndex + 1 : 0;
  for (int i = 0; i < weapons.Count(); i++) {
    if (engine::SceneObject* shown = Object().FindDescendant(weapons[i])) shown->SetActive(i == holder);
  }
}

engine::Task<> HomeHero::ComeHome() {
  const bool hasPlayed = Saved<StageProgressData>().showEndGameFlow,
             hasWon = Saved<TrackingEventData>().lastLevelSucceed;
  Refresh();
  co_await Need<engine::Timelines>()->PlayToEnd("come");
  if (!hasPlayed) co_return;
  if (hasWon) co_return figure->Play("cheer");
  dizzy->SetActive(true);
  co_await engine::WaitSecondsUnscaled(kDizzy);
  dizzy->SetActive(false);
}

void HomeHero::Depart() {
  dizzy->SetActive(false);
  Need<engine::Timelines>()->Play("depart");
}

void HomeHero::Go() {
  dizzy->SetActive(false);
  Need<engine::Timelines>()->Play("go");
}

void HomeHero::Return(bool isElsewhere) {
  Refresh();
  Need<engine::Timelines>()->Play(isElsewhere ? "leap" : "return");
  if (isElsewhere) figure->Play("leap");
}
