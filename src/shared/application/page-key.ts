/**
 * The name under which a window's page keeps its key, and under which requests carry it: as a header, or in the address
 * where a request can have no headers. The page's own connection has it among its protocols.
 */
export const PAGE_KEY = 'kestrelbay-page-key';
