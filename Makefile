# make run | make test | make bench       everything else happens by itself
# make test SANITIZE=1                    the same tests under the sanitizers
# make test LABEL=globals                 the tests of one folder
# make test STRICT=1                      warnings of the compiler are errors, as where every change is tried
SHELL := /bin/bash
SANITIZE ?=
STRICT ?=
LABEL ?=
TARGET :=
JOBS ?= $(shell nproc)
PRESET := $(if $(SANITIZE),sanitize,release)
BUILD := build/$(PRESET)

.PHONY: run test bench build clean
.DEFAULT_GOAL := build

# With its own view of thread variables the leak check stumbles over modules that were unloaded.
export ASAN_OPTIONS ?= intercept_tls_get_addr=0

run:
	@cmake/run.sh check
	@$(MAKE) --no-print-directory build TARGET=program
	@cmake/run.sh $(BUILD)

test: build
	@cd $(BUILD) && QT_QPA_PLATFORM=offscreen ctest --output-on-failure --timeout 600 -j $(JOBS) \
		$(if $(LABEL),-L '^$(LABEL)$$')

bench: build
	@cmake/bench.sh $(BUILD)

# What was made from a source that is gone goes too: the program takes all that it finds in some folders.
build: $(BUILD)/build.ninja
	@cmake --build $(BUILD) -j $(JOBS) $(TARGET:%=--target %)
	@ninja -C $(BUILD) -t cleandead > /dev/null

# A build folder that came along with a copied or moved project names files of the old place, where ninja would clean up:
# it goes as a whole. One that knows nothing of STRICT is configured anew.
CACHE := $(BUILD)/CMakeCache.txt
REMEMBERED = $$(sed -n 's/^$(1):[A-Z]*=//p' $(CACHE) 2> /dev/null)
IS_OURS := [ "$(call REMEMBERED,CMAKE_HOME_DIRECTORY)" -ef . ]
ifneq ($(shell $(IS_OURS) && [ -z "$(STRICT)" -o "$(call REMEMBERED,CMAKE_COMPILE_WARNING_AS_ERROR)" = ON ] || echo anew),)
.PHONY: build/packages
endif

$(BUILD)/build.ninja: build/packages
	@$(IS_OURS) || rm -rf $(BUILD)
	@cmake --fresh --preset $(PRESET) $(if $(STRICT),-D CMAKE_COMPILE_WARNING_AS_ERROR=ON)
	@touch $@

build/packages: packages.txt
	@cmake/packages.sh
	@mkdir -p build && touch $@

clean:
	rm -rf $(BUILD)
