#pragma once

// What the home page takes by PostViewMessage.
enum HomePageMessage {
    hmFinalEvent = 1042, // once, after the page was first painted
    hmFetchNews = 1043, // another login or company: ask for its messages
    hmRefresh = 1044,
    hmActivate = 1334,
    hmPersonsChanged = 3329, // from outside: read the persons anew and close what shows the old ones
};
