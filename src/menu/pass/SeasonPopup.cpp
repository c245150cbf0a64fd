#include "menu/pass/SeasonPopup.h"

#include <algorithm>
#include <utility>

#include "base/texts/LanguageManager.h"
#include "engine/data/Numbers.h"
#include "menu/pass/BattlePassManager.h"
#include "menu/pass/Pass.h"
#include "ui/Landscape.h"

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
  if (isOpen && Pass().IsEventFinished() && EndsWithSeason() && IsOnTop()) Close();
}

bool SeasonPopup::IsOnTop() const {
  const auto isAbove = [this](const SceneObject* each) {
    const auto* popup = each->Get<CustomPopup>();
    return popup && popup->isOpen && each->SiblingIndex() > Object().SiblingIndex();
  };
  return std::ranges::none_of(Object().Parent()->Children(), isAbove);
}

std::string SeasonPopup::TimeLeft() {
  return LanguageManager::GetShortRemainingTimeString(std::max(engine::ToInt(Pass().GetRemainingTime()), 0));
}

void SeasonPopup::ShowWaiting(Text& text, int rewards) {
  rewards == 1 ? text.SetKey("ui_pass_waitingOne") : text.Show("ui_pass_waiting", rewards);
}

void SeasonPopup::LookLikeSeason() {
  const BattlePassSetting& season = BattlePassManager::Setting();
  if (!season.scene.IsValid()) return;
  if (look && std::exchange(shown, season.scene) != season.scene) look = Landscape::Replace(*look, season.scene);
  Paint(freeParts, season.free);
  Paint(magicParts, season.magic);
  Paint(lightParts, season.light);
}
