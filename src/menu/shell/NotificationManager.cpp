#include "menu/shell/NotificationManager.h"

#include <vector>

#include "engine/core/Guard.h"

COMPONENT(NotificationManager);

namespace {

std::vector<Badge>& Rows() {
  static std::vector<Badge> rows;
  return rows;
}

}  // namespace

bool NotificationManager::Add(const Badge& row) {
  Rows().push_back(row);
  return true;
}

void NotificationManager::Update() {
  if (second.HasPassed()) NotifCheckers();
}

void NotificationManager::NotifCheckers() {
  second.Restart();
  for (const Badge& each : Rows()) {
    engine::Guarded("a badge", [&each] { each.show(each.isLit()); });
  }
}
