# Copies the title font from its npm package, installed in PACKAGES, to FONTS: one file for common letters, one for rarer
# ones. Without a network, the build succeeds and titles use Inter; the next build tries again.
file(COPY ${CMAKE_CURRENT_LIST_DIR}/package.json ${CMAKE_CURRENT_LIST_DIR}/package-lock.json DESTINATION ${PACKAGES})
execute_process(
    COMMAND npm ci --ignore-scripts --no-audit --no-fund --prefer-offline --fetch-retries=0 --fetch-timeout=15000
    WORKING_DIRECTORY ${PACKAGES} RESULT_VARIABLE failed OUTPUT_QUIET ERROR_QUIET)
if(failed)
    message(NOTICE "The title font could not be downloaded: titles use Inter for now.")
    return()
endif()
foreach(letters latin-ext latin)
    set(font luckiest-guy-${letters}-400-normal.woff)
    file(COPY_FILE ${PACKAGES}/node_modules/@fontsource/luckiest-guy/files/${font} ${FONTS}/${font})
    file(TOUCH ${FONTS}/${font})
endforeach()
