# The benchmark also draws, with the game's own art. city_look saves pictures of the city for human eyes.
target_include_directories(city_bench PRIVATE ${PROJECT_SOURCE_DIR}/tests)
target_link_libraries(city_bench PRIVATE varn_moraki_render GTest::gtest)

add_executable(city_look ${PROJECT_SOURCE_DIR}/tests/city/Look.cpp)
target_include_directories(city_look PRIVATE ${PROJECT_SOURCE_DIR}/tests)
target_link_libraries(city_look PRIVATE varn_city varn_moraki_render varn_services varn_source_folder GTest::gtest)
