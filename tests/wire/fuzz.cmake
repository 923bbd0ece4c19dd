# Decoder and frame codecs against made-up input. libFuzzer belongs to clang, so clang builds this one program, whatever
# builds the rest. The test is short; for a long run by hand: build-test/wire_fuzz -max_total_time=3600 <folder for finds>
find_program(clang clang++ REQUIRED)
set(fuzzed ${PROJECT_SOURCE_DIR}/tests/wire/Fuzz.cpp ${generated}/wire/Messages.cpp)
foreach(source wire/Decoder wire/Encoder wire/TextForm net/FrameCodecs base/Text)
  list(APPEND fuzzed ${PROJECT_SOURCE_DIR}/src/${source}.cpp)
endforeach()
file(GLOB fuzzed_headers CONFIGURE_DEPENDS src/wire/*.h src/net/FrameCodecs.h)
add_custom_command(OUTPUT wire_fuzz
  COMMAND ${clang} -std=c++20 -O1 -g -fsanitize=fuzzer,address,undefined -fno-sanitize-recover=undefined
    -I${PROJECT_SOURCE_DIR}/src -I${generated} ${fuzzed} ${icu_LDFLAGS} -o wire_fuzz
  DEPENDS ${fuzzed} ${fuzzed_headers} COMMENT "Building wire_fuzz" VERBATIM)
add_custom_target(fuzz ALL DEPENDS wire_fuzz)
add_test(NAME wire_fuzz COMMAND wire_fuzz -runs=100000 -max_len=1024 -seed=1 -timeout=5 -verbosity=0)
