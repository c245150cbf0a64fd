/*
 * Times the worst frame around the opening of popups in a run, and of a long list of items. The
 * popup benches go through OpeningOf, which sets up a run, lets it play on and then hands the
 * opening to SlowestFrame. ReopenDrawn takes the same path only to get ready, then closes the
 * popup and times a second opening with an off-screen target in place. The contexts and the popup
 * layer are shared, so each measurement begins a run of its own first.
 */
#include "Bench.h"
#include "OffScreen.h"
#include "Runs.h"
#include "ecs/Contexts.h"
#include "engine/App.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RecyclingList.h"
#include "player/items/Gear.h"
#include "run/display/BuffManager.h"
#include "run/screens/InGameUIManager.h"
#include "ui/Popups.h"
#include "ui/items/ItemTile.h"

using namespace engine;

namespace {

// The opening runs inside the first timed frame, so its own cost counts together with the step's.
// Four more frames follow, as work put off to a later frame would be missed otherwise.
double SlowestFrame(const std::function<void()>& open) {
  double slowest = 0;
  for (int i = 0; i < 5; i++) {
    const double start = ProcessorTime();
    if (i == 0) open();
    App::Step(1.0 / 60);
    slowest = std::max(slowest, 1000 * (ProcessorTime() - start));
  }
  return slowest;
}

// The slowest of the frames around its opening, for the first time in a run, in which the hero has all there is.
double OpeningOf(const char* popup, void (*open)()) {
  Runs::BeginAlone();
  Contexts& contexts = Contexts::sharedInstance();
  for (GameEntity* skill : contexts.game.GetGroup(GameMatcher::Skill).Copy()) {
    if (!skill->hasLevel()) skill->AddLevel(2);
  }
  contexts.game.playerEntity()->isSpeedBlessing(true);
  contexts.game.playerEntity()->isHealthBlessing(true);
  contexts.game.playerEntity()->isDamageBlessing(true);
  contexts.gameState.isStationary(true);
  contexts.gameState.isOverwhelmed(true);
  // Two seconds of play, so that the cost of the run's start stays out of the measured frames.
  for (int i = 0; i < 120; i++) App::Step(1.0 / 60);
  const double slowest = SlowestFrame(open);
  // A popup that stays shut would make for a quick frame, so 1e6 is told instead, which can't pass
  // for a good result.
  return Popups::Get(popup)->isOpen ? slowest : 1e6;
}

const Bench pause("run-pause", "ms, the frame in which the pause opens, without drawing", 10,
                  [] { return OpeningOf("popups/pause", [] { (*InGameUIManager::instance)->Pause(); }); });
// The second time: without a graphics card the first one compiles what draws the screen behind it.
double ReopenDrawn() {
  OpeningOf("popups/pause", [] { (*InGameUIManager::instance)->Pause(); });
  CustomPopup& popup = *Popups::Get("popups/pause");
  const auto close = [&popup] {
    popup.Close();
    // Five steps of 0.1 s give the popup half a second to go.
    for (int i = 0; i < 5; i++) App::Step(0.1);
  };
  close();
  OffScreen drawn(270, 480);
  popup.Open();
  drawn.Play(2);
  close();
  drawn.ShowAllPictures();
  return SlowestFrame([&popup] { popup.Open(); });
}

const Bench pauseDrawn("run-pause-drawn", "ms, the same, drawn, when its pictures come to the graphics card anew", 10,
                       ReopenDrawn);
const Bench quit("run-quit", "ms, the same of the question whether to quit", 10,
                 [] { return OpeningOf("popups/quit", [] { Popups::Open("popups/quit"); }); });
const Bench buffs("run-buffs", "ms, the same of the list of buffs", 10, [] {
  return OpeningOf("popups/buff-info",
                   [] { (*InGameUIManager::instance)->hud->Object().GetInChildren<BuffManager>()->OpenBuffInfo(); });
});
const Bench advert("run-advert", "ms, the same of an advert", 10,
                   [] { return OpeningOf("popups/advert", [] { Popups::Open("popups/advert"); }); });
const Bench offline("run-offline", "ms, the same of the word that the connection is lost", 10,
                    [] { return OpeningOf("popups/connection-lost", [] { Popups::Open("popups/connection-lost"); }); });

// The inventory with all that somebody may have after a year.
double OpeningOfItems() {
  Runs::BeginAlone();
  SceneObject& layer = Popups::Layer().Object();
  // All tiles show the same gear. The inner lambda holds its own copy of the pointer, so it can
  // still be called after this one has returned.
  return SlowestFrame([&layer] {
    const GearPtr gear = Gear::GetRandomGear();
    Assets::Load<Template>("kit/items")
        ->Make<RecyclingList>(&layer)
        ->Fill<ItemTile>("kit/item", 1000, [gear](ItemTile& tile, int) { tile.Show(gear); });
  });
}
const Bench items("items", "ms, the frame in which a list of 1,000 items opens, without drawing", 2, OpeningOfItems);

}  // namespace
