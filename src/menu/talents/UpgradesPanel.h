#pragma once
#include "engine/core/Static.h"
#include "engine/ui/RecyclingList.h"
#include "menu/hall/RunningValue.h"
#include "menu/talents/TalentGroup.h"
#include "ui/CustomPanel.h"
#include "ui/CustomTooltip.h"
#include "ui/PriceButton.h"

// The menu's last panel: the tower of talents, which gold buys for good. It has a floor for each level of the account
// from the second on.
class UpgradesPanel final : public CustomPanel, public engine::ListSource {
 public:
  static inline engine::Static<engine::Ref<UpgradesPanel>> instance;  // of the present menu

  engine::Ref<engine::RecyclingList> tower;  // its floors, the highest first; those out of view don't exist
  engine::AssetRef talentGroupPrefab;
  engine::Ref<engine::Rect> sky;  // behind all islands: night above, day below
  float resting = 0;              // units from the lower edge of the screen to the highest floor that was reached

  // What a talent gives and costs. It stands on `spot`, which goes to that talent.
  engine::Ref<engine::Rect> spot;
  engine::Ref<CustomTooltip> tooltip;
  engine::Ref<engine::Text> titleText, descText;
  engine::Ref<PriceButton> tooltipButton;
  engine::Ref<RunningValue> gain;  // what buying it has made of the player's attack, health or armour

  TalentGroup* Group(int id) const;  // null while it is out of view
  void OnUpgradePressed();

  void Awake() override;
  void Activate() override;
  void Deactivate() override;
  void Update() override;
  void LateUpdate() override;
  RECORD_OF(UpgradesPanel, CustomPanel, tower, talentGroupPrefab, sky, resting, spot, tooltip, titleText, descText,
            tooltipButton, gain)
  ACTIONS(UpgradesPanel, OnUpgradePressed)

 private:
  int GetNumberOfCells(engine::RecyclingList& list) override;
  float GetCellViewSize(engine::RecyclingList& list, int dataIndex) override;
  engine::SceneObject* GetCellView(engine::RecyclingList& list, int dataIndex, int cellIndex) override;
  float PlaceOf(int group) const;  // above the tower's lower end
  void LightNewFloors();

  struct Talent {
    int group = -1, talent = -1;
    bool operator==(const Talent&) const = default;
  };
  void OnTalentPressed(Talent talent);
  void OpenTooltip(Talent talent);
  void ShowPrice();  // of the talent whose tooltip is open
  void CloseTooltip();
  void ShowGain(TalentType type, double before);

  int seenLevel = 1;     // of the account, when the tower was seen last
  float nightFrom = -1;  // above the tower's lower end

  Talent upgrade;         // the talent whose tooltip is open
  Talent openAtTheTouch;  // whose tooltip was open when the finger came down
};
