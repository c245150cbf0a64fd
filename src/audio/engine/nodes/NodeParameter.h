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
  std::vector<std::shared_ptr<ParameterModifier>> ParameterModifiers;  // only of copies

  NodeParameter GetCopy(AudioNode& sourceNode) const;          // as it is while playing
  NodeParameter GetCombinedCopy(AudioNode& sourceNode) const;  // with what the nodes above say
  void Paste(AudioNode& targetNode, const NodeParameter& pasted);

 private:
  NodeParameter CopyWithModifiers(AudioNode& sourceNode) const;
};

}  // namespace quellon::audio
