#pragma once

// Opens the form for persons whom the usual one can't take: it adds them with the tax authority's own data, gives a
// person another one of the identities known there, and removes an identity that was entered twice. True when the
// register may have changed.
bool ShowAddSFZYCRYView();
