# Creates a zip file of each package, such as OUT/tienlen.zip of PACKAGES/tienlen/. A new zip file always differs from the
# old one, because it contains times, and apps download each changed file. So it is only created if the content has
# changed.
cmake_minimum_required(VERSION 3.25)
file(GLOB packages RELATIVE ${PACKAGES} ${PACKAGES}/*)
foreach(package ${packages})
  if(IS_DIRECTORY ${PACKAGES}/${package})
    file(GLOB_RECURSE files FOLLOW_SYMLINKS RELATIVE ${PACKAGES}/${package} ${PACKAGES}/${package}/*)
    set(content "")
    foreach(file ${files})
      file(SHA256 ${PACKAGES}/${package}/${file} digest)
      string(APPEND content "${digest} ${file}\n")
    endforeach()
    set(packed_content "")
    if(EXISTS ${OUT}/${package}.zip AND EXISTS ${OUT}/${package}.txt)
      file(READ ${OUT}/${package}.txt packed_content)
    endif()
    if(packed_content STREQUAL content)
      continue()
    endif()
    set(copy ${OUT}/${package})  # a copy with real files instead of links
    file(REMOVE_RECURSE ${copy})
    execute_process(COMMAND ${CMAKE_COMMAND} -E copy_directory ${PACKAGES}/${package} ${copy} COMMAND_ERROR_IS_FATAL ANY)
    execute_process(COMMAND ${CMAKE_COMMAND} -E tar cf ../${package}.zip --format=zip ${files}
      WORKING_DIRECTORY ${copy} COMMAND_ERROR_IS_FATAL ANY)
    file(REMOVE_RECURSE ${copy})
    file(WRITE ${OUT}/${package}.txt "${content}")
  endif()
endforeach()
