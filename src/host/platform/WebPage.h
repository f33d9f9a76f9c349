#pragma once

class QString;
class QWidget;

// Shows an HTML file inside the panel, without running scripts, from "#name" on if the address ends so. A page of the
// network is offered as a link that the user's browser opens.
void ShowWebPage(QWidget *panel, const QString &address);
