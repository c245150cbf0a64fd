#pragma once
#include <deque>
#include <map>

#include "base/sounds/PopupNotices.h"
#include "ecs/Contexts.h"
#include "engine/content/Action.h"
#include "engine/core/Task.h"
#include "engine/ui/Text.h"
#include "engine/ui/Timelines.h"
#include "run/flow/RunPause.h"
#include "run/screens/Slot.h"

// The slot machine that a chest opens. The hero has the prizes before the player sees them: four reels only show them.
//
// a chest is taken -> ready -> a touch: the reels run -> they become cards -> a touch: the next chest, or the run
class SlotMachineUI final : public engine::Component,
                            public IAnyChestListener,
                            public IGameDestroyedListener,
                            public PopupNotices {
 public:
  static constexpr int kGold = -1;  // stands for gold where a reel has a skill's id

  engine::Ref<engine::Timelines> holder;  // everything that shows, and its movements
  engine::Ref<CustomButton> button;       // covers the whole screen
  engine::List<engine::Ref<Slot>> slots;
  engine::Ref<engine::SceneObject> particle, confetti;  // when the last reel has landed; for a chest with three levels
  engine::AssetRef gold, goldBg;                        // the picture of gold, and what lies behind it

  std::deque<bool> chests;  // chests that wait, saved with the run; true: at least two levels

  void CheckInitial();  // opens the next chest, if one waits and the last boss still lives
  void EndRun();        // gives the hero what is in waiting chests, without showing it
  bool IsOpen() const { return holder->Object().IsActive(); }

  void Click();
  void SlotSpinFinished();
  void InfoFinished();
  int ShownLevel(const GameEntity& skill);  // of a skill on several reels, the first ones show lower levels

  void OnAnyChest(GameEntity& chest) override { chest.AddGameDestroyedListener(this); }
  void OnDestroyed(GameEntity& chest) override;
  void Start() override { contexts.game.CreateEntity()->AddAnyChestListener(this); }
  RECORD(SlotMachineUI, holder, button, slots, particle, confetti, gold, goldBg)
  ACTIONS(SlotMachineUI, Click)

 private:
  enum class State { Ready, Spinning, Results };

  engine::Task<> TryOpen();
  void GiveUnseen();
  void GainRewards();
  void SelectSkills(bool isRich);
  void Open();
  void Spin();
  void StartReels();
  void Skip();
  void ShowInfoScreen();
  std::vector<Slot*> JoinGold();
  void Close();
  void Closed();
  engine::Task<> LetClose();
  void LetTouch() { button->SetEnabled(true); }

  Contexts& contexts = Contexts::sharedInstance();
  State state = State::Ready;
  std::vector<int> selectedSkillIds;    // one for each reel
  std::map<int, int> skillIdLevelDict;  // how many levels of each skill are still to be shown
  int finishedSpinsCount = 0, cardsToCome = 0;
  engine::Task<> opening;
  RunPause pause;
};
