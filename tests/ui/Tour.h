#pragma once
#include <functional>
#include <map>
#include <memory>
#include <set>

#include "engine/data/Json.h"
#include "engine/ui/Button.h"
#include "menu/inbox/MailGame.h"
#include "ui/Look.h"

// Goes through the game as a player does, writes down what he sees, hears and owns after each step, and compares that
// with what tests/golden/tour has of the same walk. Only what has changed since the last step is told. Texts stand
// there by their keys, and the economy is one that stays.
class Tour : public MailGame {
 protected:
  Tour();
  void TearDown() override;

  void Arrive();                                       // opens the menu
  void Walk(std::initializer_list<const char*> taps);  // taps these buttons one by one and looks after each
  void Tap(const std::string& name);                   // rows of a list have numbers: "gear2"
  static constexpr const char* kAnywhere = "anywhere";
  static void Touch(const std::string& name);  // taps without a look afterwards
  void See(const std::string& step);           // looks after any other event
  // Goes to a panel that he has used, taps through it, and does the same with what he had before in a menu that has
  // just been loaded: nothing of what he did there may linger.
  void ExpectLikeNew(const char* panel, std::initializer_list<const char*> taps);
  // Changes something while he looks at a panel, which must then look like one that is loaded afterwards.
  void ExpectShownAtOnce(const char* panel, const std::function<void()>& deed);
  void Forget() { told.clear(); }  // drops what another test tells
  bool tellsWays = false;          // also tells movements, fading, and buttons that could be tapped meanwhile
  bool tellsWhen = false;          // only when each thing came, went or changed, and when it was heard

 private:
  static const engine::Button& Find(const std::string& name);
  std::string LookInFront();
  std::string LookAround(const char* panel, std::initializer_list<const char*> taps);
  Look WaitUntilStill(std::vector<Look>& meanwhile);
  void TellMeanwhile(const std::vector<Look>& meanwhile, const Look& now, std::vector<Look::Thing>& changes) const;
  void TellWays(const std::vector<Look>& meanwhile, const Look& now, std::vector<Look::Thing>& changes) const;
  void TellWhen(const std::vector<Look>& meanwhile);
  Look WithoutCovered(const Look& now) const;
  void BringBack(const Look& now, std::vector<Look::Thing>& changes);
  void TellChanges(const Look& now, const std::vector<Look>& meanwhile);
  void TellMovements(const std::vector<Look>& meanwhile, std::vector<Look::Thing>& changes);
  void TellSounds(std::vector<Look::Thing>& changes);
  void TellOwned(std::vector<Look::Thing>& changes);
  std::map<std::string, int> Heard() const;

  std::string told;
  Look last;                                             // the last look that was told
  std::map<std::string, std::vector<Look::Thing>> gone;  // things that vanished together, as they looked then
  std::map<std::string, int> heard;
  std::vector<std::map<std::string, int>> heardAt;  // sounds heard until each look of this step
  std::map<std::string, int> felt;                  // vibrations in this step
  std::map<std::string, std::string> movements;     // as Look::movements
  struct Analytics;
  std::shared_ptr<Analytics> analytics;
  engine::Json owned;
  std::map<std::string, int> steps;
};
