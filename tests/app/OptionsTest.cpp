#include <gtest/gtest.h>
#include <stdlib.h>

#include "app/Options.h"
#include "engine/data/Text.h"

namespace {

// The options that differ from their defaults, as "name value …".
std::string Understood(const std::string& line) {
  std::string words = "game " + line;
  std::vector<char*> arguments;
  for (char* word = strtok(words.data(), " "); word; word = strtok(nullptr, " ")) arguments.push_back(word);
  testing::internal::CaptureStderr();
  const std::optional<Options> options = Options::Read(static_cast<int>(arguments.size()), arguments.data());
  const std::string complaint = testing::internal::GetCapturedStderr();
  if (!options) return complaint.substr(0, complaint.find('\n'));
  EXPECT_EQ(complaint, "") << line;

  const Options usual;
  std::string text;
  const auto tell = [&text](const char* name, const auto& value, const auto& without) {
    if (value != without) text += fmt::format("{}{} {}", text.empty() ? "" : ", ", name, value);
  };
  tell("check", options->check, usual.check);
  tell("cheats", options->cheats, usual.cheats);
  tell("log", options->log, usual.log);
  tell("events", options->events, usual.events);
  tell("replay", options->replay, usual.replay);
  tell("record", options->record, usual.record);
  tell("draw", options->drawTemplate, usual.drawTemplate);
  tell("over", options->background, usual.background);
  tell("picture", options->picture, usual.picture);
  for (const double time : options->moments.times) tell("at", time, -1);
  for (const Moments::Touch& touch : options->moments.touches) {
    text += fmt::format(", touch {},{}", touch.place.x, touch.place.y);
    if (touch.to) text += fmt::format(" to {},{}", touch.to->x, touch.to->y);
    text += fmt::format(" at {}", touch.time);
  }
  tell("save", options->saveFolder, usual.saveFolder);
  tell("link", options->link, usual.link);
  tell("language", options->language, usual.language);
  tell("scene", options->scene, usual.scene);
  tell("trial", options->trial, usual.trial);
  tell("stage", options->stage, usual.stage);
  tell("boss rush", options->bossRush, usual.bossRush);
  tell("width", options->width, usual.width);
  tell("height", options->height, usual.height);
  tell("frames", options->frames, usual.frames);
  return text;
}

TEST(Options, AreUnderstood) {
  setenv("XDG_DATA_HOME", "/data", 1);
  const std::pair<const char*, const char*> lines[] = {
      {"", "save /data/grimwick"},
      {"--check --cheats --log --events --save a", "check true, cheats true, log true, events true, save a"},
      {"--replay a", "replay a"},
      {"--record a --save b --frames 9", "record a, save b, frames 9"},
      {"--link a --language de --size 30x40 --scene b",
       "save /data/grimwick, link a, language de, scene b, width 30, height 40"},
      {"--trial wolf*3 --stage 4", "scene scenes/GameScene, trial wolf*3, stage 4"},
      {"--stage 4", "stage 4"},
      {"--boss-rush extreme", "save /data/grimwick, scene scenes/GameScene, boss rush extreme"},
      {"--draw a b.png", "draw a, picture b.png, at 1"},
      {"--draw a b.png --over c --at 0.5 --at 2-2.1", "draw a, over c, picture b.png, at 0.5, at 2, at 2.05, at 2.1"},
      {"--picture b --tap 30,40@3 --tap 10,20", "picture b, at 4, touch 30,40 at 3, touch 10,20 at 1"},
      {"--picture b --drag 1,2-3,4 --drag 5,6-7,8@0.5 --at 9",
       "picture b, at 9, touch 1,2 to 3,4 at 1, touch 5,6 to 7,8 at 0.5"},
      {"--picture b --drag 1,2-3,4", "picture b, at 2, touch 1,2 to 3,4 at 1"},
      {"--at 3", "--at, --tap and --drag need a --picture to draw."},
      {"--boss-rush easy", "'--boss-rush' is not understood here."},
      {"--save", "'--save' is not understood here."},
      {"--draw a", "'--draw' is not understood here."},
      {"--size 0x10", "'--size' is not understood here."},
      {"--at 3-1", "'--at' is not understood here."},
      {"--at -1", "'--at' is not understood here."},
      {"--tap 3", "'--tap' is not understood here."},
      {"--drag 3,4", "'--drag' is not understood here."},
      {"--nonsense", "'--nonsense' is not understood here."},
      {"--nonsense 3", "'--nonsense' is not understood here."},
      {"--nonsense 1,2", "'--nonsense' is not understood here."},
      {"--nonsense 1,2-3,4", "'--nonsense' is not understood here."},
      {"--nonsense 30x40", "'--nonsense' is not understood here."}};
  for (const auto& [line, expected] : lines) EXPECT_EQ(Understood(line), expected) << line;
  // Each option may end the line, but needs its value.
  for (const std::string each :
       {"replay a", "record a", "over a", "scene a", "stage 1", "trial a", "boss-rush normal", "picture a", "save a",
        "link a", "frames 1", "draw a b", "at 1 --picture a", "language a", "size 1x1"}) {
    const std::string name = "--" + each.substr(0, each.find(' '));
    EXPECT_NE(Understood("--" + each).substr(0, 3), "'--") << each;
    EXPECT_EQ(Understood(name), "'" + name + "' is not understood here.");
  }
  unsetenv("XDG_DATA_HOME");
}

}  // namespace
