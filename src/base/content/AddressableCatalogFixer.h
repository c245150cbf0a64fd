#pragma once
#include "engine/core/Component.h"

// At the first start of a new version, the catalogue that came with it takes the place of any older one.
class AddressableCatalogFixer final : public engine::Component {
 public:
  void Awake() override { Repair(); }
  static void Repair();
};
