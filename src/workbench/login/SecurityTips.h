#pragma once

// What everybody has to know about the safety of this computer. Shown until they say that they know it.
void ShowSecurityTips();
