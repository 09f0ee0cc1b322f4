# The places outside the machine that the game knows: cmake --preset play -DOSTREVAN_SYNC_URL=https://...
# A run that is not packaged also takes each from the variable of the same name.
set(built_addresses "")
macro(address name default meaning)
  set(OSTREVAN_${name} "${default}" CACHE STRING "${meaning}")
  string(APPEND built_addresses "constexpr const char* ${name} = R\"(${OSTREVAN_${name}})\";\n")
endmacro()

address(SYNC_URL "" "The origin of the service that keeps saves in step")
address(DIAGNOSTICS_URL "" "Where failure reports go: an https address that ends in /support/client-diagnostics")
address(ISSUE_URL "" "The form in which players report a fault")
address(DISCORD_APP_ID "" "The application that rich presence shows")
address(RELEASE_REPO "" "owner/repository of the game's own releases")
address(RELAY_ADDR "" "host:port of the relay for link play")
address(SHADERS_URL "" "The archive of shader presets")
address(GITHUB_API "https://api.github.com" "The origin that lists a mod's releases")
address(GITHUB_WEB "github.com" "The host of repositories' pages")
address(GITHUB_PAGES "github.io" "The host below which owners' static pages lie")
address(GITHUB_RAW "raw.githubusercontent.com" "The host of repositories' files")

file(CONFIGURE OUTPUT generated/host/net/BuiltAddresses.h
     CONTENT "#pragma once\nnamespace kirvane::built {\n${built_addresses}}\n" @ONLY)
target_include_directories(host PRIVATE ${PROJECT_BINARY_DIR}/generated)
