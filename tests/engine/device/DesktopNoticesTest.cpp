/*
 * Shows and closes notices while a Desktop listens, then compares the calls it noted.
 */
#include "TestGame.h"
#include "engine/device/Desktop.h"
#include "engine/device/DesktopNotices.h"

using engine::DesktopNotices;

class DesktopNoticesTest : public TestGame {};

TEST_F(DesktopNoticesTest, TellsTheDesktopInOrder) {
  for (int start = 0; start < 2; start++) {  // the desktop may end before the game does
    Desktop desktop;
    DesktopNotices::Show(7, "Gold & gems", "3 < 4 & 5");
    DesktopNotices::Show(8, "Second", "");
    DesktopNotices::Show(7, "First", "again");
    DesktopNotices::Close(7);
    DesktopNotices::Close(7);
    DesktopNotices::Close(99);
    Step(2);
    // The second Show of 7 replaces notice 1. Closing 7 again, or the unknown 99, sends nothing.
    // Only the body is escaped, not the title.
    EXPECT_EQ(desktop.Told(), (std::vector<std::string>{"Notify 0 Gold & gems: 3 &lt; 4 &amp; 5", "Notify 0 Second: ",
                                                        "Notify 1 First: again", "CloseNotification 1"}));
  }
  // The bus is gone by now; showing a notice must still do no harm.
  DesktopNotices::Show(1, "Nobody", "hears it");
  Step(2);
}
