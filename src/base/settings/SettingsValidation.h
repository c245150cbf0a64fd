#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Map.h"
#include "engine/data/Record.h"

namespace orvell {

// Marks of values that a build must supply.

class OrvellValidationAttribute : public engine::FieldMark {
 public:
  virtual bool IsValid(const engine::FieldInfo& field, const void* value) const = 0;
  virtual std::string FormatErrorMessage(const std::string& name) const = 0;
};

class Required final : public OrvellValidationAttribute {
 public:
  bool IsValid(const engine::FieldInfo& field, const void* value) const override;
  std::string FormatErrorMessage(const std::string& name) const override { return "The " + name + " is null."; }
};

// A text, or a text per platform of which the running platform's counts.
class RequiredText final : public OrvellValidationAttribute {
 public:
  bool IsValid(const engine::FieldInfo& field, const void* value) const override;
  std::string FormatErrorMessage(const std::string& name) const override {
    return "The " + name + " is empty or null.";
  }
};

class RequiredInt final : public OrvellValidationAttribute {
 public:
  explicit RequiredInt(std::optional<int> min = {}, std::optional<int> max = {}, bool canBeZero = false)
      : min(min), max(max), canBeZero(canBeZero) {}
  bool IsNumberValid(int number) const;
  bool IsValid(const engine::FieldInfo& field, const void* value) const override;
  std::string FormatErrorMessage(const std::string& name) const override {
    return "The " + name + " does not fit given conditions";
  }

 private:
  std::optional<int> min, max;
  bool canBeZero;
};

class OnlyIOS final : public engine::FieldMark {};

struct ValidationResult {
  engine::Map<std::string, std::vector<std::string>> Errors = engine::Map<std::string, std::vector<std::string>>::New();
  bool IsValid() const { return Errors.IsEmpty(); }
  void AddError(const std::string& name, const std::string& message) { Errors[name].push_back(message); }
};

class SettingsValidator {
 public:
  template <engine::Record T>
  static ValidationResult Validate(const T& object) {
    return ValidateInternal(T::Record(), &object);
  }
  static ValidationResult ValidateInternal(const engine::RecordInfo& record, const void* object);  // null: absent
};

}  // namespace orvell
