# What ./play and ./check share. Sourced from the project's root.

# Which of CMakePresets.json's presets is built.
preset=release

say() { printf '==> %s\n' "$*"; }

fail() {
    printf '%s: %s\n' "$0" "$*" >&2
    exit 1
}

# is_debian <releases>
is_debian() { (. /etc/os-release && [[ $ID == debian && " $* " == *" ${VERSION_ID-} "* ]]) 2>/dev/null; }

# install_packages <names>: installs those that are missing, through sudo unless this is root.
install_packages() {
    local name missing=() as_root=()
    for name in "$@"; do
        [[ $(dpkg-query -W -f='${db:Status-Status} ' "$name" 2>/dev/null) =~ (^| )installed ]] || missing+=("$name")
    done
    ((${#missing[@]} > 0)) || return 0

    if ! is_debian 12 13; then
        say "VESK Player is made for Debian 12 and 13, and installs packages only there."
        fail "On another system install what does the work of these by hand: ${missing[*]}"
    fi
    say "Installing ${missing[*]}"
    ((EUID == 0)) || as_root=(sudo)
    "${as_root[@]}" apt-get update -qq &&
        "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive \
            apt-get install -y -q --no-install-recommends "${missing[@]}" ||
        fail "They could not be installed. Without sudo, root can do it: apt-get install ${missing[*]}"
}

# install_packages_of <lists>
install_packages_of() { install_packages $(grep -hv '^#' "$@"); }

# install_from_npm <what they are> <folder> <packages>: makes the folder hold exactly these, unless it does already.
# Their list is written last, so that an interrupted download doesn't count.
install_from_npm() {
    local what=$1 prefix=$2 list
    shift 2
    list=$(printf '%s\n' "$@")
    [[ $(cat "$prefix/installed.txt" 2>/dev/null) != "$list" ]] || return 0

    command -v npm >/dev/null || install_packages npm
    say "Downloading $what"
    rm -rf "$prefix"
    mkdir -p "$prefix"
    npm install --prefix "$prefix" --ignore-scripts --no-package-lock --no-save --no-audit --no-fund \
        --loglevel=error "$@" || fail "Downloading $what has failed."
    echo "$list" >"$prefix/installed.txt"
}

install_font() { install_from_npm "the font Hind" "$PWD/build/font" @expo-google-fonts/hind@0.4.1; }

# JUCE 8 has another script engine. So on Debian 13, whose own it is, Debian 12's JUCE is unpacked into build/juce. It
# comes from the mirror that the system uses, and apt checks Debian's signature.
install_juce() {
    is_debian 13 && [[ ! -f build/juce/installed ]] || return 0

    say "Downloading JUCE 7 (16 MB)"
    rm -rf build/juce
    mkdir -p build/juce/lists/partial build/juce/archives/partial
    (
        cd build/juce
        echo "deb $(apt-get indextargets --format '$(SITE)' 'Label: Debian' | head -n 1) bookworm main" >sources.list
        options=(-q -o Dir::Etc::SourceList="$PWD/sources.list" -o Dir::Etc::SourceParts=-
            -o Dir::State::Lists="$PWD/lists" -o Dir::Cache="$PWD" -o Acquire::Languages=none)
        apt-get "${options[@]}" update
        apt-get "${options[@]}" download {juce-modules-source,juce-modules-source-data,juce-tools}/bookworm
        for package in *.deb; do dpkg-deb -x "$package" .; done
        sed -i "s|\([\" ]\)/usr\b|\1$PWD/usr|g" usr/lib/*/cmake/JUCE-*/*.cmake
        rm -r lists archives ./*.deb
        touch installed
    )
}

# build <targets>: installs what is needed and builds into build/$preset.
build() {
    install_packages_of packages.txt
    install_font
    install_juce
    if [[ ! -f build/$preset/build.ninja ]]; then
        say "Configuring"
        cmake --preset "$preset" --log-level=WARNING
    fi
    say "Building (the first time takes some minutes)"
    cmake --build "build/$preset" --parallel "$(nproc)" --target "$@"
}
