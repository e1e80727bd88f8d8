import { listMarks } from '#store/privacy/marked-record.js';
import type { DeletedKeystone, Keystone, KeystoneLists } from './keystone.js';

/**
 * Keystones belong to the whole profile. Approved ones that an older version kept for a project become global;
 * proposals of a project are dropped, with a trace in `deleted`. A second run finds nothing.
 */
export function migrateToGlobalOnly(index: KeystoneLists) {
  const approved = index.approved ?? [];
  const pending = index.pending ?? [];
  const dropped = pending.filter(isProjectScoped);
  const cleaned = approved.filter(isProjectScoped).length;

  const deletedAt = new Date().toISOString();
  const traces = dropped.map(
    (keystone): DeletedKeystone => ({
      ...keystone,
      list: 'pending',
      deletedAt,
      deletedReason: 'project-scope-removed',
    }),
  );
  index.approved = approved.map((keystone) =>
    isProjectScoped(keystone)
      ? // Its project may be private.
        { ...keystone, scope: 'global', projectId: null, madeFrom: listProjectMarks(keystone) }
      : keystone,
  );
  index.pending = pending.filter((keystone) => !isProjectScoped(keystone));
  index.deleted = [...(index.deleted ?? []), ...traces];
  return { index, removed: dropped.length, cleaned };
}

function listProjectMarks({ projectId, madeFrom }: Keystone): string[] {
  return listMarks([{ projectId, madeFrom }]);
}

function isProjectScoped({ scope, projectId }: Keystone): boolean {
  return scope === 'project' || Boolean(projectId);
}
