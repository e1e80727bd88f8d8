import { createContext, useContext } from 'react';

/**
 * Whether what a list opens is in sight beside it. Then the arrow keys open each row at once, which would lead away
 * from a list that stands alone.
 */
export const BesideDetail = createContext(false);

export const useIsBesideDetail = () => useContext(BesideDetail);
