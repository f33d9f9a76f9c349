#pragma once

// Lists the persons whose objection was found true and who therefore have to agree before they can be declared, and
// sends them invitations.
void ShowDeclareConfirmation();
