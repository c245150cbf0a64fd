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

// The slot machine that a chest opens. The hero has what the chest holds before he sees it: four reels only show it.
//
// a chest is taken -> ready -> a touch: the reels run -> each becomes a card -> a touch: the next chest, or the run
class SlotMachineUI final : public engine::Component,
                            public IAnyChestListener,
                            public IGameDestroyedListener,
                            public PopupNotices {
 public:
  static constexpr int kGold = -1;  // on a reel, in place of a skill's id

  engine::Ref<engine::Timelines> holder;  // all that is seen, and how it moves
  engine::Ref<CustomButton> button;       // the whole screen
  engine::List<engine::Ref<Slot>> slots;
  engine::Ref<engine::SceneObject> particle, confetti;  // when the last reel has landed; for three levels at once
  engine::AssetRef gold, goldBg;                        // its picture, and what is behind that

  std::deque<bool> chests;  // taken but not opened yet: whether each brings two levels at least. Saved with a run

  void CheckInitial();  // opens what waits
  void EndRun();        // what waits is given unseen
  bool IsOpen() const { return holder->Object().IsActive(); }

  void Click();
  void SlotSpinFinished();
  void InfoFinished();
  int ShownLevel(const GameEntity& skill);  // of one that is on several reels the first shows less

  void OnAnyChest(GameEntity& chest) override { chest.AddGameDestroyedListener(this); }
  void OnDestroyed(GameEntity& chest) override;
  void Start() override { contexts.game.CreateEntity()->AddAnyChestListener(this); }
  RECORD(SlotMachineUI, holder, button, slots, particle, confetti, gold, goldBg)
  ACTIONS(SlotMachineUI, Click)

 private:
  enum class State { Ready, Spinning, Results };

  engine::Task<> TryOpen();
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
  std::map<int, int> skillIdLevelDict;  // how many levels of each are still to be shown
  int finishedSpinsCount = 0, cardsToCome = 0;
  engine::Task<> opening;
  RunPause pause;
};
