#pragma once
#include "ecs/Contexts.h"
#include "engine/content/Action.h"
#include "engine/core/Static.h"
#include "engine/core/Task.h"
#include "engine/core/Tween.h"
#include "run/flow/RunPause.h"
#include "run/screens/EvolveTooltip.h"
#include "run/screens/OfferedSkillUI.h"
#include "run/screens/PauseSkillBar.h"

class SkillDraw;

// Offers cards after a level-up: the run is paused until the player has chosen a card for each new level.
//
// hidden -> a new level, 1.15 s -> cards appear -> a choice -> cards for the next level, or the run goes on
class OfferedSkills final : public engine::Component, public IGameLevelListener {
 public:
  static inline engine::Static<engine::Ref<OfferedSkills>> instance;  // that of the current run

  engine::List<engine::Ref<OfferedSkillUI>> offeredSkillUis;
  engine::Ref<engine::SceneObject> holder;        // everything that shows
  engine::Ref<engine::Group> blocker;             // darkens the run
  engine::Ref<engine::SceneObject> inputBlocker;  // takes all touches while cards move
  engine::Ref<engine::Group> mainGroup;           // cards and title, above the darkened run
  engine::Ref<engine::Text> reachedLevelText;
  engine::Ref<engine::SceneObject> particle;  // shows when the hero has gained several levels at once
  engine::Ref<engine::Group> rerollHolder;
  engine::Ref<CustomButton> adButton, tokenButton;  // two ways to pay for new cards
  engine::Ref<PauseSkillBar> activeSkillBar, passiveSkillBar;
  engine::Ref<EvolveTooltip> evolveTooltip;
  engine::Ref<engine::Group> handGraphic;  // points to the only card of the tutorial

  // These are saved with the run.
  engine::List<ecs::EntityRef<GameEntity>> lastShownSkills;  // the cards on the screen; shown again after a restart
  int lastPlayerLevel = 0;                                   // number of choices made in this run
  int targetLevel = 0;    // the hero's level: a choice is due until `lastPlayerLevel` has reached it
  bool rerolled = false;  // an offer can be rerolled only once

  void OnLevel(GameEntity& hero, int value) override;
  void CheckInitial();  // shows cards if a choice is due
  bool IsOpen() const { return isOpen; }

  void Choose(OfferedSkillUI& card);
  void RerollToken();
  void RerollAd();
  void RerollReward();  // shows new cards, which are paid for
  void CloseEvolveTooltip();

  void Awake() override { instance = this; }
  void Start() override { Watch(); }
  RECORD(OfferedSkills, offeredSkillUis, holder, blocker, inputBlocker, mainGroup, reachedLevelText, particle,
         rerollHolder, adButton, tokenButton, activeSkillBar, passiveSkillBar, evolveTooltip, handGraphic)
  ACTIONS(OfferedSkills, RerollToken, RerollAd, CloseEvolveTooltip)

 private:
  engine::Task<> Watch();
  engine::Task<> Expect(int level);
  void ShowSkills();
  void Offer();
  std::vector<GameEntity*> Cards(SkillDraw& draw);
  void LayOut(const std::vector<GameEntity*>& cards);
  void PrepareReroll(size_t left);
  void Begin();  // replaces the present movement
  void Appear();
  engine::Task<> LetChoose();
  void Close();
  void ContinueGame(bool closed);

  RunPause pause;
  engine::Tween wait;
  engine::Sequence movement;
  bool isOpen = false;      // the run is paused for a choice
  bool isWaiting = false;   // the player can choose: exactly one tap counts
  bool isTutorial = false;  // there is only the first card of a new player
  bool playParticle = false;
};
