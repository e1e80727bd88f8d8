/** The file that the update check asks for. The settings screen names it to the user, so both take it from here. */
export const UPDATE_FEED_URL = 'https://downloads.kestrelbay.example/latest.yml';

/** All that a failed check says, since its reason may tell of the user's network. */
export const UPDATE_CHECK_FAILED = 'Update check failed';
