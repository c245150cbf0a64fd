#pragma once

namespace orvell {

class OrvellFrameworkSettings;

// The framework's side of the program.
class OrvellFramework {
 public:
  static void UseShippedSettings();            // of assets/settings/framework
  static OrvellFrameworkSettings& Settings();  // the one there is, for the whole process
  static bool HasInternetReachability();       // whether the services can be asked; written in partners/
};

}  // namespace orvell
