# Makes OUT/tienlen.zip of PACKAGES/tienlen/, and so on for every package.
cmake_minimum_required(VERSION 3.25)
file(REMOVE_RECURSE ${OUT})
file(GLOB packages RELATIVE ${PACKAGES} ${PACKAGES}/*)
foreach(package ${packages})
  if(IS_DIRECTORY ${PACKAGES}/${package})
    set(copy ${OUT}/${package})  # with files in place of links
    execute_process(COMMAND ${CMAKE_COMMAND} -E copy_directory ${PACKAGES}/${package} ${copy} COMMAND_ERROR_IS_FATAL ANY)
    file(GLOB_RECURSE files RELATIVE ${copy} ${copy}/*)
    execute_process(COMMAND ${CMAKE_COMMAND} -E tar cf ../${package}.zip --format=zip ${files}
      WORKING_DIRECTORY ${copy} COMMAND_ERROR_IS_FATAL ANY)
    file(REMOVE_RECURSE ${copy})
  endif()
endforeach()
