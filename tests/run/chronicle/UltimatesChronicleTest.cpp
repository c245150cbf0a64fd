/*
 * Plays each ultimate in a new run, with one star and then with five. Both tellings share that
 * run, and the second names the first as what it is like, so their order matters.
 */
#include "run/chronicle/ChronicleRun.h"
#include "run/ultimates/UltiTrial.h"

using engine::EnumName;

namespace {

// Each ultimate in a crowd, with one star and with all.
class UltimatesChronicleTest : public ChronicleRun {
 protected:
  UltimatesChronicleTest() : ChronicleRun("ultimates") { Play(); }

  void Fight(UltiType type) {
    CloseAndStartAgain();
    // A saved fight would otherwise be taken up again by the next run.
    Saved<GameStateSaveData>().Abort();
    Step(5);  // the heroes load
    UltiTrial::Choose(type, 1);
    Begin();
    for (const int stars : {1, 5}) {
      const std::string name = EnumName(type);
      Tell(stars == 1 ? name : name + " with all stars", stars == 1 ? "" : name, 6, [=, this] {
        GameEntity& ulti = *game.ultiEntity();
        SendCrowd();
        const auto shooter = Kind("Shooter");
        shooter->type = EnemyType::RANGE1, shooter->range = 10, shooter->cooldown = 0.5f, shooter->projectileSpeed = 6;
        Send(shooter, {3, 6, 0}).isElite(true);
        ulti.ReplaceUltiStar(stars);
        UltiTrial::Charge();
        GoOn(0.1f);
        // Set only after the charge had its 0.1 seconds. The long cooldown keeps a second use out
        // of the telling.
        ulti.ReplaceDamage(10);
        ulti.ReplaceCooldown(1000);
        Contexts::sharedInstance().input.isUltiButtonPressed(true);
      });
    }
  }
};

TEST_F(UltimatesChronicleTest, GoesOnAsBefore) {
  for (const UltiType type : UltiTrial::All()) Fight(type);
  chronicle.ExpectAsBefore();
}

}  // namespace
