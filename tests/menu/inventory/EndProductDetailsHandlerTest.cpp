#include "audio/game/PostedTest.h"
#include "engine/ui/Timelines.h"
#include "menu/inventory/EndProductDetailsHandler.h"

namespace {

class EndProductDetailsHandlerTest : public PostedTest {};

TEST_F(EndProductDetailsHandlerTest, ANumberTicksWhileItRunsAndRingsWhenItStands) {
  WriteAsset("row.json", R"json({ "size": [9, 9], "EndProductDetailsHandler": {},
    "Timelines": { "timelines": [ { "name": "come", "steps": [] } ] }, "children": [
    { "name": "detailNameTmp", "size": [9, 9], "Text": {} }, { "name": "detailFromTmp", "size": [9, 9], "Text": {} },
    { "name": "detailToTmp", "size": [9, 9], "Text": {} } ] })json");
  auto* row = engine::Assets::Load<engine::Template>("row")->Make<EndProductDetailsHandler>(&wrapper->Object());
  row->Init({.DetailFromValue = 10, .DetailToValue = 14});
  row->PlaySequence();
  StepSeconds(2);
  const std::string tick = "ui_meta_count_tick ";
  EXPECT_EQ(Posted(), tick + tick + tick + "ui_meta_count_end");
}

}  // namespace
