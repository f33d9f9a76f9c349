#pragma once

#include <vector>

class QWidget;
class TFlowGridCell;

// What other programs of the desktop read about the client while its home page is there. Nothing is written while
// the shared picture is switched off.
namespace HomePicture {

void WritePage(const std::vector<TFlowGridCell *> &functions); // behind what every view writes
void WriteMainWindow(QWidget *window);
void WriteBaseInfo(); // program, company and month
void WriteNavigation(); // where the user is, when that has changed
void SetRunState(int state);

} // namespace HomePicture
