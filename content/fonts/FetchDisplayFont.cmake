# Takes the display typeface out of its npm package, in PACKAGES, and puts it into FONTS: one file for the usual letters,
# one for rarer ones. Without a network the game is built all the same and writes its titles in Inter; the next build
# tries again.
file(COPY ${CMAKE_CURRENT_LIST_DIR}/package.json ${CMAKE_CURRENT_LIST_DIR}/package-lock.json DESTINATION ${PACKAGES})
execute_process(
    COMMAND npm ci --ignore-scripts --no-audit --no-fund --prefer-offline --fetch-retries=0 --fetch-timeout=15000
    WORKING_DIRECTORY ${PACKAGES} RESULT_VARIABLE failed OUTPUT_QUIET ERROR_QUIET)
if(failed)
    message(NOTICE "The display typeface could not be fetched: titles are written in Inter for now.")
    return()
endif()
foreach(letters latin-ext latin)
    set(font luckiest-guy-${letters}-400-normal.woff)
    file(COPY_FILE ${PACKAGES}/node_modules/@fontsource/luckiest-guy/files/${font} ${FONTS}/${font})
    file(TOUCH ${FONTS}/${font})
endforeach()
