/** Stands for a stored provider key, which never leaves the server. */
export const API_KEY_MASK = '••••••••';
