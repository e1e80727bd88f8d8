/**
 * The name under which a window's page keeps its key, and under which requests carry it: as a header, or in the address
 * where a request can have no headers.
 */
export const PAGE_KEY = 'kestrelbay-page-key';
