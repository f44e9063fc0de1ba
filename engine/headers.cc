// CMake precompiles engine/engine.h only for a target with a source file. This is that file.
