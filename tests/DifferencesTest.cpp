#include <gtest/gtest.h>

#include "Differences.h"
#include "ui/WalkText.h"

// A popup has another title and less space, and a second walk meets it, too.
TEST(Differences, AreToldOnceWithAllWhoMeetThem) {
  const char* before =
      "home\n  canvas/panels/home/play tap 0,5\nquit\n  popups/quit\n    cg ui/panel 900x600\n    title \"quit it\" 44 "
      "0,20\n"
      "    yes tap 0,-100\n  heard open\n";
  const char* now =
      "home\n  canvas/panels/home/play tap 0,5\nquit\n  popups/quit\n    cg ui/panel 900x500\n    title \"leave it\" "
      "44 0,20\n"
      "    yes tap 0,-80\n  heard open ring\n";
  const auto differences = WalkText::DifferencesOf(before, now);
  EXPECT_EQ(Differences::Tell(Differences::Write("A", differences) + Differences::Write("B", differences)),
            "Recorded texts differ in 3:\n"
            "A (quit); B (quit)\n"
            "  popups/quit/title \"leave it\", was \"quit it\"\n"
            "  heard ring, was none\n"
            "  popups/quit has moved: cg 900x500, was 900x600; yes 0,-80, was 0,-100\n");
}

TEST(Differences, OfWhenThingsComeShareALineForEachTime) {
  const auto all = WalkText::DifferencesOf("chest\n  0.1 lid ring\n  0.1-0.6 halo light\n",
                                           "chest\n  0.1 lid\n  0.1-0.7 halo light ring\n");
  EXPECT_EQ(Differences::Tell(Differences::Write("A", all)),
            "Recorded texts differ in 2:\nA (chest)\n"
            "  at 0.1-0.7, was 0.1-0.6: halo; light\n  at 0.1-0.7, was 0.1: ring\n");
}

TEST(Differences, OfLinesSkipWhatIsAlike) {
  const auto tell = [](const char* before, const char* now) {
    std::string told;
    for (const Difference& each : Differences::OfLines(before, now, 0.1)) told += each.where + "> " + each.what + "\n";
    return told;
  };
  EXPECT_EQ(tell("a\n  at 1.0\n  b\n", "a\n  at 1.05\n  b\n"), "");
  EXPECT_EQ(tell("a\n  x\n  at 1.0\nc\n  y\n", "a\n  new\n  x\n  at 2.0\nc\n"),
            "a> new: new\na> at 2.0   was   at 1.0\nc> missing: y\n");
  EXPECT_EQ(tell("a\nb\n", "a\nb 2\nc\n"), "> b 2   was   b\n> new: c\n");
}
