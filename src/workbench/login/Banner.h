#pragma once

class QPainter;
class QRect;

// The colours of the program behind its name, for the login and the welcome.
void DrawBanner(QPainter &painter, const QRect &rect);
