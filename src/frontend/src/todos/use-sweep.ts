import { useState } from 'react';
import { confirm } from '#lib/window/confirm.js';
import type { TodoItem } from '#shared/plans/todos.js';

export type Sweep = ReturnType<typeof useSweep>;

/** Many to-dos that assistants have noted, of which the user dismisses those that were none. */
export function useSweep(
  items: readonly TodoItem[],
  { act }: { act: (part: string, body: object) => Promise<unknown> },
) {
  const [ids, setIds] = useState<readonly string[]>([]);
  // One that has left the list must not be dismissed unseen when it comes back.
  const listed = ids.filter((id) => items.some((item) => item.id === id));
  if (listed.length < ids.length) setIds(listed);

  return {
    ids,
    toggle: (id: string) =>
      setIds((known) => (known.includes(id) ? known.filter((other) => other !== id) : [...known, id])),
    async dismiss(): Promise<void> {
      const isSure = await confirm({ title: `Dismiss ${ids.length} item(s)?`, confirmLabel: 'Dismiss' });
      if (isSure) await act('/bulk-dismiss', { ids });
    },
  };
}
