/**
 * Stands before the `base` of a text that takes the place of that one, as when an earlier version is brought back: the
 * history is to hold what was there. What somebody else has written since is still not replaced.
 */
export const REPLACING = 'replacing ';
