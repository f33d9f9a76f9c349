# make run | make test | make bench       everything else happens by itself
# make test SANITIZE=1                    the same tests under the sanitizers
# make test LABEL=globals                 the tests of one folder
SHELL := /bin/bash
SANITIZE ?=
LABEL ?=
JOBS ?= $(shell nproc)
PRESET := $(if $(SANITIZE),sanitize,release)
BUILD := build/$(PRESET)

.PHONY: run test bench build clean
.DEFAULT_GOAL := build

# With its own view of thread variables the leak check stumbles over modules that were unloaded.
export ASAN_OPTIONS ?= intercept_tls_get_addr=0

run:
	@cmake/run.sh check
	@$(MAKE) --no-print-directory $(BUILD)/build.ninja
	@cmake --build $(BUILD) -j $(JOBS) --target program
	@cmake/run.sh $(BUILD)

test: build
	@cd $(BUILD) && QT_QPA_PLATFORM=offscreen ctest --output-on-failure --timeout 600 -j $(JOBS) \
		$(if $(LABEL),-L '^$(LABEL)$$')

bench: build
	@cmake/bench.sh $(BUILD)

build: $(BUILD)/build.ninja
	@cmake --build $(BUILD) -j $(JOBS)

$(BUILD)/build.ninja: build/packages
	@cmake --preset $(PRESET)
	@touch $@

build/packages: packages.txt
	@cmake/packages.sh
	@mkdir -p build && touch $@

clean:
	rm -rf $(BUILD)
