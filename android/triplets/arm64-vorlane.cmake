set(VCPKG_TARGET_ARCHITECTURE arm64)
set(VCPKG_BUILD_TYPE release)
set(VCPKG_CMAKE_SYSTEM_NAME Android)
set(VCPKG_CMAKE_SYSTEM_VERSION 28)
set(VCPKG_MAKE_BUILD_TRIPLET "--host=aarch64-linux-android")
set(VCPKG_CMAKE_CONFIGURE_OPTIONS -DANDROID_ABI=arm64-v8a)
set(VCPKG_CRT_LINKAGE dynamic)
set(VCPKG_LIBRARY_LINKAGE static)
set(VCPKG_C_FLAGS -ffp-contract=off)    # Bullet must compute the same numbers as on a desktop
set(VCPKG_CXX_FLAGS -ffp-contract=off)
if(PORT STREQUAL "sdl2" OR PORT STREQUAL "curl")    # loaded at run time: SDL2 by Java, curl by the first web request
    set(VCPKG_LIBRARY_LINKAGE dynamic)
endif()
