# Toolchain for 32-bit x86 processors that have MMX and integer SSE, but no SSE2.
set(CMAKE_SYSTEM_NAME Linux)
set(CMAKE_SYSTEM_PROCESSOR i686)
set(CMAKE_C_FLAGS_INIT "-m32 -march=pentium3")
set(CMAKE_CXX_FLAGS_INIT "-m32 -march=pentium3")
set(CMAKE_CROSSCOMPILING_EMULATOR ${CMAKE_CURRENT_LIST_DIR}/run-without-sse2)
