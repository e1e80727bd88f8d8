/*
 * Builds the tabs with their labels and counts, and tells which keystones are still in force. The
 * list of tabs is also what an id from outside is checked against, so a tab added there is
 * recognised without another change.
 */
import type { KeystoneRevisions } from '#shared/lumora/lumora-identity.js';
import type { Identity } from './load-identity.js';

export type IdentityTab =
  'stats' | 'timeline' | 'keystones' | 'reflections' | 'insights' | 'revisions' | 'chats';

type Loaded = {
  identity: Identity | null;
  /** Newer than the figure that came with the identity, once their tab was opened. */
  revisions: KeystoneRevisions | null;
  chats: unknown[] | null;
};

export function listTabs({ identity, revisions, chats }: Loaded): { id: IdentityTab; label: string }[] {
  // Zero is a known count and is shown, as in "Timeline (0)"; only undefined leaves the bare name.
  const named = (name: string, count: number | string | undefined) =>
    count === undefined ? name : `${name} (${count})`;
  // For revisions and chats the list of the tab itself goes first; the figure from the identity
  // stands in while that list is null.
  return [
    { id: 'stats', label: 'Identity' },
    { id: 'timeline', label: named('Timeline', identity?.timeline.total) },
    { id: 'keystones', label: named('Keystones', identity ? countKeystones(identity) : undefined) },
    { id: 'reflections', label: named('Reflections', identity?.stats.asideCount) },
    { id: 'insights', label: named('Insights', identity?.insights.total) },
    { id: 'revisions', label: named('Revisions', revisions?.total ?? identity?.sphere.revisions) },
    { id: 'chats', label: named('Chats', chats?.length ?? identity?.sphere.chats.length) },
  ];
}

function countKeystones({ keystones: { approved, pending } }: Identity): string {
  const active = approved.filter(({ status }) => isActive(status)).length;
  // Three approved keystones, one of them retired, and two pending give "2 active · 2 pending".
  return `${active} active${pending.length > 0 ? ` · ${pending.length} pending` : ''}`;
}

export function isIdentityTab(id: string | null): id is IdentityTab {
  return listTabs({ identity: null, revisions: null, chats: null }).some((tab) => tab.id === id);
}

/** Only statements that stand are hers now; all others are history. */
export function isActive(status: string | undefined): boolean {
  // A keystone without a status counts as active. Any other word, even one unknown here, makes it
  // history.
  return !status || status === 'active';
}
