#include "app/DpsMeterTest.h"

#include <imgui.h>

#include "ecs/Contexts.h"
#include "engine/core/Static.h"
#include "engine/debug/Overlay.h"

namespace {

engine::Static<bool> isShown{false};

void Draw() {
  if (!*isShown) return;
  if (ImGui::Begin("DPS", &*isShown) && ImGui::BeginTable("meters", 3)) {
    for (const auto& [name, levels] : DpsMeterTest::dpsData()) {
      for (const auto& [level, dps] : levels) {
        ImGui::TableNextColumn();
        ImGui::TextUnformatted(name.c_str());
        ImGui::TableNextColumn();
        ImGui::Text("%d", level + 1);
        ImGui::TableNextColumn();
        ImGui::Text("%.1f", dps);
      }
    }
    ImGui::EndTable();
  }
  ImGui::End();
}

auto Meters() { return Contexts::sharedInstance().gameState.GetGroup(GameStateMatcher::DpsMeter).All(); }

}  // namespace

std::map<std::string, std::map<int, double>> DpsMeterTest::dpsData() {
  std::map<std::string, std::map<int, double>> data;
  for (const GameStateEntity* meter : Meters()) {
    const float end = meter->hasEndTime() ? meter->endTime().value : Contexts::sharedInstance().gameState.time().value;
    const double seconds = end - meter->startTime().value;
    data[meter->name().value][meter->level().value] = seconds > 0 ? meter->damage().value / seconds : 0;
  }
  return data;
}

void DpsMeterTest::ResetDPS() {
  for (GameStateEntity* meter : Meters()) {
    meter->ReplaceDamage(0);
    meter->ReplaceStartTime(Contexts::sharedInstance().gameState.time().value);
  }
}

void DpsMeterTest::Toggle() {
  engine::Overlay::OnDraw().Remove(&Draw);
  engine::Overlay::OnDraw().Add(&Draw);
  isShown = !*isShown;
}
