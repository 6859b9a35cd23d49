# Headers that nearly every source file includes, precompiled: a full build takes a quarter less time. Source files must
# still include what they use, for builds with CMAKE_DISABLE_PRECOMPILE_HEADERS.
file(WRITE ${CMAKE_BINARY_DIR}/common_headers.cpp "")
add_library(common_headers OBJECT ${CMAKE_BINARY_DIR}/common_headers.cpp)
target_link_libraries(common_headers PRIVATE fmt::fmt glm::glm)
target_precompile_headers(common_headers PRIVATE <algorithm> <array> <chrono> <cmath> <coroutine> <cstdint> <deque>
    <filesystem> <fstream> <functional> <future> <map> <memory> <mutex> <optional> <ranges> <set> <span> <sstream>
    <string> <string_view> <thread> <tuple> <unordered_map> <utility> <variant> <vector> <glm/glm.hpp>
    <glm/gtc/quaternion.hpp> <fmt/format.h>)
# Without timestamps, the result is the same after each build, so ccache finds what was compiled with it.
target_compile_options(common_headers PRIVATE "SHELL:-Xclang -fno-pch-timestamp")

# room(NAME LINKS ...): a static library from all source files in src/NAME.
function(room name)
    cmake_parse_arguments(ARG "" "" "LINKS" ${ARGN})
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/${name}/*.cpp)
    if(sources)
        add_library(${name} STATIC ${sources})
        target_link_libraries(${name} PUBLIC ${ARG_LINKS})
        target_precompile_headers(${name} REUSE_FROM common_headers)
        set_property(GLOBAL APPEND PROPERTY rooms ${name})
    else()
        add_library(${name} INTERFACE)
        target_link_libraries(${name} INTERFACE ${ARG_LINKS})
    endif()
endfunction()

# program(NAME FOLDER LINKS ...): an executable from all source files in FOLDER; nothing when the folder is empty.
function(program name folder)
    cmake_parse_arguments(ARG "" "" "LINKS" ${ARGN})
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${folder}/*.cpp)
    if(sources)
        add_executable(${name} ${sources})
        target_link_libraries(${name} PRIVATE ${ARG_LINKS})
        target_precompile_headers(${name} REUSE_FROM common_headers)
    endif()
endfunction()

# library(NAME FOLDER LINKS ...): a shared library that a program loads with dlopen.
function(library name folder)
    cmake_parse_arguments(ARG "" "" "LINKS" ${ARGN})
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${folder}/*.cpp)
    add_library(${name} MODULE ${sources})
    target_link_libraries(${name} PRIVATE ${ARG_LINKS})
    target_precompile_headers(${name} REUSE_FROM common_headers)
    if(NOT ANDROID)     # there, Java finds some functions by name
        target_link_options(${name} PRIVATE LINKER:--exclude-libs,ALL)   # hides the symbols of the rooms
    endif()
endfunction()
