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

// The offer after a level-up: the run stands still until the hero has taken a card for each of his new levels.
//
// hidden -> a new level, 1.15 s -> cards come -> he chooses -> the next level's cards, or the run goes on
class OfferedSkills final : public engine::Component, public IGameLevelListener {
 public:
  static inline engine::Static<engine::Ref<OfferedSkills>> instance;  // of the current run

  engine::List<engine::Ref<OfferedSkillUI>> offeredSkillUis;
  engine::Ref<engine::SceneObject> holder;        // all that is seen
  engine::Ref<engine::Group> blocker;             // the dimmed run
  engine::Ref<engine::SceneObject> inputBlocker;  // takes all touches while cards move
  engine::Ref<engine::Group> mainGroup;           // what lies over it
  engine::Ref<engine::Text> reachedLevelText;
  engine::Ref<engine::SceneObject> particle;  // greets several levels at once
  engine::Ref<engine::Group> rerollHolder;
  engine::Ref<CustomButton> adButton, tokenButton;  // two ways to pay for other cards
  engine::Ref<PauseSkillBar> activeSkillBar, passiveSkillBar;
  engine::Ref<EvolveTooltip> evolveTooltip;
  engine::Ref<engine::Group> handGraphic;  // points at the tutorial's only card

  // Saved with a run.
  engine::List<ecs::EntityRef<GameEntity>> lastShownSkills;  // the cards on screen; shown again after a restart
  int lastPlayerLevel = 0;                                   // offers answered in this run
  int targetLevel = 0;                                       // the hero's
  bool rerolled = false;                                     // once for each opening

  void OnLevel(GameEntity& hero, int value) override;
  void CheckInitial();  // shows the cards that are due
  bool IsOpen() const { return isOpen; }

  void Choose(OfferedSkillUI& card);
  void RerollToken();
  void RerollAd();
  void RerollReward();  // it is paid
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
  void Begin();  // another movement
  void Appear();
  engine::Task<> LetChoose();
  void Close();
  void ContinueGame(bool closed);

  RunPause pause;
  engine::Tween wait;
  engine::Sequence movement;
  bool isOpen = false;      // holds the run
  bool isWaiting = false;   // for his choice: whatever he taps, he gets one
  bool isTutorial = false;  // there is one card, the first that anybody gets
  bool playParticle = false;
};
