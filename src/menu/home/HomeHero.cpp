#include "menu/home/HomeHero.h"

#include "base/save/SaveLoadManager.h"
#include "player/heroes/HeroesData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TrackingEventData.h"

COMPONENT(HomeHero);

namespace {

constexpr float kDizzy = 4;  // seconds

}  // namespace

void HomeHero::Refresh() { who->ShowWorn(Saved<HeroesData>().GetCurrentHeroType()); }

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
