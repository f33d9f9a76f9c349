#pragma once

class QWidget;
struct IKjywrInfo;

// Asks for the declaration password of a company that the current login may not act for. True when accepted.
bool LoginAuth(QWidget *owner, IKjywrInfo *company);
