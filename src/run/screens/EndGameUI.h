#pragma once
#include <vector>

#include "engine/ui/Counter.h"
#include "engine/ui/Image.h"
#include "engine/ui/Rect.h"
#include "engine/ui/Text.h"
#include "run/flow/RunPause.h"
#include "run/screens/PiggyBankStrip.h"
#include "ui/CustomPopup.h"

class GameEntity;
class GameStateSaveData;

// The results of a run: how far the hero came, his rewards, what he and his spells did; and the way home. The player
// owns the rewards already. The template's timelines "win" and "lose" show what only one of the ends has.
class EndGameUI final : public CustomPopup {
 public:
  MEMBER_ENUM(News, None, NewBest, NewStage);

  engine::Ref<engine::SceneObject> defGo, dailyGo;  // parts for stages, and for the boss rush
  engine::Ref<engine::LivePicture> icon;            // the hero's portrait
  engine::Ref<engine::SceneObject> crown;           // which a victory puts on his head
  engine::Ref<engine::Text> stageName, sentence;    // the stage's name, and advice for a player who has lost
  engine::Ref<engine::Counter> progressText;
  engine::Ref<engine::Image> progressFill;
  engine::Ref<engine::SceneObject> newBest, newStage;  // ribbons that announce news
  engine::Ref<engine::Text> newStageText;
  engine::Ref<engine::Text> levelText;  // the player's level; the next fields are his experience
  engine::Ref<engine::Counter> xpText;
  engine::Ref<engine::Image> xpFill, newXpFill;
  engine::Ref<engine::Rect> uiItems;  // parent of the rewards
  engine::Ref<engine::Counter> totalEnemiesKilledAmount, specialEnemiesKilledAmount, damageDealtAmount,
      damageTakenAmount, healthRestoredAmount;
  engine::Ref<engine::Counter> dailyTimeText, dailyDamageDealtAmount, dailyDamageTakenAmount;
  engine::Ref<engine::Rect> defDpsBars, dailyDpsBars;
  engine::Ref<engine::Text> gemFlowText;
  engine::Ref<engine::Group> touches;               // lets all buttons take touches, or none
  engine::Ref<engine::SceneObject> continueButton;  // appears with the first reward
  engine::Ref<PiggyBankStrip> piggyBank;

  using CustomPopup::Open;
  void Open(bool success, const GameStateSaveData& lastSave, News news);
  void Continue();  // first shows at once what would still come, then goes home
  void Awake() override;
  RECORD_OF(EndGameUI, CustomPopup, defGo, dailyGo, icon, crown, stageName, sentence, progressText, progressFill,
            newBest, newStage, newStageText, levelText, xpText, xpFill, newXpFill, uiItems, totalEnemiesKilledAmount,
            specialEnemiesKilledAmount, damageDealtAmount, damageTakenAmount, healthRestoredAmount,
            dailyDamageDealtAmount, dailyDamageTakenAmount, dailyTimeText, defDpsBars, dailyDpsBars, gemFlowText,
            touches, continueButton, piggyBank)
  ACTIONS_OF(EndGameUI, CustomPopup, Continue)

 private:
  struct Damage {
    const GameEntity* skill;
    double amount;
  };
  static std::vector<Damage> DamageDone(const GameStateSaveData& run);  // most damage first

  void Init(const GameStateSaveData& run);
  void InitDailyMode(const GameStateSaveData& run);
  void ShowHero();
  void ShowProgress(const GameStateSaveData& run, bool success);
  void ShowExperience();
  void ShowNews(News news);
  void ShowGems();
  void SetGemFlow();
  static double SetBars(engine::Rect* bars, const GameStateSaveData& run, int places);  // returns the total damage
  void AnimateBars(engine::Rect* bars);
  void OnPage(int page);
  void ShowButtons();
  void Arrive();
  void Finish();

  RunPause pause;
  engine::Tween show, arrival;  // `arrival` ends when the last reward has come
  bool isStageOpened = false, barsAnimated = false;
};
