#pragma once
#include "run/combat/ContactReporter.h"

// Contact behaviours of attacks. These belong to the hero's attacks.

// An attack that hits each enemy once, as they touch: bolts, explosions. One that lasts for a moment hits only in the
// first half of it: how many frames it exists, and which enemies run into it meanwhile, depends on the device.
class ProjectileGO final : public ContactReporter {
 public:
  void OnEnable() override;
  void OnTriggerEnter(const engine::Contact& contact) override;
  bool isChild = false;  // the entity belongs to the parent of this object
  RECORD(ProjectileGO, isChild)

 private:
  float begin = 0;
};

// An attack that hits all enemies that stay in it.
class TriggerStayGO final : public ContactReporter {
 public:
  void OnTriggerStay(const engine::Contact& contact) override;
  bool isChild = false;
  RECORD(TriggerStayGO, isChild)
};

// An attack that hits all enemies that stay in it, and tells when the hero himself stands in it.
class TriggerStayGOBoth final : public ContactReporter {
 public:
  void OnTriggerStay(const engine::Contact& contact) override;
  RECORD(TriggerStayGOBoth)
};

// An attack that hits at its rim only.
class FireCircleTriggerStayGO final : public ContactReporter {
 public:
  void OnTriggerStay(const engine::Contact& contact) override;
  RECORD(FireCircleTriggerStayGO)
};

// These belong to enemies' attacks. Some bounce off the cage around a boss.

class EnemyProjectileGO final : public ContactReporter {
 public:
  void OnTriggerEnter(const engine::Contact& contact) override;
  RECORD(EnemyProjectileGO)
};

class EnemyTriggerStayGO final : public ContactReporter {
 public:
  void OnTriggerEnter(const engine::Contact& contact) override;
  void OnTriggerStay(const engine::Contact& contact) override;
  RECORD(EnemyTriggerStayGO)
};
