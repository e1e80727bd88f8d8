/**
 * The header by which windows, and the bridges of other programs, name the profile that they belong to, encoded as in an
 * address. Another one may be open by now.
 */
export const PROFILE_HEADER = 'kestrelbay-profile';
