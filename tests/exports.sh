#!/bin/bash
# Fails unless the functions that the header declares are all that a library shows to a linker. Usage: exports.sh
# LIBRARY HEADER

declared() { cc -E -P "$1" | sed -nE '/^#/d; s/.*[ *]([A-Za-z0-9_]+)\(.*/\1/p' | sort; }
# Sanitizers may add names of their own.
exported() { nm --extern-only --defined-only "$1" | awk 'NF == 3 && !/___asan_/ { print $3 }' | sort; }

diff <(declared "$2") <(exported "$1")
