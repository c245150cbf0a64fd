#include "menu/pass/SeasonPopup.h"

#include <algorithm>
#include <utility>

#include "base/texts/LanguageManager.h"
#include "engine/content/Template.h"
#include "engine/data/Numbers.h"
#include "engine/ui/Timelines.h"
#include "menu/pass/BattlePassManager.h"
#include "menu/pass/Pass.h"

using namespace engine;

namespace {

void Paint(const List<Ref<Graphic>>& parts, const Color& color) {
  if (!parts) return;
  for (Graphic* each : parts) each->color = {color.r, color.g, color.b, each->color.a};
}

}  // namespace

void SeasonPopup::Open() {
  if (isOpen) return;
  LookLikeSeason();
  CustomPopup::Open();
}

// What lies above it, such as a reward, is seen to its end first.
void SeasonPopup::Update() {
  if (isOpen && *CustomPopup::count == 1 && Pass().IsEventFinished() && EndsWithSeason()) Close();
}

std::string SeasonPopup::TimeLeft() {
  return LanguageManager::GetShortRemainingTimeString(std::max(engine::ToInt(Pass().GetRemainingTime()), 0));
}

void SeasonPopup::LookLikeSeason() {
  const BattlePassSetting& season = BattlePassManager::Setting();
  if (!season.scene.IsValid()) return;
  if (look && std::exchange(shown, season.scene) != season.scene) Replace(season.scene);
  Paint(freeParts, season.free);
  Paint(magicParts, season.magic);
  Paint(lightParts, season.light);
}

void SeasonPopup::Replace(const AssetRef& scene) {
  SceneObject* const before = look;
  look = Assets::Load<Template>(scene)->Copy(before->Parent());
  look->SetSiblingIndex(before->SiblingIndex());
  look->Need<Rect>()->sizeDelta = before->Need<Rect>()->sizeDelta;
  look->Need<Timelines>()->start = before->Need<Timelines>()->start;
  before->Destroy();
}
