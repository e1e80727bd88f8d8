/** What stands before a task where there are no boxes to tick. */
export const DONE_SIGN = '☑';
export const OPEN_SIGN = '☐';
