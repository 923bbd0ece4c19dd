# Its players are those of the tests.
target_include_directories(server_bench PRIVATE ${PROJECT_SOURCE_DIR}/tests)
target_compile_definitions(server_bench PRIVATE VARN_VERSION="${PROJECT_VERSION}")
