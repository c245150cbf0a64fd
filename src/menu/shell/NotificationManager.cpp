#include "menu/shell/NotificationManager.h"

#include <vector>

#include "engine/core/Guard.h"
#include "engine/core/Time.h"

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
  if (engine::Time::UnscaledNow() >= nextCheck) NotifCheckers();
}

void NotificationManager::NotifCheckers() {
  nextCheck = engine::Time::UnscaledNow() + 1;
  for (const Badge& each : Rows()) {
    engine::Guarded("a badge", [&each] { each.show(each.isLit()); });
  }
}
