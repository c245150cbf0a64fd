#include "TestGame.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/Group.h"
#include "ui/ThumbRests.h"

namespace {

class ThumbRestsTest : public TestGame {
 protected:
  // Seconds until a tap counts, of so many seconds each; 20: none has. A finger stays for a third of that time.
  static double CountsAfter(double pace, const ThumbRests& thumb) {
    auto* buttons = engine::SceneObject::Make("buttons")->Add<engine::Group>();
    buttons->RestUntil(thumb);
    double seconds = 0;
    for (; !buttons->catchesTouches && seconds < 20; seconds += pace) {
      Press({540, 900});
      StepSeconds(pace / 3 - 0.02);
      Release({540, 900});
      StepSeconds(pace * 2 / 3 - 0.02);
    }
    return seconds;
  }
};

// Whatever a thumb has to stop for: once the player has seen what there is, a tap a second counts. Ten never do.
TEST_F(ThumbRestsTest, ACalmTapCountsAndAHastyOneNever) {
  for (const auto& [rest, earliest] : {std::pair(ThumbRests::kLongest, 3), {0.75f, 3}, {0.5f, 1}, {0.25f, 1}}) {
    SCOPED_TRACE(rest);
    const auto thumb = [rest] {
      return rest == ThumbRests::kLongest ? ThumbRests::AfterTaps() : ThumbRests(ThumbRests::kEver, rest);
    };
    EXPECT_NEAR(CountsAfter(1, thumb()), earliest, 1);
    EXPECT_GE(CountsAfter(0.1, thumb()), 20);
  }
  EXPECT_GE(CountsAfter(1, ThumbRests::AfterPrice()), 20) << "it still means the price before";
  EXPECT_LT(CountsAfter(2, ThumbRests::AfterPrice()), 3);
}

}  // namespace
