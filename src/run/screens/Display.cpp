#include "run/state/Display.h"

#include "run/display/HeroBars.h"
#include "run/screens/InGameUIManager.h"
#include "run/screens/OfferedSkills.h"
#include "run/state/GameStateSaveData.h"

using engine::List;

namespace {

template <class... Parameters, class... Arguments>
void Tell(void (InGameUIManager::*what)(Parameters...), Arguments... arguments) {
  if (InGameUIManager* screen = *InGameUIManager::instance) (screen->*what)(arguments...);
}

}  // namespace

void Display::ShowAlert(Alert kind, const std::string& text) { Tell(&InGameUIManager::ShowAlert, kind, text); }
void Display::ShowTutorial(const std::string& text) { Tell(&InGameUIManager::ShowTutorial, text); }
void Display::CloseAlert() { Tell(&InGameUIManager::CloseAlert); }

void Display::EndTutorial() {
  CloseAlert();
  Tell(&InGameUIManager::LoadingComplete, true);
}

void Display::ShowTouchHint(bool isShown) {
  Tell(isShown ? &InGameUIManager::OpenTutorialMovementVisual : &InGameUIManager::CloseTutorialMovementVisual);
}

void Display::ShowHealthBar(bool isShown) {
  const InGameUIManager* screen = *InGameUIManager::instance;
  if (!screen || !screen->healthBar) return;
  isShown ? screen->healthBar->SetActive(true) : void(screen->healthBar->Need<engine::Timelines>()->Play("go"));
}

void Display::GreetSpoils() {
  const InGameUIManager* screen = *InGameUIManager::instance;
  if (screen && screen->hud) screen->hud->Object().GetInChildren<XPBar>()->Need<engine::Timelines>()->Play("spoils");
}

void Display::ShowGold() { Tell(&InGameUIManager::UpdateGoldText, true); }

// ---- Offers that a saved run keeps

void Display::SaveOffers(GameStateSaveData& save) {
  save.lastShownSkills = List<std::string>::New();
  if (const OfferedSkills* offer = *OfferedSkills::instance) {
    save.lastLevel = offer->lastPlayerLevel;
    save.rerolled = offer->rerolled;
    for (const GameEntity* skill : offer->lastShownSkills) {
      if (skill) save.lastShownSkills.Add(skill->name().value);
    }
  }
  if (const InGameUIManager* screen = *InGameUIManager::instance) {
    const std::deque<bool>& chests = screen->slotMachineUI->chests;
    save.hasLuckyChestRewards = !chests.empty();
    save.min2SkillChest = !chests.empty() && chests.front();
    save.moreChests = List<bool>::New();
    for (size_t i = 1; i < chests.size(); i++) save.moreChests.Add(chests[i]);
  }
}

void Display::RestoreOffers(const GameStateSaveData& save) {
  if (OfferedSkills* offer = *OfferedSkills::instance) {
    offer->targetLevel = save.level;
    offer->lastPlayerLevel = save.lastLevel;
    offer->rerolled = save.rerolled;
    offer->lastShownSkills = decltype(offer->lastShownSkills)::New();
    for (GameEntity* skill : save.LoadLastShownSkills(Contexts::sharedInstance().game)) {
      offer->lastShownSkills.Add(skill);
    }
  }
  const InGameUIManager* screen = *InGameUIManager::instance;
  if (!screen || !screen->slotMachineUI || !save.hasLuckyChestRewards) return;
  std::deque<bool>& chests = screen->slotMachineUI->chests;
  chests = {save.min2SkillChest};
  for (const bool each : save.moreChests) chests.push_back(each);
}
