// A library without entry points.
