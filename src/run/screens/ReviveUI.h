#pragma once
#include "engine/ui/Timelines.h"
#include "run/flow/Revival.h"
#include "run/flow/RunPause.h"
#include "ui/CustomButton.h"
#include "ui/CustomPopup.h"

// The hero has fallen: for a token, gems or an advert he gets up again. The clock only urges, it decides nothing.
class ReviveUI final : public CustomPopup {
 public:
  engine::Ref<CustomButton> tokenButton, gemButton, adButton;  // those are shown that he can have
  engine::Ref<engine::Text> tokenAmountText, gemAmountText, gemDetailText;
  engine::Ref<engine::Text> gemTotalAmount, reviveTotalAmount, rerollTotalAmount;  // what he owns
  engine::Ref<engine::Text> countText, waveText;
  engine::Ref<engine::Image> fill, hero;
  engine::Ref<engine::Timelines> clock;  // beats with each second

  void Open() override;
  void Close() override;     // he gives up
  void OnClosed() override;  // or gets up
  void UseExtraLife();       // gets up without being asked

  void OnClickToken();
  void OnClickGem();
  void OnClickAd();
  void AskToGiveUp();
  RECORD_OF(ReviveUI, CustomPopup, tokenButton, gemButton, adButton, tokenAmountText, gemAmountText, gemDetailText,
            gemTotalAmount, reviveTotalAmount, rerollTotalAmount, countText, waveText, fill, hero, clock)
  ACTIONS_OF(ReviveUI, CustomPopup, OnClickToken, OnClickGem, OnClickAd, AskToGiveUp)

 private:
  void Initialize();
  void ShowLead(bool canPayGems);
  void ShowWhoFell();
  void StartCount();
  void ShowCount(float left);
  void PauseCount();  // while an advert is seen
  engine::Task<> ContinueCount();
  void SetUsable(bool value);
  void Revive(bool superRevive, RevivedBy by);
  engine::Task<> LetHimGetUp();

  RunPause pause;
  engine::Tween countTween;
  float countLeft = 0, countSeconds = 1;
  int shownSecond = -1;
  int tokenCost = 1, gemCost = 0;
};
