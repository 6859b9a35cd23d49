# Takes the display typeface out of its npm package, in FOLDER, and puts it at FONT. Without a network the game is
# built all the same and writes its titles in Inter; the next build tries again.
file(COPY ${CMAKE_CURRENT_LIST_DIR}/package.json ${CMAKE_CURRENT_LIST_DIR}/package-lock.json DESTINATION ${FOLDER})
execute_process(
    COMMAND npm ci --ignore-scripts --no-audit --no-fund --prefer-offline --fetch-retries=0 --fetch-timeout=15000
    WORKING_DIRECTORY ${FOLDER} RESULT_VARIABLE failed OUTPUT_QUIET ERROR_QUIET)
set(package ${FOLDER}/node_modules/@fontsource/luckiest-guy/files)
if(failed OR NOT EXISTS ${package}/luckiest-guy-latin-400-normal.woff)
    message(NOTICE "The display typeface could not be fetched: titles are written in Inter for now.")
else()
    configure_file(${package}/luckiest-guy-latin-400-normal.woff ${FONT} COPYONLY)
    file(TOUCH ${FONT})
endif()
