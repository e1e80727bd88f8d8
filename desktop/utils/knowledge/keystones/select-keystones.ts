import type { Keystone, KeystoneLists } from './keystone.js';

/** Picks by `id` or, without one, by `hash`; with neither it picks nothing. */
export type KeystoneSelector = {
  id?: string | null;
  hash?: string | null;
  scope?: string;
  projectId?: string | null;
};

/** Both lists as far as they belong to the scope, in their order. */
export function getScopedLists(index: KeystoneLists, scope = 'global', projectId: string | null = null) {
  const wantedProject = scope.toLowerCase() === 'global' ? null : projectId || null;
  const isWanted = (keystone: Keystone) => (keystone.projectId || null) === wantedProject;
  return {
    pending: (index.pending ?? []).filter(isWanted),
    approved: (index.approved ?? []).filter(isWanted),
  };
}

export function matchesSelector(keystone: Keystone, selector: KeystoneSelector): boolean {
  const { id, hash } = selector;
  const isMeant = id ? keystone.id === id : Boolean(hash) && keystone.hash === hash;
  return isMeant && isInScope(keystone, selector);
}

export function isInScope(
  keystone: Keystone,
  { scope = 'global', projectId = null }: Pick<KeystoneSelector, 'scope' | 'projectId'>,
): boolean {
  const wantedProject = scope === 'project' ? projectId : null;
  return (keystone.scope || 'global') === scope && (keystone.projectId || null) === wantedProject;
}
