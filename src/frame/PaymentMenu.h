#pragma once

// Shows the functions of the way in which the company pays: on the platform, or here by agreement or at its bank.
void UpdatePaymentFunction();
