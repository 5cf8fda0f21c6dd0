# Installs the player with `cmake --install build/release --prefix PREFIX`. To install it for all users, set PREFIX to
# /usr. To install it only for yourself, use ~/.local.

# After an installation with sudo, these files belong to root. Delete them, because other users couldn't overwrite them.
set(desktop_entry ${PROJECT_BINARY_DIR}/vesk-player.desktop)
install(CODE "file(REMOVE \"${desktop_entry}\" \"${PROJECT_BINARY_DIR}/install_manifest.txt\")")

install(TARGETS vesk_player_Standalone vesk-archive vesk-browser vesk-host RUNTIME DESTINATION bin)

# If the plug-in is only installed for one user, hosts look for it in ~/.lv2.
install(CODE [[
    set(plugins lib/lv2)
    if(CMAKE_INSTALL_PREFIX MATCHES "/\\.local/?$")
        set(plugins ../.lv2)
    endif()]])
install(DIRECTORY "${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/VESK Player.lv2" DESTINATION "\${plugins}" USE_SOURCE_PERMISSIONS)

# The entry in the menu of the desktop contains the whole path of the player, because the desktop may not search for
# programs in ~/.local/bin.
set(desktop_folder ${PROJECT_SOURCE_DIR}/Application/Desktop)
install(CODE "configure_file(\"${desktop_folder}/vesk-player.desktop.in\" \"${desktop_entry}\" @ONLY)")
install(FILES ${desktop_entry} DESTINATION share/applications)
install(FILES ${desktop_folder}/vesk-player.svg DESTINATION share/icons/hicolor/scalable/apps)
# Update the time stamp of this folder. Otherwise, the desktop would use its icon cache, which doesn't contain the new
# icon.
install(CODE "file(TOUCH \"\$ENV{DESTDIR}\${CMAKE_INSTALL_PREFIX}/share/icons/hicolor\")")

install(FILES CHANGELOG.md LICENSE DESTINATION share/doc/vesk-player)
install(FILES ${hind_folder}/LICENSE_FONT DESTINATION share/doc/vesk-player RENAME LICENSE-Hind)
