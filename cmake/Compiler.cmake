# How the builds compile and link: quick from nothing, and quick after a change of one file.

add_compile_options(-Wall -Wextra -Wno-missing-field-initializers)
# Traces, failed tests and debuggers name the files of this checkout, whoever has compiled them.
add_compile_options(-ffile-prefix-map=${PROJECT_SOURCE_DIR}/= -ffile-prefix-map=${PROJECT_BINARY_DIR}=)
# With a precompiled header the standard library is warned of its own deprecated parts.
add_compile_options(-Wno-deprecated-declarations)
# Lines, but no variables: enough for traces and small enough to link in a moment.
set(CMAKE_CXX_FLAGS_RELEASE "-O2 -g1")
# A breakpoint on a function stops there, and not first in a table through which other libraries call it.
set(CMAKE_CXX_FLAGS_DEBUG "-g -fno-plt")
set(CMAKE_SHARED_LINKER_FLAGS_DEBUG -Wl,-Bsymbolic-functions)
# To look for frames that are used after their return as well would take longer to compile and to run.
string(JOIN " " CMAKE_CXX_FLAGS_SANITIZED -O1 -g1 -fno-omit-frame-pointer -fsanitize=address,undefined
       -fno-sanitize-recover=all -fno-sanitize=vptr -fsanitize-address-use-after-return=never)

find_program(LLD ld.lld)
if(LLD)
  add_link_options(-fuse-ld=lld)
endif()
find_program(CCACHE ccache)
if(CCACHE)
  # No path of the checkout goes into what is compiled, so that all checkouts of a machine share their results.
  set(CMAKE_CXX_COMPILER_LAUNCHER
      env CCACHE_BASEDIR=${PROJECT_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_DEPEND=1 CCACHE_PCH_EXTSUM=1
      CCACHE_SLOPPINESS=pch_defines,time_macros ${CCACHE})
  # CMake's own way to include a precompiled header would bring one.
  set(CMAKE_CXX_COMPILE_OPTIONS_USE_PCH -include-pch <PCH_FILE>)
endif()

if(BUILD_TESTING)
  # Each room is a shared library: the engine lies on the disk once, not once in every test program.
  set(BUILD_SHARED_LIBS ON)
  set(CMAKE_SHARED_LINKER_FLAGS -Wl,--no-undefined)
  # They share the sanitizers' own library too, which lies in a folder of the compiler's.
  execute_process(COMMAND ${CMAKE_CXX_COMPILER} -print-runtime-dir OUTPUT_VARIABLE runtime OUTPUT_STRIP_TRAILING_WHITESPACE)
  add_link_options(-shared-libsan LINKER:-rpath,${runtime})
  add_compile_options(-fPIC -fno-semantic-interposition -ftls-model=initial-exec)
endif()

# A precompiled header tells where and when it was made. The compiler cache knows it by what went into it instead: its
# headers, and the versions given here.
function(describe_precompiled_header target)
  get_target_property(headers ${target} PRECOMPILE_HEADERS)
  file(WRITE ${CMAKE_CURRENT_BINARY_DIR}/CMakeFiles/${target}.dir/cmake_pch.hxx.pch.sum "${headers};${ARGN}")
endfunction()

# The standard headers that most files use; each further one slows every file. Files still include what they need.
add_library(precompiled OBJECT src/precompiled.cpp)
target_precompile_headers(
  precompiled PRIVATE <algorithm> <array> <cmath> <cstdint> <deque> <functional> <map> <memory> <optional> <set> <span>
  <stdexcept> <string> <string_view> <unordered_map> <utility> <variant> <vector>)
describe_precompiled_header(precompiled ${CMAKE_CXX_COMPILER_VERSION})

option(UNITS "Compile several files at once" ON)
# Compiles the files of a folder as units of some 24 kB and more: their headers and templates are compiled once, and a
# changed file is still compiled in a moment. A name that is local to a file must therefore be the only one of its folder.
# CMake's own units hold whole paths, with which no checkout could use what another has compiled.
function(compile_in_units target)
  if(NOT UNITS)
    return()
  endif()
  get_target_property(sources ${target} SOURCES)
  foreach(source IN LISTS sources)
    get_source_file_property(alone ${source} SKIP_UNITY_BUILD_INCLUSION)
    if(alone)
      list(APPEND units ${source})
      continue()
    endif()
    file(SIZE ${source} size)
    cmake_path(RELATIVE_PATH source BASE_DIRECTORY ${PROJECT_SOURCE_DIR})
    cmake_path(GET source PARENT_PATH folder)
    math(EXPR number "0${size_${folder}} / 24000")
    math(EXPR size_${folder} "0${size_${folder}} + ${size}")
    set(unit ${CMAKE_CURRENT_BINARY_DIR}/units/${folder}/${number}.cpp)
    list(APPEND units ${unit})
    string(APPEND text_${unit} "#include \"${source}\"\n")
  endforeach()
  list(REMOVE_DUPLICATES units)
  foreach(unit IN LISTS units)
    if(text_${unit})
      file(CONFIGURE OUTPUT ${unit} CONTENT "${text_${unit}}")
    endif()
  endforeach()
  set_target_properties(${target} PROPERTIES SOURCES "${units}")
  target_compile_options(${target} PRIVATE "SHELL:-iquote \"${PROJECT_SOURCE_DIR}\"")
endfunction()

# A library of every source in and below a folder, but for a main.cpp.
function(add_folder_library name folder)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folder}/*.cpp)
  list(FILTER sources EXCLUDE REGEX "/main\\.cpp$")
  if(NOT sources)
    return()
  endif()
  add_library(${name} ${sources})
  compile_in_units(${name})
  target_precompile_headers(${name} REUSE_FROM precompiled)
  # A changed library is all that is linked anew; those that call it find it when they start.
  set_target_properties(${name} PROPERTIES DEFINE_SYMBOL "" LINK_DEPENDS_NO_SHARED ON)
endfunction()
