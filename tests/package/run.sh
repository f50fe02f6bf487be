#!/bin/sh
# Installs the library from a build folder into a new place, and builds and runs programs that use it from there.
# EMULATOR runs those for other processors. Usage: run.sh BUILD_FOLDER
set -e
programs=$(dirname "$0")
new=$(mktemp -d)
trap 'rm -rf "$new"' EXIT
run() { ${EMULATOR:+"$EMULATOR"} "$1"; }
cmake --install "$1" --prefix "$new/installed"

echo "With CMake"
cmake -S "$programs" -B "$new/build" -DCMAKE_PREFIX_PATH="$new/installed"
cmake --build "$new/build"
run "$new/build/c_program"
run "$new/build/cpp_program"

echo "With pkg-config"
PKG_CONFIG_PATH=$(dirname "$(find "$new/installed" -name ppl.pc)")
export PKG_CONFIG_PATH
LD_LIBRARY_PATH=$(pkg-config --variable=libdir ppl)
export LD_LIBRARY_PATH
$CC $CFLAGS "$programs/program.c" $(pkg-config --cflags --libs ppl) -o "$new/c_program"
$CXX $CXXFLAGS "$programs/program.cpp" $(pkg-config --cflags --libs ppl) -o "$new/cpp_program"
run "$new/c_program"
run "$new/cpp_program"
