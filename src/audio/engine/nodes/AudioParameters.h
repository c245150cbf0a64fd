#pragma once
#include <array>
#include <string>
#include <type_traits>
#include <variant>

#include "audio/engine/nodes/AudioParameter.h"

namespace quellon::audio {

using AnyParameter =
    std::variant<AudioParameter<std::string>, AudioParameter<float>, AudioParameter<Range>, AudioParameter<bool>,
                 AudioParameter<int>, AudioParameter<AudioRolloff>, AudioParameter<AudioSourceCurve>,
                 AudioParameter<MixerGroup>, AudioParameter<LimitMode>>;

// The table of all kinds of parameters: what a node has that nobody edited, and how values combine.
class ParameterDefaults {
 public:
  static const FloatDefaults& Of(FloatParameter parameter);
  static const RangeDefaults& Of(RangeParameter parameter);
  static const std::array<AnyParameter, kParameterKinds>& Fresh();  // one of each kind, with default values
};

// The type of the values that an enumeration of parameters stands for.
template <class Parameter>
struct ValueOf;
template <>
struct ValueOf<FloatParameter> : std::type_identity<float> {};
template <>
struct ValueOf<RangeParameter> : std::type_identity<Range> {};
template <>
struct ValueOf<BoolParameter> : std::type_identity<bool> {};
template <>
struct ValueOf<IntParameter> : std::type_identity<int> {};
template <>
struct ValueOf<StringParameter> : std::type_identity<std::string> {};

// All parameters of a node. Data gives those that count under the names of their kinds.
class AudioParameters {
 public:
  AudioParameters() : all(ParameterDefaults::Fresh()) {}

  AnyParameter& Of(ParameterKind kind) { return all[static_cast<size_t>(kind)]; }
  const AnyParameter& Of(ParameterKind kind) const { return all[static_cast<size_t>(kind)]; }
  template <class T>
  AudioParameter<T>& Of(ParameterKind kind) {
    return std::get<AudioParameter<T>>(Of(kind));
  }
  template <class T>
  const AudioParameter<T>& Of(ParameterKind kind) const {
    return std::get<AudioParameter<T>>(Of(kind));
  }
  template <class Parameter>
  auto& Of(Parameter parameter) {
    return Of<typename ValueOf<Parameter>::type>(static_cast<ParameterKind>(parameter));
  }
  template <class Parameter>
  const auto& Of(Parameter parameter) const {
    return Of<typename ValueOf<Parameter>::type>(static_cast<ParameterKind>(parameter));
  }

  static const engine::RecordInfo& Record();

 private:
  std::array<AnyParameter, kParameterKinds> all;
};

}  // namespace quellon::audio
