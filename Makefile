# make example   welds two plates and shows the result
# make test      runs every test
# make check     runs the same tests under the address and undefined-behaviour sanitizers
#
# Each of them first installs what is missing (Debian 12) and builds.

PACKAGES = build-essential cmake ninja-build ccache mold pkg-config libgtest-dev libbenchmark-dev libsqlite3-dev \
  libxml2-dev libfmt-dev libcsv-dev duktape-dev libmuparser-dev libocct-foundation-dev libocct-modeling-data-dev \
  libocct-modeling-algorithms-dev libocct-data-exchange-dev
SUDO = $(if $(filter 0,$(shell id -u)),,sudo)
CTEST = ctest -j $(shell nproc) --output-on-failure --test-dir

.PHONY: example test check packages build build-check

example: build
	rm -rf build/example && mkdir build/example
	build/seam new app/example/tee.step build/example/tee.prt

test: build
	$(CTEST) build

check: build-check
	$(CTEST) build-check

build build-check: packages
	cmake -S . -B $@ -G Ninja -D SEAM_SANITIZE=$(if $(filter build-check,$@),ON,OFF) > /dev/null
	ninja -C $@

packages:
	@missing=$$(for p in $(PACKAGES); do dpkg-query -W -f '$${Status}' $$p 2>/dev/null | grep -q 'ok installed' || echo $$p; done); \
	[ -z "$$missing" ] || { $(SUDO) apt-get update -qq && \
	  $(SUDO) env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends $$missing; }
