#pragma once
#include "engine/core/List.h"
#include "engine/ui/Text.h"
#include "player/progress/AdData.h"
#include "ui/CustomPopup.h"
#include "ui/KitBar.h"
#include "ui/PriceButton.h"

// For whoever wants to play on and has no energy: when the next comes, and some at once for gems or an advert.
class EnergyPopup final : public CustomPopup {
 public:
  engine::Ref<KitBar> bar;
  engine::Ref<engine::Text> countdownText, runText;  // time until the next energy; time until there is enough for a run

  engine::Ref<engine::Text> energyWithGemText, energyWithAdText;  // what gems buy, and what an advert gives
  engine::Ref<engine::Text> remainingBuyEnergyGemText, remainingBuyEnergyAdText;
  engine::Ref<PriceButton> buyEnergyGemButton;
  engine::Ref<CustomButton> remainingBuyEnergyAdButton;
  engine::List<engine::Ref<engine::SceneObject>> energyTransforms;  // where it flies from: an advert's, that for gems

  void Start() override;
  void Open() override;
  void Update() override;
  void OnBuyEnergyPressed(bool ad);
  RECORD_OF(EnergyPopup, CustomPopup, bar, countdownText, runText, energyWithGemText, energyWithAdText,
            remainingBuyEnergyGemText, remainingBuyEnergyAdText, buyEnergyGemButton, remainingBuyEnergyAdButton,
            energyTransforms)
  ACTIONS_OF(EnergyPopup, CustomPopup, OnBuyEnergyPressed)

 private:
  void Refresh();
  void ShowTimes();
  void BuyWithGems();
  engine::Task<> LetFly(int amount, int from);  // the energy flies to the wallet, then the popup closes
  engine::Task<> flight;
  int shownSecond = 0;
};
