#pragma once

class QWidget;

// A code that leads a phone to the tax authority's application.
void ShowDownloadAppView(QWidget *owner);
