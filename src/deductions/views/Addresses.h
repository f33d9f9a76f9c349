#pragma once

#include "controls/forms/Places.h"

class TVertListControl;
struct IKRV_ZXFJKC_SBMXB;

// The address of a house in four levels, as codes in its row and as names in a field.
namespace Addresses {

QString TextOf(const IKRV_ZXFJKC_SBMXB &row); // the names without anything between
void Show(const IKRV_ZXFJKC_SBMXB &row, TVertListControl &field);
bool Take(const QStringList &codes, IKRV_ZXFJKC_SBMXB &row); // false when nothing has changed

} // namespace Addresses
