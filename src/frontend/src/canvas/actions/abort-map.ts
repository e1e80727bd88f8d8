/** The running requests of the whole page by cancel handle; every streaming submitter registers its own here. */
export const _rtAbortMap = new Map<string, AbortController>();
