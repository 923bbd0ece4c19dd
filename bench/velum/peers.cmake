# SFML draws the same pictures in the same run.
find_package(SFML 2.5 COMPONENTS graphics)
if(SFML_FOUND)
  target_link_libraries(velum_bench PRIVATE sfml-graphics)
  target_compile_definitions(velum_bench PRIVATE VARN_HAS_SFML)
endif()
