#pragma once
#include <cstdint>
#include <string>

#include "engine/core/Map.h"

// A product of the store's catalogue.
class IBaseIAPProduct {
 public:
  virtual ~IBaseIAPProduct() = default;
  virtual engine::Map<std::string, uint32_t> GetItems() const = 0;  // counts by name; may be absent
  virtual engine::Map<std::string, std::string> GetProperties()
      const = 0;  // further values as JSON texts; may be absent
};
