# The records are made from the schema, here and now: whoever includes wire/ChatMessages.h finds it.
set(generated ${PROJECT_BINARY_DIR}/generated)
set(schema ${CMAKE_CURRENT_LIST_DIR}/varn.proto)
set(generator ${CMAKE_CURRENT_LIST_DIR}/records.py)
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${schema} ${generator})
execute_process(COMMAND ${Python3_EXECUTABLE} ${generator} ${schema} ${generated}/wire COMMAND_ERROR_IS_FATAL ANY)

target_sources(varn_wire PRIVATE ${generated}/wire/Messages.cpp)
target_include_directories(varn_wire PUBLIC ${generated})
