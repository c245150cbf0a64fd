#pragma once
#include <memory>
#include <vector>

#include "audio/engine/nodes/AudioParameters.h"

namespace quellon::audio {

class AudioNode;
class ParameterModifier;

// One parameter of a node whatever its type is, for tools that copy and paste. That of a node itself is valid as long
// as the node, copies stand alone.
class NodeParameter {
 public:
  NodeParameter(ParameterKind kind, std::shared_ptr<AnyParameter> instance)
      : Kind(kind), ParameterInstance(std::move(instance)) {}

  ParameterKind Kind;
  std::shared_ptr<AnyParameter> ParameterInstance;
  std::vector<std::shared_ptr<ParameterModifier>> ParameterModifiers;  // filled only in copies

  NodeParameter GetCopy(AudioNode& sourceNode) const;          // with its run-time values
  NodeParameter GetCombinedCopy(AudioNode& sourceNode) const;  // with the values of the nodes above applied
  void Paste(AudioNode& targetNode, const NodeParameter& pasted);

 private:
  NodeParameter CopyWithModifiers(AudioNode& sourceNode) const;
};

}  // namespace quellon::audio
