#pragma once

namespace orvell {

// Creates the publisher's services.
class OrvellBrennetInstaller {
 public:
  static void InstallBindings();
};

}  // namespace orvell
