#pragma once

#include "controls/Export.h"
#include "interfaces/basefuncs/IShareDataInf.h"

#include <QString>

// The picture of the client that windows keep up to date; null while the base functions are not loaded.
CONTROLS_API IShareDataInf *SharedPicture();

// The picture when it is switched on, else null.
CONTROLS_API IShareDataInf *ActiveSharedPicture();

// A line in the picture's log, whether it is switched on or not.
CONTROLS_API void WriteSharedLog(const QString &message);

// Keeps the record of the current pop-up for the time of another one, on every path.
class CONTROLS_API PopupRecord {
public:
    PopupRecord();
    ~PopupRecord();
    Q_DISABLE_COPY_MOVE(PopupRecord)

private:
    IShareDataInf *m_picture;
};
