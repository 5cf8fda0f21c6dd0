# `cmake --install build/release --prefix PREFIX`: for everybody with /usr, for oneself with ~/.local.

# After an installation with sudo these belong to root, and nobody else could write them anew.
set(desktop_entry ${PROJECT_BINARY_DIR}/vesk-player.desktop)
install(CODE "file(REMOVE \"${desktop_entry}\" \"${PROJECT_BINARY_DIR}/install_manifest.txt\")")

install(TARGETS vesk_player_Standalone vesk-archive vesk-browser vesk-host RUNTIME DESTINATION bin)

# Hosts look for a user's own plug-ins in ~/.lv2.
install(CODE [[
    set(plugins lib/lv2)
    if(CMAKE_INSTALL_PREFIX MATCHES "/\\.local/?$")
        set(plugins ../.lv2)
    endif()]])
install(DIRECTORY "${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/VESK Player.lv2" DESTINATION "\${plugins}" USE_SOURCE_PERMISSIONS)

# A desktop may not have ~/.local/bin in its path, so the menu's entry names the whole of it.
set(desktop_folder ${PROJECT_SOURCE_DIR}/Application/Desktop)
install(CODE "configure_file(\"${desktop_folder}/vesk-player.desktop.in\" \"${desktop_entry}\" @ONLY)")
install(FILES ${desktop_entry} DESTINATION share/applications)
install(FILES ${desktop_folder}/vesk-player.svg DESTINATION share/icons/hicolor/scalable/apps)
# A desktop looks for icons in its cache, unless that is older than this folder.
install(CODE "file(TOUCH \"\$ENV{DESTDIR}\${CMAKE_INSTALL_PREFIX}/share/icons/hicolor\")")

install(FILES CHANGELOG.md LICENSE DESTINATION share/doc/vesk-player)
install(FILES ${hind_folder}/LICENSE_FONT DESTINATION share/doc/vesk-player RENAME LICENSE-Hind)
