// Empty: CMake requires a source even for targets that need none, such as the precompiled header.
