# make run | make test | make bench       everything else happens by itself
# make test SANITIZE=1                    the same tests under the sanitizers
# make test LABEL=globals                 the tests of one folder
SHELL := /bin/bash
SANITIZE ?=
LABEL ?=
BUILD ?= build/$(if $(SANITIZE),sanitize,release)
JOBS ?= $(shell nproc)

.PHONY: run test bench build packages clean
.DEFAULT_GOAL := build

run: build
	@BUILD=$(BUILD) cmake/run.sh

test: build
	@cd $(BUILD) && QT_QPA_PLATFORM=offscreen ctest --output-on-failure --timeout 600 -j $(JOBS) $(if $(LABEL),-L '^$(LABEL)$$')

bench: build
	@cmake/bench.sh $(BUILD)

build: $(BUILD)/build.ninja
	@cmake --build $(BUILD) -j $(JOBS)

$(BUILD)/build.ninja: | packages
	@cmake -S . -B $(BUILD) -G Ninja $(if $(SANITIZE),-DTELQUIN_SANITIZE=ON)

packages:
	@cmake/packages.sh

clean:
	rm -rf $(BUILD)
