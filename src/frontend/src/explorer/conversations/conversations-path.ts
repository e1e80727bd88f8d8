const SHOWN_AT_ONCE = 2000;

type Wanted = { source?: string; max?: number };

/** Map and list ask for the same, so that the server goes through all memories once. */
export function conversationsPath({ source = '', max = SHOWN_AT_ONCE }: Wanted = {}): string {
  return `/api/past-conversations?${new URLSearchParams({ max: String(max), source })}`;
}
