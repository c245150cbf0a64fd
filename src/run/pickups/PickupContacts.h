#pragma once
#include "run/combat/ContactReporter.h"

// Pickups and boxes act as soon as they are touched, without a hit.

// Gems and other things to be gathered fly to the hero.
class XPGO final : public ContactReporter {
 public:
  void OnTriggerEnter(const engine::Contact& contact) override;
  RECORD(XPGO)
};

// A chest, which the hero has to run into.
class ChestGO final : public ContactReporter {
 public:
  void OnCollisionEnter(const engine::Contact& contact) override;
  RECORD(ChestGO)
};

// A box, which breaks at the first hit.
class ContainerGO final : public ContactReporter {
 public:
  void OnTriggerEnter(const engine::Contact& contact) override;
  RECORD(ContainerGO)
};

// An altar, which calls its boss while the hero stays on it.
class StayContainerGO final : public ContactReporter {
 public:
  void OnTriggerEnter(const engine::Contact& contact) override;
  void OnTriggerExit(const engine::Contact& contact) override;
  RECORD(StayContainerGO)
};
