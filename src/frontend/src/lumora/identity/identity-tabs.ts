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
  const { approved = [], pending = [] } = identity?.keystones ?? {};
  const active = approved.filter(({ status }) => isActive(status)).length;
  const waiting = pending.length > 0 ? ` · ${pending.length} pending` : '';
  return [
    { id: 'stats', label: 'Identity' },
    { id: 'timeline', label: `Timeline (${identity?.timeline.total ?? 0})` },
    { id: 'keystones', label: `Keystones (${active} active${waiting})` },
    { id: 'reflections', label: `Reflections (${identity?.stats.asideCount ?? 0})` },
    { id: 'insights', label: `Insights (${identity?.insights.total ?? 0})` },
    { id: 'revisions', label: `Revisions (${revisions?.total ?? identity?.sphere.revisions ?? 0})` },
    { id: 'chats', label: `Chats (${chats?.length ?? identity?.sphere.chats.length ?? 0})` },
  ];
}

export function isIdentityTab(id: string | null): id is IdentityTab {
  return listTabs({ identity: null, revisions: null, chats: null }).some((tab) => tab.id === id);
}

/** Only statements that stand are hers now; all others are history. */
export function isActive(status: string | undefined): boolean {
  return !status || status === 'active';
}
