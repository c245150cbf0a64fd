#pragma once

class OrvellFrameworkSettings;

// The framework's side of the program.
class OrvellFramework {
 public:
  static OrvellFrameworkSettings& Settings();  // the one there is, for the whole process
};
