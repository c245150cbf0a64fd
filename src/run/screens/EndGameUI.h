#pragma once
#include <vector>

#include "engine/ui/Counter.h"
#include "engine/ui/Image.h"
#include "engine/ui/Rect.h"
#include "engine/ui/Text.h"
#include "run/flow/RunPause.h"
#include "ui/CustomPopup.h"

class GameEntity;
class GameStateSaveData;

// What a run has brought: how far the hero came, what he gets for it, what he and his spells did; and the way home.
// All of it was given before. The template's timelines "win" and "lose" have what depends on the end alone.
class EndGameUI final : public CustomPopup {
 public:
  MEMBER_ENUM(News, None, NewBest, NewStage);

  engine::Ref<engine::SceneObject> defGo, dailyGo;  // what stages show, and the boss rush
  engine::Ref<engine::LivePicture> icon;            // the hero
  engine::Ref<engine::Text> stageName, sentence;    // and what is to be learned there, for who has lost
  engine::Ref<engine::Counter> progressText;
  engine::Ref<engine::Image> progressFill;
  engine::Ref<engine::SceneObject> newBest, newStage;  // ribbons
  engine::Ref<engine::Text> newStageText;
  engine::Ref<engine::Text> levelText;  // of the account, and its experience
  engine::Ref<engine::Counter> xpText;
  engine::Ref<engine::Image> xpFill, newXpFill;
  engine::Ref<engine::Rect> uiItems;  // the rewards
  engine::Ref<engine::Counter> totalEnemiesKilledAmount, specialEnemiesKilledAmount, damageDealtAmount,
      damageTakenAmount, healthRestoredAmount;
  engine::Ref<engine::Counter> dailyTimeText, dailyDamageDealtAmount, dailyDamageTakenAmount;
  engine::Ref<engine::Rect> defDpsBars, dailyDpsBars;
  engine::Ref<engine::Text> gemFlowText;
  engine::Ref<engine::Group> touches;               // of all buttons
  engine::Ref<engine::SceneObject> continueButton;  // comes with the first reward

  using CustomPopup::Open;
  void Open(bool success, const GameStateSaveData& lastSave, News news);
  void Continue();  // first all is shown that still comes, then he goes home
  void Awake() override;
  RECORD_OF(EndGameUI, CustomPopup, defGo, dailyGo, icon, stageName, sentence, progressText, progressFill, newBest,
            newStage, newStageText, levelText, xpText, xpFill, newXpFill, uiItems, totalEnemiesKilledAmount,
            specialEnemiesKilledAmount, damageDealtAmount, damageTakenAmount, healthRestoredAmount,
            dailyDamageDealtAmount, dailyDamageTakenAmount, dailyTimeText, defDpsBars, dailyDpsBars, gemFlowText,
            touches, continueButton)
  ACTIONS_OF(EndGameUI, CustomPopup, Continue)

 private:
  struct Damage {
    const GameEntity* skill;
    double amount;
  };
  static std::vector<Damage> DamageDone(const GameStateSaveData& run);  // the most first

  void Init(const GameStateSaveData& run);
  void InitDailyMode(const GameStateSaveData& run);
  void ShowHero();
  void ShowProgress(const GameStateSaveData& run, bool success);
  void ShowExperience();
  void ShowNews(News news);
  void SetGemFlow();
  static double SetBars(engine::Rect* bars, const GameStateSaveData& run, int places);  // tells the total
  void AnimateBars(engine::Rect* bars);
  void OnPage(int page);
  void ShowButtons();
  void Arrive();
  void Finish();
  engine::Task<> LetTouch();

  RunPause pause;
  engine::Tween show, arrival;  // until the last reward has come
  bool isStageOpened = false, barsAnimated = false;
};
