// Carries the precompiled headers, which CMakeLists.txt lists.
