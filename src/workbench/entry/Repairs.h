#pragma once

// Brings what earlier releases wrote into the form that this one expects. Each repair is done once for an
// installation; one that fails changes nothing and is tried again at the next start.
void RepairData();
