#pragma once
#include "engine/content/Action.h"
#include "engine/ui/Image.h"
#include "ui/CustomTooltip.h"

// Explains beside a card how two spells fuse: both need all their stars, then they meet, and a new spell appears. The
// template's timeline shows that as long as the tooltip is open.
class EvolveTooltip final : public engine::Component {
 public:
  engine::Ref<CustomTooltip> evolveTooltip;
  engine::Ref<engine::Image> mainIcon1, mainIcon2;      // the two spells
  engine::Ref<engine::Image> evolveIcon1, evolveIcon2;  // below each spell the other one
  engine::Ref<engine::Image> evolvedSkillIcon;

  void Open(const engine::SceneObject& infoTransform, const engine::AssetRef& icon1, const engine::AssetRef& icon2,
            const engine::AssetRef& evolveRef);
  void Close() { evolveTooltip->Close(); }
  bool IsOpen() const { return evolveTooltip->GetIsOpen(); }
  void OnClick() { Close(); }
  RECORD(EvolveTooltip, evolveTooltip, mainIcon1, mainIcon2, evolveIcon1, evolveIcon2, evolvedSkillIcon)
  ACTIONS(EvolveTooltip, OnClick)
};
