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

  void Arrive();                                       // in the menu
  void Walk(std::initializer_list<const char*> taps);  // as Finger does, and looks after each
  void Tap(const std::string& name);                   // in a list with its number: "gear2"
  static constexpr const char* kAnywhere = "anywhere";
  static void Touch(const std::string& name);  // the same, without a look
  void See(const std::string& step);           // after whatever else has happened
  // Goes to a panel that he has used, taps through it, and does the same with what he had before in a menu that has
  // just been loaded: nothing of what he did there may linger.
  void ExpectLikeNew(const char* panel, std::initializer_list<const char*> taps);
  // Does something while he looks at a panel, which must show at once what a menu shows that is loaded after it.
  void ExpectShownAtOnce(const char* panel, const std::function<void()>& deed);
  void Forget() { told.clear(); }  // what is told elsewhere
  bool tellsWays = false;          // also what moved, grew and faded, and which buttons could be tapped while they went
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
  Look last;                                             // as it was told
  std::map<std::string, std::vector<Look::Thing>> gone;  // what vanished together, as it was then
  std::map<std::string, int> heard;
  std::vector<std::map<std::string, int>> heardAt;  // each look of this step
  std::map<std::string, int> felt;                  // by the thumb, in this step
  std::map<std::string, std::string> movements;     // as in Look
  struct Analytics;
  std::shared_ptr<Analytics> analytics;
  engine::Json owned;
  std::map<std::string, int> steps;
};
