#include "run/screens/EvolveTooltip.h"

COMPONENT(EvolveTooltip);

void EvolveTooltip::Open(const engine::SceneObject& infoTransform, const engine::AssetRef& icon1,
                         const engine::AssetRef& icon2, const engine::AssetRef& evolveRef) {
  for (engine::Image* each : {mainIcon1.Get(), evolveIcon2.Get()}) each->SetPicture(icon1);
  for (engine::Image* each : {mainIcon2.Get(), evolveIcon1.Get()}) each->SetPicture(icon2);
  evolvedSkillIcon->SetPicture(evolveRef);
  Object().SetPosition(infoTransform.Position());
  evolveTooltip->Open();
}
