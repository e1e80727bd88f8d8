/** The name of the phone companion in its store. */
export const PHONE_APP = 'Kestrelbay Mobile';
