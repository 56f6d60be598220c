# make example   welds two plates and shows the result, then does the larger jobs of app/example
# make test      runs every test
# make check     runs the same tests under the address and undefined-behaviour sanitizers
# make bench     prints what a weld of each kind takes, alone and among many; it wants a quiet machine
#
# Each of them first installs what is missing (Debian 12) and builds.

PACKAGES = build-essential cmake ninja-build ccache mold pkg-config libgtest-dev libbenchmark-dev libsqlite3-dev \
  libxml2-dev zlib1g-dev libfmt-dev libtcmalloc-minimal4 libcsv-dev duktape-dev libmuparser-dev libocct-foundation-dev \
  libocct-modeling-data-dev libocct-modeling-algorithms-dev libocct-data-exchange-dev clang-format
SUDO = $(if $(filter 0,$(shell id -u)),,sudo)
CTEST = ctest -j $(shell nproc) --output-on-failure --test-dir

.PHONY: example test check bench packages program build build-check

example: export PATH := $(CURDIR)/build:$(PATH)
example: program
	rm -rf build/example && mkdir build/example
	seam new app/example/tee.step build/example/tee.prt
	cd build/example && seam run ../../app/scripts/fillet.js tee.prt 5 -o welded.prt --journal welding.js
	cd build/example && seam show welded.prt | tail -n 8
	cd build/example && seam run welding.js tee.prt -o again.prt && seam show again.prt | grep '^weld'
	mkdir build/example/panel && cd build/example/panel && KYWELD_DIR="$(CURDIR)/build" sh ../../../app/example/panel/job.sh
	mkdir build/example/floor && cd build/example/floor && ln -s ../../../app app && \
	  sh app/example/floor/job.sh 2> status.log || { tail -n 5 status.log; false; }

test: build
	ninja -C build benches # which read headers alone, where a missing include shows
	$(CTEST) build

check: build-check
	mkdir -p build-check/Testing/Temporary # what took longest in "make test" begins first
	cp -n build/Testing/Temporary/CTestCostData.txt build-check/Testing/Temporary 2> /dev/null || true
	$(CTEST) build-check

bench: program
	ninja -C build benches
	bench/table.sh build
	bench/ten_thousand.sh build

program: packages build/build.ninja
	ninja -C build seam_program

build build-check: %: packages %/build.ninja
	ninja -C $@

%/build.ninja: packages # a build folder knows its own place: one that was moved is set up anew
	grep -qsxF "CMAKE_HOME_DIRECTORY:INTERNAL=$(CURDIR)" $*/CMakeCache.txt && [ -f $@ ] || cmake --fresh -S . -B $* -G Ninja -D SEAM_UNITS=ON -D SEAM_SANITIZE=$(if $(filter build-check,$*),ON,OFF) > /dev/null

packages:
	@missing=$$(for p in $(PACKAGES); do dpkg-query -W -f '$${Status}' $$p 2>/dev/null | grep -q 'ok installed' || echo $$p; done); \
	[ -z "$$missing" ] || { $(SUDO) apt-get update -qq && \
	  $(SUDO) env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends $$missing; }
