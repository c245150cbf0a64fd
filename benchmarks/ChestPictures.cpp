/*
 * Films the opening of the shop's chests and writes the pictures to build/screens. For each kind,
 * DrawChests opens one chest and then ten, and clicks through the popup as a player would. Film
 * advances the game and adds pictures to a Strip, with one Strip for each of the three phases,
 * which Write then saves.
 */
#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <functional>

#include "Bench.h"
#include "OffScreen.h"
#include "Runs.h"
#include "app/Strip.h"
#include "base/save/SaveLoadManager.h"
#include "engine/core/Error.h"
#include "engine/core/Random.h"
#include "engine/data/Text.h"
#include "menu/rewards/ChestPopup.h"
#include "player/progress/TutorialData.h"
#include "ui/Popups.h"

using namespace engine;

namespace {

constexpr int kStage = 5;
constexpr double kFrame = 1.0 / 60;

// Takes a picture every 0.05 s, until the time is up or `isOver`.
void Film(Strip& strip, double seconds, const std::function<bool()>& isOver = [] { return false; }) {
  // Three frames make one picture, so 1.6 s give 32. Comparing with kFrame instead of 0 keeps a
  // rounding remainder from adding another.
  for (double left = seconds; left > kFrame && !isOver(); left -= 3 * kFrame) {
    App::Step(kFrame, false);
    App::Step(kFrame, false);
    App::Step(kFrame);
    Window::Present();
    strip.Add();
  }
}

void Write(const Strip& strip, const std::string& name, bool asOne) {
  const std::string path = "build/screens/chest-" + name;
  asOne ? strip.Write(GAME_FOLDER "/" + path + ".png") : strip.WriteEach(GAME_FOLDER "/" + path);
  std::printf("%s\n", path.c_str());
  std::fflush(stdout);
}

}  // namespace

// What is inside changes with each, as for a player.
void DrawChests(const std::string& kind, const std::string& size) {
  constexpr ChestKind kKinds[] = {ChestKind::Silver, ChestKind::Mega, ChestKind::Enchanted, ChestKind::SmallHero,
                                  ChestKind::MegaHero};
  // Checked before anything is set up. The message spells out the names by hand, so it has to
  // change along with kKinds.
  if (!kind.empty() && std::ranges::none_of(kKinds, [&](ChestKind each) { return kind == EnumName(each); }))
    throw Error("the shop has no chest called " + kind + ", but Silver, Mega, Enchanted, SmallHero and MegaHero");
  const OffScreen drawn(size, {360, 640});
  std::filesystem::create_directories(GAME_FOLDER "/build/screens");
  Runs::BeAtHome(kStage);
  auto& lessons = Saved<TutorialData>();
  lessons.keyTutorialDone = lessons.gearEquipTutorialDone = lessons.gearUpgradeTutorialDone = true;
  lessons.gearFuseTutorialDone = true;
  // Seeded once for all chests, so a kind drawn alone starts at another point of the random
  // sequence than in a full round.
  Random::Seed(3);
  for (const ChestKind each : kKinds) {
    if (!kind.empty() && kind != EnumName(each)) continue;
    for (const int amount : {1, 10}) {
      const std::string name = EnumName(each) + "-" + std::to_string(amount);
      Chests::Open(each, amount, Chests::TypeOf(each).category, SpendType::Key);
      auto& popup = *Popups::Get<ChestPopup>("popups/chest");
      Strip falls, opens, flies;
      Film(falls, 1.6);
      popup.OnClick({});
      // Ends as soon as the popup asks to continue, or after 4 s if it doesn't. The 0.8 s below go
      // into the same strip, so it holds at most 96 pictures.
      Film(opens, 4, [&popup] { return popup.tapToText->GetKey() == "ui_lucky_continue"; });
      Film(opens, 0.8);
      popup.OnClick({});
      Film(flies, 1.2);
      // Without a given size each phase becomes a single image; with one, its pictures are written
      // separately.
      Write(falls, name + "-falls", size.empty());
      Write(opens, name + "-opens", size.empty());
      Write(flies, name + "-flies", size.empty());
    }
  }
  ResetGame();
}
