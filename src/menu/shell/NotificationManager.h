#pragma once
#include "base/time/EverySecond.h"
#include "engine/core/Component.h"

// A badge that says that something waits: when to show it, and where.
struct Badge {
  bool (*isLit)();
  void (*show)(bool isLit);
};

// Asks all badges once a second whether they are lit.
class NotificationManager final : public engine::Component {
 public:
  static bool Add(const Badge& row);  // see BADGE

  void NotifCheckers();  // checks all badges at once

  void Start() override { NotifCheckers(); }
  void Update() override;

 private:
  EverySecond second;
};

// In the .cpp of whoever has news: BADGE(Mail, &HasNews, &ShowDot);
#define BADGE(name, isLit, show) \
  [[maybe_unused]] static const bool badge##name = NotificationManager::Add({isLit, show})
