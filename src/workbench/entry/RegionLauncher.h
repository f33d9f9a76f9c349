#pragma once

// Starts the program of the tax service centre where the region has one.
void ExecuteFuWuZhongXin();
