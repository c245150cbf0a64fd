#pragma once
#include "engine/ui/Timelines.h"
#include "run/flow/Revival.h"
#include "run/flow/RunPause.h"
#include "run/screens/ReviveOffer.h"
#include "ui/CustomButton.h"
#include "ui/CustomPopup.h"

// Offers a fallen hero a revive for a token, gems or an advert. The clock only urges: nothing happens when it ends.
class ReviveUI final : public CustomPopup {
 public:
  engine::Ref<CustomButton> tokenButton, gemButton, adButton;  // only those show that the player can use
  engine::Ref<engine::Text> tokenAmountText, gemAmountText, gemDetailText;
  engine::Ref<engine::Text> gemTotalAmount, reviveTotalAmount, rerollTotalAmount;  // what the player owns
  engine::Ref<engine::Text> countText, waveText;
  engine::Ref<engine::Image> fill, hero;
  engine::Ref<engine::Timelines> clock;  // beats each second
  engine::Ref<ReviveOffer> reviveOffer;

  void Start() override;
  void Update() override;
  void Open() override;
  void Close() override;     // the player gives up
  void OnClosed() override;  // if the run isn't over, the hero gets up
  void UseExtraLife();       // the hero gets up without a question

  void OnClickToken();
  void OnClickGem();
  void OnClickAd();
  void AskToGiveUp();
  RECORD_OF(ReviveUI, CustomPopup, tokenButton, gemButton, adButton, tokenAmountText, gemAmountText, gemDetailText,
            gemTotalAmount, reviveTotalAmount, rerollTotalAmount, countText, waveText, fill, hero, clock, reviveOffer)
  ACTIONS_OF(ReviveUI, CustomPopup, OnClickToken, OnClickGem, OnClickAd, AskToGiveUp)

 private:
  void Initialize();
  void ShowLead(bool canPayGems);
  void ShowWallet();
  void LetFlyHere();
  void ShowWhoFell();
  void StartCount();
  void ShowCount(float left);
  void PauseCount();  // while an advert, a purchase or the small shop is open
  engine::Task<> ContinueCount();
  engine::Task<> OpenShop();
  void SetUsable(bool value);
  void Revive(bool superRevive, RevivedBy by);
  engine::Task<> LetHimGetUp();

  RunPause pause;
  engine::Task<> shopping;
  engine::Tween countTween;
  float countLeft = 0, countSeconds = 1;
  int shownSecond = -1;
  int tokenCost = 1, gemCost = 0;
};
