# Language, warnings, sanitizers and the tools that keep builds quick.

set(CMAKE_CXX_STANDARD 17)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_BUILD_RPATH_USE_ORIGIN ON)
set(CMAKE_LINK_DEPENDS_NO_SHARED ON)

add_compile_options(-Wall -Wextra -Werror -g1 -fno-omit-frame-pointer)

set(VELMO_SANITIZER "" CACHE STRING "address, thread, fuzzer or nothing")
if(VELMO_SANITIZER STREQUAL "address")
    add_compile_options(-O1 -fsanitize=address,undefined -fno-sanitize-recover=undefined -Wno-maybe-uninitialized)
    add_link_options(-fsanitize=address,undefined)
elseif(VELMO_SANITIZER STREQUAL "thread")
    add_compile_options(-O1 -fsanitize=thread -Wno-tsan)
    add_link_options(-fsanitize=thread)
elseif(VELMO_SANITIZER STREQUAL "fuzzer")
    add_compile_options(-O1 -fsanitize=address,undefined,fuzzer-no-link -fno-sanitize-recover=undefined -w)
    add_compile_definitions(__SANITIZE_ADDRESS__) # As GCC does by itself.
    add_link_options(-fsanitize=address,undefined)
else()
    add_compile_options(-O2)
endif()

find_program(CCACHE ccache)
if(CCACHE)
    # Paths relative to the checkout let several checkouts share one cache.
    set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_BASEDIR=${PROJECT_SOURCE_DIR} CCACHE_NOHASHDIR=1 ${CCACHE})
endif()

find_program(MOLD mold)
if(MOLD)
    # With code and data on one page, mold 1.10 protects a page that isn't there when the code ends within its
    # last bytes, and the program can't start.
    add_link_options(-fuse-ld=mold -Wl,-z,separate-code)
endif()
