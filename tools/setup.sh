# What ./play and ./check share. Sourced from the project's root.

say() { printf '==> %s\n' "$*"; }

# install_packages <names>: installs those that are missing, through sudo unless this is root.
install_packages() {
    local name missing=() as_root=()
    for name in "$@"; do
        [[ $(dpkg-query -W -f='${db:Status-Status} ' "$name" 2>/dev/null) =~ (^| )installed ]] || missing+=("$name")
    done
    ((${#missing[@]} > 0)) || return 0

    say "Installing ${missing[*]}"
    ((EUID == 0)) || as_root=(sudo)
    "${as_root[@]}" apt-get update -qq
    "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -q --no-install-recommends "${missing[@]}"
}

# build <targets>: installs what is needed and builds into build/release.
build() {
    install_packages $(grep -v '^#' packages.txt)
    if [[ ! -f build/release/build.ninja ]]; then
        say "Configuring"
        cmake --preset release --log-level=WARNING
    fi
    say "Building (the first time takes some minutes)"
    cmake --build build/release --parallel "$(nproc)" --target "$@"
}
