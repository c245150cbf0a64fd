#pragma once
#include "engine/core/Component.h"

// A sign that something waits: whom to ask, and whom to tell.
struct Badge {
  bool (*isLit)();
  void (*show)(bool isLit);
};

// Asks for all of them once a second.
class NotificationManager final : public engine::Component {
 public:
  static bool Add(const Badge& row);  // see BADGE

  void NotifCheckers();  // at once

  void Start() override { NotifCheckers(); }
  void Update() override;

 private:
  double nextCheck = 0;
};

// In the .cpp of whoever has news: BADGE(Mail, &HasNews, &ShowDot);
#define BADGE(name, isLit, show) \
  [[maybe_unused]] static const bool badge##name = NotificationManager::Add({isLit, show})
