#include "base/settings/SettingsValidation.h"

#include "base/settings/SettingsTypes.h"
#include "engine/data/Json.h"

using namespace engine;

namespace orvell {

namespace {

Json ValueOf(const FieldInfo& field, const void* value) {
  Json json;
  field.type->write(value, json);
  return json;
}

bool HasMarks(const FieldInfo& field) { return field.Find<OrvellValidationAttribute>(); }

}  // namespace

bool Required::IsValid(const FieldInfo& field, const void* value) const { return !ValueOf(field, value).IsNull(); }

bool RequiredText::IsValid(const FieldInfo& field, const void* value) const {
  if (field.type == &TypeOf<OrvellPlatformSpecificString>()) {
    return !static_cast<const OrvellPlatformSpecificString*>(value)->Value().value_or("").empty();
  }
  const Json json = ValueOf(field, value);
  return json.IsText() && !json.AsText().empty();
}

bool RequiredInt::IsNumberValid(int number) const {
  return (!min || number >= *min) && (!max || number <= *max) && (number != 0 || canBeZero);
}

bool RequiredInt::IsValid(const FieldInfo& field, const void* value) const {
  return field.type->kind == ValueType::Kind::Whole && IsNumberValid(*static_cast<const int*>(value));
}

ValidationResult SettingsValidator::ValidateInternal(const RecordInfo& record, const void* object) {
  ValidationResult result;
  if (!object) {
    result.AddError("Object Validation", "Object is null.");
    return result;
  }
  for (const FieldInfo& field : record.Fields()) {
    if (!HasMarks(field)) continue;
    const void* value = field.In(object);
    for (const std::shared_ptr<const FieldMark>& mark : field.marks) {
      const auto* check = dynamic_cast<const OrvellValidationAttribute*>(mark.get());
      if (check && !field.Find<OnlyIOS>() && !check->IsValid(field, value)) {
        result.AddError(record.Name(), check->FormatErrorMessage(field.name));
      }
    }
    // Also checks the members of a record, and reports an absent value.
    ValidationResult inner;
    if (field.type->record) {
      inner = ValidateInternal(*field.type->record(), value);
    } else if (ValueOf(field, value).IsNull()) {
      inner = ValidateInternal(record, nullptr);
    }
    for (const auto& [name, messages] : inner.Errors) {
      for (const std::string& message : messages) result.AddError(name, message);
    }
  }
  return result;
}

}  // namespace orvell
