#pragma once

// Tells other programs that the wages of a company are on the screen, or no longer: a file with what they need, and an
// event.
void SendBizHint(bool shown);
