#include "menu/shell/Arrivals.h"

#include <algorithm>
#include <utility>

#include "base/save/SaveLoadManager.h"
#include "base/scenes/SceneTransitionManager.h"
#include "engine/core/During.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/data/Numbers.h"
#include "menu/shell/Features.h"
#include "menu/shell/NavMenuController.h"
#include "player/economy/CurrencyData.h"
#include "player/items/GearsData.h"
#include "player/items/ItemKinds.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TutorialData.h"
#include "ui/CustomPopup.h"
#include "ui/ThumbRests.h"
#include "ui/UIScenePopupManager.h"
#include "ui/flow/OrvellFlowHandler.h"

using engine::Task;

COMPONENT(Arrivals);

namespace {

constexpr float kPause = 0.25f;  // seconds in which the player sees where he is

std::vector<Arrival>& Rows() {
  static std::vector<Arrival> rows;
  return rows;
}

bool IsLevelBehind() {
  const auto& player = Saved<ConvertedPlayerData>();
  return player.unflowedLevel < player.level;
}

// Parts of the menu see to that themselves: Features.
bool TakesTurn(ArrivalPlace place) {
  return place == ArrivalPlace::NewStage || place == ArrivalPlace::FirstWeekEnds || place == ArrivalPlace::Rating;
}

// Whether no popup is open and nothing flies: only one thing is presented at a time.
bool IsQuiet() { return *CustomPopup::delayerCount == 0 && !OrvellFlowHandler::IsFlowing(); }

}  // namespace

bool Arrivals::Add(const Arrival& row) {
  Rows().insert(std::ranges::upper_bound(Rows(), row.place, {}, &Arrival::place), row);
  return true;
}

const Arrival* Arrivals::Next() {
  for (const Arrival& row : Rows()) {
    if (std::ranges::find(broken, &row) != broken.end()) continue;
    bool isDue = false;
    const auto ask = [&isDue, &row] { isDue = row.isDue(); };
    if (!engine::Guarded("what the menu may have to show", ask)) broken.push_back(&row);
    if (isDue) return &row;
  }
  return nullptr;
}

bool Arrivals::AnyPopupsToShow() {
  if (hasGained) FindWhatIsDue();
  return IsLevelBehind() || Next();
}

void Arrivals::FindWhatIsDue() {
  hasGained = false;
  Features::CanShowNewFeatures();
  Saved<TutorialData>().CheckAllTutorials();
}

bool Arrivals::MayOpen() {
  const UIScenePopupManager* others = *UIScenePopupManager::instance;
  return !others || others->HasTurn();
}

bool Arrivals::IsBusy() { return isShowing || AnyPopupsToShow(); }

void Arrivals::Start() {
  CheckFlow();
  // What the player gains while he is here may open a part of the menu, and make a lesson due. Merging all his gear
  // pays hundreds of times in one frame: it is looked up when somebody asks.
  const auto note = [this](auto&&...) { hasGained = true; };
  CurrencyData::OnKeyGained->Add(this, note);
  CurrencyData::OnGoldGained->Add(this, note);
  GearsData::OnMaterialGained->Add(this, note);
  GearsData::OnGearAdded->Add(this, note);
}

void Arrivals::Update() {
  const bool isHome = (*NavMenuController::instance)->IsSceneReady() && !*SceneTransitionManager::Loading;
  if (isHome && !showingAllPopups && (!(*NavMenu::instance)->popupsShown || AnyPopupsToShow())) ShowPopups();
}

Task<> Arrivals::ShowPopups() {
  const engine::During during(showingAllPopups);
  co_await engine::WaitSecondsUnscaled(kPause);
  while (!*SceneTransitionManager::Loading) {
    EndGameFlow();  // also for a run that is declined: it pays, too
    FindWhatIsDue();
    if (!IsLevelBehind()) FlyMissingExperience();
    const bool isAll = !AnyPopupsToShow();
    co_await engine::WaitUntil(&IsQuiet);  // also before the popups of features, which come after these
    if (isAll) break;
    if (IsLevelBehind()) {  // no experience that flew in has raised the shown level
      auto& player = Saved<ConvertedPlayerData>();
      player.unflowedLevel = player.level, player.unflowedXp = static_cast<double>(player.xp);
      player.SetDirty();
      player.ProcOnLevelup();
    } else if (const Arrival* row = Next(); row && !*SceneTransitionManager::Loading) {
      wasPutOff = false;
      if (!isCelebrating) Celebrate();
      co_await Show(row);
    }
    co_await engine::WaitFrames(1);
  }
  (*NavMenu::instance)->popupsShown = true;
}

// Until the last one has closed and the thumb has paused since.
Task<> Arrivals::Celebrate() {
  const engine::During during(isCelebrating);
  co_await engine::WaitUntil(
      [this, thumb = ThumbRests()]() mutable { return thumb(*CustomPopup::count > 0 || IsBusy()); });
}

void Arrivals::LetGo() {
  isShowing = false;
  hasGained = true;  // it may have made a lesson due
}

Task<> Arrivals::Show(const Arrival* row) {
  const engine::During during(isShowing);
  const int64_t begin = engine::Time::Frame();
  if (UIScenePopupManager* others = *UIScenePopupManager::instance) {
    others->OnTutorialTrigger();
    if (TakesTurn(row->place)) others->TakeTurn();
  }
  try {
    co_await row->show();
  } catch (const std::exception& e) {
    engine::Log::Error("the menu can't show what is due: {}", e.what());
    broken.push_back(row);
    co_return;
  }
  if (engine::Time::Frame() > begin || !row->isDue()) co_return;
  engine::Log::Error("what the menu had to show was not shown: it waits for the next visit");
  broken.push_back(row);
}

void Arrivals::EndGameFlow() {
  auto& stages = Saved<StageProgressData>();
  if (!std::exchange(stages.showEndGameFlow, false)) return;
  stages.SetDirty();
  Features::RunIsOver();
  const ItemList brought = std::exchange(stages.endGameFlowItems, {});  // the player may wear some by the next save
  if (!brought) return;
  for (const ItemPtr& each : brought) {
    if (each->type != ItemType::EventCollectable) each->Flow(flowTransform);  // their event's icon shows these
  }
}

// The shown experience waits for that of the last run. When none comes, it is the real one.
void Arrivals::CheckFlow() const {
  const auto& stages = Saved<StageProgressData>();
  if (stages.showEndGameFlow && stages.endGameFlowItems) {
    for (const ItemPtr& each : stages.endGameFlowItems) {
      if (each->type == ItemType::Xp) return;
    }
  }
  Saved<ConvertedPlayerData>().ShowAllXp();
}

void Arrivals::FlyMissingExperience() const {
  const auto& player = Saved<ConvertedPlayerData>();
  const double missing =
      static_cast<double>(player.xp) - player.unflowedXp - OrvellFlowHandler::AmountInAir(ItemType::Xp);
  if (missing < 1) return;
  std::make_shared<Currency>(ItemType::Xp, engine::ToInt(missing))->Flow(flowTransform);
}
