#pragma once
#include <functional>
#include <string>

#include "engine/core/Component.h"
#include "engine/data/Date.h"
#include "engine/data/Record.h"
#include "engine/ui/Text.h"

// A text that counts down to a date, by the clock of ServerTimeController. `kit/clock` has one:
//   timer->Initialize(deal.end, [this] { Close(); });
class UITimer final : public engine::Component {
 public:
  engine::Ref<engine::Text> text;
  std::string key;        // of a sentence around the time: "New quests in {0}"; empty: the time alone
  bool isLong = false;    // down to seconds; else the time's two largest parts
  int RemainingTime = 0;  // seconds, as the text tells them

  static int SecondsUntil(engine::DateTime end);  // 0: it has passed

  // `onComplete` is called once, as soon as the time has ended and the timer is seen.
  void Initialize(engine::DateTime expireTime, std::function<void()> onComplete = {});
  void Stop();          // the end calls nobody any more
  bool IsOver() const;  // also of a hidden or stopped timer: a popup that waits for its turn asks before it opens

  void Update() override;
  RECORD(UITimer, text, key, isLong)

 private:
  void Tell();
  void Fit();

  engine::DateTime end;
  std::function<void()> onComplete;
  bool isCounting = false;
  float fitted = 0;  // the width of the words that the text's box was made for
};
