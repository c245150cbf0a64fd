#include <gtest/gtest.h>

#include "DrawnGame.h"
#include "app/Moments.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/data/Files.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"

namespace engine {
namespace {

class MomentsTest : public DrawnGame {};

TEST_F(MomentsTest, DrawsAStripOfWhatATapDoes) {
  SceneObject* canvas = SceneObject::Make("canvas");
  canvas->Add<Rect>();
  canvas->Add<Canvas>();
  SceneObject* object = SceneObject::Make("button", canvas);
  auto* rect = object->Add<Rect>();
  rect->anchorLow = rect->anchorHigh = {0, 1};  // in the upper left corner: 50 of the picture's pixels wide and high
  rect->pivot = {0, 1};
  rect->SetSize({200, 200});
  object->Add<Image>();
  std::vector<double> clicks;
  object->Add<Button>()->clicked.Add(object, [&] { clicks.push_back(Time::Now()); });

  const double start = Time::Now();
  const Moments moments{.times = {0.4, 0.1, 0.2}, .taps = {{{45, 45}, 0.1}, {{60, 60}, 0.15}}};
  moments.Draw(Folder() + "/strip.png");
  ASSERT_EQ(clicks.size(), 1u);
  EXPECT_NEAR(clicks[0] - start, 0.2, 0.03);
  EXPECT_NEAR(Time::Now() - start, 0.4, 0.03);
  const std::string png = Files::Read(Folder() + "/strip.png").value();
  const auto number = [&](size_t at) {
    return static_cast<uint8_t>(png[at]) * 256 + static_cast<uint8_t>(png[at + 1]);
  };
  EXPECT_EQ(number(18), 3 * kWidth + 12);
  EXPECT_EQ(number(22), kHeight);
}

}  // namespace
}  // namespace engine
