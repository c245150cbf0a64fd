#pragma once
#include <bit>
#include <concepts>
#include <memory>
#include <utility>

#include "audio/engine/nodes/ParameterKinds.h"
#include "engine/audio/AudioSource.h"
#include "engine/core/Curve.h"
#include "engine/core/Memory.h"
#include "engine/data/Record.h"

namespace quellon::audio {

// Both ends included. Data writes [0.9, 1.1], or one number for both ends.
struct Range {
  float LowerBound = 0, UpperBound = 0;

  Range() = default;
  Range(float lowerBound, float upperBound)
      : LowerBound(std::min(lowerBound, upperBound)), UpperBound(std::max(lowerBound, upperBound)) {}
  bool Contains(float value) const { return LowerBound <= value && value <= UpperBound; }
  float Clamp(float value) const { return value < LowerBound ? LowerBound : value > UpperBound ? UpperBound : value; }
  bool operator==(const Range&) const = default;
  Range operator+(const Range& other) const { return {LowerBound + other.LowerBound, UpperBound + other.UpperBound}; }
  Range operator*(const Range& other) const { return {LowerBound * other.LowerBound, UpperBound * other.UpperBound}; }
};

// How loud a sound is over its distance.
struct AudioRolloff {
  engine::AudioRolloffMode AudioRolloffMode = engine::AudioRolloffMode::Linear;
  engine::Curve CustomCurve;  // for the mode Custom
  bool operator==(const AudioRolloff& other) const;
  RECORD(AudioRolloff, AudioRolloffMode, CustomCurve)
};

// What changes with the distance besides the volume.
struct AudioSourceCurve {
  bool Disabled = false;  // the source keeps the curve that it has
  engine::Curve CustomCurve;
  bool operator==(const AudioSourceCurve& other) const;
  RECORD(AudioSourceCurve, Disabled, CustomCurve)
};

bool AreEqual(const engine::Curve& a, const engine::Curve& b);

using MixerGroup = std::shared_ptr<const engine::AudioMixerGroup>;

// Which sounds give way when a node has too many.
ENUM(LimitMode, DiscardNewest, DiscardOldest)

// How the values of a node and of those above it become one; see CombineParameters.
enum class CombineRule { Add, Multiply, ChildOverrides, ParentOverrides, DoNotCombine };

// What all parameters of a kind share. ParameterDefaults has them.
template <class T>
struct DefaultValues {
  ParameterKind Kind;
  T DefaultValue;   // where no node sets it
  T IdentityValue;  // what combining begins with
  CombineRule CombineFunction;
  const char* DisplayName;
  const char* Description;
  bool Enabled = false;  // whether new nodes set the parameter
};
struct FloatDefaults : DefaultValues<float> {
  Range AbsoluteRange;  // limits of combined and modified values
  Range CommonRange;    // for sliders
  float SnapSize = 0;   // their step; 0: none
};
struct RangeDefaults : DefaultValues<Range> {
  Range AbsoluteRange, CommonRange;
  float SnapSize = 0;
};
struct AudioSourceCurveDefaults : DefaultValues<AudioSourceCurve> {
  engine::AudioSourceCurveType CurveType;
};

// One parameter of one node. It counts only while it is enabled. The stored side is the designer's, the other one what
// play makes of it: that lasts until the node is copied or loaded again. A node has 76 of them and few that anybody
// ever set: the others hold no values, and read the defaults.
template <class T>
class AudioParameter {
 public:
  explicit AudioParameter(const DefaultValues<T>& defaults) : defaults(&defaults) {}
  AudioParameter(const AudioParameter& other)
      : defaults(other.defaults), own(other.own ? std::make_unique<Values>(*other.own) : nullptr) {}
  AudioParameter(AudioParameter&&) = default;
  AudioParameter& operator=(AudioParameter other) {
    defaults = other.defaults;
    own = std::move(other.own);
    return *this;
  }
  ~AudioParameter() = default;

  const T& Value() const { return own ? own->value : defaults->DefaultValue; }
  bool IsEnabled() const { return own ? own->isEnabled : defaults->Enabled; }
  const DefaultValues<T>& Defaults() const { return *defaults; }
  const T& StoredValue() const { return own && own->storedEnabled ? own->storedValue : defaults->DefaultValue; }
  bool IsStoredEnabled() const { return own ? own->storedEnabled : defaults->Enabled; }

  // Returns whether the run-time value changed.
  bool SetEnabled(bool enabled, bool runtimeOnly) {
    if (!own && enabled == defaults->Enabled) return false;
    if (!runtimeOnly) Own().storedEnabled = enabled;
    return std::exchange(Own().isEnabled, enabled) != enabled;
  }
  bool SetValue(const T& newValue, bool runtimeOnly) {
    if (!own && newValue == defaults->DefaultValue) return false;
    if (!runtimeOnly) Own().storedValue = newValue;
    if (newValue == Own().value) return false;
    Own().value = newValue;
    return true;
  }
  void Restart() {
    if (!own) return;
    own->value = own->storedValue;
    own->isEnabled = own->storedEnabled;
  }

 private:
  struct Values : engine::Pooled {
    explicit Values(const DefaultValues<T>& defaults)
        : value(defaults.DefaultValue),
          storedValue(defaults.DefaultValue),
          isEnabled(defaults.Enabled),
          storedEnabled(defaults.Enabled) {}
    T value, storedValue;
    bool isEnabled, storedEnabled;
  };
  Values& Own() {
    if (!own) own = std::make_unique<Values>(*defaults);
    return *own;
  }

  const DefaultValues<T>* defaults;
  std::unique_ptr<Values> own;  // null while nobody has set anything
};

void ReadJson(const engine::Json& from, Range& range);
void WriteJson(const Range& range, engine::Json& to);

// Data that names a parameter enables it; null takes that back.
template <class T>
void ReadJson(const engine::Json& from, AudioParameter<T>& parameter) {
  const bool isGiven = !engine::json::IsNull(from);
  T value = parameter.Defaults().IdentityValue;
  if (isGiven) ReadJson(from, value);
  parameter.SetValue(isGiven ? value : parameter.Defaults().DefaultValue, false);
  parameter.SetEnabled(isGiven, false);
}
template <class T>
void WriteJson(const AudioParameter<T>& parameter, engine::Json& to) {
  if (parameter.IsStoredEnabled()) WriteJson(parameter.StoredValue(), to);
}
template <class T>
void CopyValue(const AudioParameter<T>& from, AudioParameter<T>& to) {
  to = from;
  to.Restart();
}

// Combines the value of a node with the result of the nodes below it.
struct CombineParameters {
  // Returns true when nodes further up no longer count.
  template <class T>
  static bool Combine(T& combined, const AudioParameter<T>& parameter) {
    const CombineRule rule = parameter.Defaults().CombineFunction;
    if (!parameter.IsEnabled()) {
      if (rule == CombineRule::DoNotCombine) combined = parameter.Defaults().DefaultValue;
      return rule == CombineRule::DoNotCombine;
    }
    if constexpr (std::same_as<T, float> || std::same_as<T, Range>) {
      if (rule == CombineRule::Add) return combined = combined + parameter.Value(), false;
      if (rule == CombineRule::Multiply) return combined = combined * parameter.Value(), false;
    }
    combined = parameter.Value();
    return rule != CombineRule::ParentOverrides;
  }
};

}  // namespace quellon::audio
