# What every target is built with, and one function each for a folder of sources and a folder of tests.

add_library(tarnweld_settings INTERFACE)
target_include_directories(tarnweld_settings INTERFACE ${PROJECT_SOURCE_DIR})
# CMAKE_COMPILE_WARNING_AS_ERROR makes errors of them. g++ 12 raises -Wrestrict falsely at -O3; clang calls parts of
# g++'s own library deprecated.
target_compile_options(tarnweld_settings INTERFACE -Wall -Wextra -Wformat-security
    $<IF:$<C_COMPILER_ID:Clang>,-Wno-deprecated-declarations,-Wno-restrict>
    -fno-semantic-interposition)
target_link_libraries(tarnweld_settings INTERFACE Threads::Threads ZLIB::ZLIB LibXml2::LibXml2 PkgConfig::GCRYPT
    PkgConfig::DEFLATE ${CMAKE_DL_LIBS})
if(TARNWELD_SANITIZE)
    target_compile_options(tarnweld_settings INTERFACE -fsanitize=address,undefined -fno-sanitize-recover=undefined
        -fno-omit-frame-pointer -g1)
    target_compile_definitions(tarnweld_settings INTERFACE _GLIBCXX_ASSERTIONS)
    target_link_options(tarnweld_settings INTERFACE -fsanitize=address,undefined)
endif()
if(TARNWELD_FUZZ)
    target_compile_options(tarnweld_settings INTERFACE -fsanitize=fuzzer-no-link -fno-sanitize-coverage=trace-cmp)
endif()

# The sources of the calling folder become the archive NAME, which the shared library and the tests link.
function(tarnweld_folder name)
    file(GLOB sources CONFIGURE_DEPENDS *.cpp)
    if(NOT sources)
        return()
    endif()
    add_library(${name} STATIC ${sources})
    target_link_libraries(${name} PRIVATE tarnweld_settings)
    set_property(GLOBAL APPEND PROPERTY TARNWELD_ARCHIVES ${name})
endfunction()

# The tests of the calling folder become the program NAME.
function(tarnweld_tests name)
    file(GLOB sources CONFIGURE_DEPENDS *_test.cpp)
    if(NOT sources)
        return()
    endif()
    add_executable(${name} ${sources})
    get_property(archives GLOBAL PROPERTY TARNWELD_ARCHIVES)
    target_link_libraries(${name} PRIVATE "$<LINK_GROUP:RESCAN,${archives}>" tarnweld_settings GTest::gtest GTest::gtest_main)
    # g++ 12 raises these falsely at -O3, where texts are joined.
    target_compile_options(${name} PRIVATE $<$<CXX_COMPILER_ID:GNU>:-Wno-stringop-overflow> -Wno-array-bounds)
    target_precompile_headers(${name} REUSE_FROM precompiled_tests)
    # The precompiled header serves only programs built with the very flags that it was built with.
    set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/tests
        POSITION_INDEPENDENT_CODE OFF)
    add_test(NAME ${name} COMMAND ${name})
    set_tests_properties(${name} PROPERTIES TIMEOUT 1200)
endfunction()

# Tells one test source where the project's sources are: TARNWELD_SOURCE_DIR.
function(tarnweld_source_dir source)
    set_source_files_properties(${source} PROPERTIES SKIP_PRECOMPILE_HEADERS ON
        COMPILE_DEFINITIONS TARNWELD_SOURCE_DIR="${PROJECT_SOURCE_DIR}")
endfunction()
