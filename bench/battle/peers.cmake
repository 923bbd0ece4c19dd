target_include_directories(battle_bench PRIVATE ${PROJECT_SOURCE_DIR}/tests)
target_link_libraries(battle_bench PRIVATE varn_moraki_render varn_services GTest::gtest)

# Saves pictures of a battle for human eyes.
add_executable(battle_look ${PROJECT_SOURCE_DIR}/tests/battle/Look.cpp)
target_include_directories(battle_look PRIVATE ${PROJECT_SOURCE_DIR}/tests)
target_link_libraries(battle_look PRIVATE varn_battle varn_moraki_render varn_services varn_source_folder GTest::gtest)

# Shows how strong everybody is, for whoever tunes the game.
add_executable(battle_balance battle/balance/Balance.cpp)
target_link_libraries(battle_balance PRIVATE varn_server varn_battle varn_source_folder)
