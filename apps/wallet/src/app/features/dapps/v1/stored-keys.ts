/** Where the local storage holds the session with an app, and what is left to tell an app whose session has ended. */
export const sessionKey = 'walletconnect';
export const farewellKey = 'walletconnect-farewell';
