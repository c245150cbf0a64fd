#pragma once

namespace orvell {

// Makes the publisher's services; they find each other when they need one another.
class OrvellBrennetInstaller {
 public:
  static void InstallBindings();
};

}  // namespace orvell
