# Outside libraries, each under one short name that module() takes behind LIBS.
find_package(PkgConfig REQUIRED)
find_package(Threads REQUIRED)
find_package(GTest REQUIRED)
find_package(benchmark REQUIRED)
find_package(Boost 1.81 REQUIRED)

function(outside name)
  add_library(lib_${name} INTERFACE)
  target_link_libraries(lib_${name} INTERFACE ${ARGN})
endfunction()

function(outside_pkg name)
  pkg_check_modules(${name} REQUIRED IMPORTED_TARGET ${ARGN})
  outside(${name} PkgConfig::${name})
endfunction()

outside(boost Boost::headers Threads::Threads)  # Asio, Beast, JSON (built from its headers), Describe
outside_pkg(icu icu-uc icu-i18n)
outside_pkg(openssl openssl)
outside_pkg(curl libcurl)
outside_pkg(bullet bullet)
outside_pkg(sdl sdl2)
set_property(TARGET PkgConfig::sdl PROPERTY INTERFACE_COMPILE_OPTIONS "")  # or no precompiled headers
outside_pkg(pulse libpulse)
set_property(TARGET PkgConfig::pulse PROPERTY INTERFACE_COMPILE_OPTIONS "")  # likewise
outside_pkg(gles egl glesv2)
outside_pkg(openxr openxr)
outside_pkg(freetype freetype2)
outside_pkg(fontconfig fontconfig)
outside_pkg(harfbuzz harfbuzz)
outside_pkg(fribidi fribidi)
outside_pkg(sndfile sndfile)
outside_pkg(opus opus)
outside_pkg(webrtc webrtc-audio-processing)
set_property(TARGET PkgConfig::webrtc PROPERTY INTERFACE_COMPILE_OPTIONS "")  # likewise
outside_pkg(espeak espeak-ng)
outside_pkg(stb stb)
outside_pkg(jpeg libjpeg)
outside_pkg(gltf tinygltf)
outside_pkg(xcb xcb)
outside_pkg(x11 x11)
outside_pkg(ffmpeg libavformat libavcodec libswscale libswresample libavutil)
