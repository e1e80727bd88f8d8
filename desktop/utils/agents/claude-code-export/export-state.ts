/*
 * Remembers the last export in a JSON file of the profile and tells what has changed since. `save`
 * stores the bundle's path, the hash of its text and a snapshot of the sources; `computeStaleness`
 * makes the same kind of snapshot from the present sources and compares the two. A change to how
 * `computeSnapshot` counts or hashes therefore makes exports saved earlier look stale.
 */
import { dirname, join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import type { ExportStaleness } from '#shared/exports/claude-code-export.js';
import { DAY_MS } from '#shared/values/durations.js';
import { isRecord, type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { ExportSources } from './export-sources.js';
import { categorizeKeystones, countKeystones } from './keystone-sections.js';
import { hashShortly } from './short-hash.js';

const STATE_FILE = 'claude-code-export-state.json';

/** The folder, and the hash of what its text told: empty for one of an earlier version. */
type SavedBundle = { path: string; blockHash: string };

/** What an export was made of, so that a later look can tell whether that has changed. */
function computeSnapshot({ profileId, brief, keystones }: ExportSources) {
  // Project keystones and those without an id are left out, and the ids are sorted before hashing,
  // so order does not matter. An added or removed id changes the hash; a new text under the same
  // id does not.
  const ids = keystones.filter(({ scope }) => scope !== 'project').flatMap(({ id }) => id || []);
  return {
    profileId,
    keystoneCount: countKeystones(categorizeKeystones(keystones)),
    keystoneIdsHash: hashShortly(ids.sort().join(',')),
    lumoraBriefHash: brief ? hashShortly(brief) : null,
  };
}

/** The memory of the last export, in the profile itself. */
export function createExportState({ memoryPath }: { memoryPath: string }) {
  const file = createJsonFile<JsonRecord>({
    path: join(dirname(memoryPath), STATE_FILE),
    parse: recordOf,
    empty: () => ({}),
  });

  async function save(sources: ExportSources, bundle: SavedBundle, nowMs: number): Promise<void> {
    // Ignores what was stored before, so only the latest export is remembered.
    await file.update(() => ({
      lastExportedAt: new Date(nowMs).toISOString(),
      lastExportType: 'bundle',
      targetPath: bundle.path,
      blockHash: bundle.blockHash,
      snapshot: computeSnapshot(sources),
    }));
  }

  /** Null before the first export. */
  async function readLastBundle(): Promise<SavedBundle | null> {
    const { targetPath, blockHash } = await file.read().catch((): JsonRecord => ({}));
    // The path decides whether there is a bundle; the hash may be empty, and the caller has to
    // cope with that.
    return textOf(targetPath) ? { path: textOf(targetPath), blockHash: textOf(blockHash) } : null;
  }

  async function computeStaleness(sources: ExportSources, nowMs: number): Promise<ExportStaleness> {
    // Without a readable state, nothing was ever exported.
    const state = await file.read().catch((): JsonRecord => ({}));
    const { snapshot: stored, lastExportedAt, lastExportType } = state;
    // The snapshot alone decides whether there was an export, whatever the other fields hold.
    if (!isRecord(stored)) {
      return {
        hasEverExported: false,
        isStale: false,
        lastExportedAt: null,
        daysSinceExport: null,
        keystoneDelta: null,
        lumoraBriefChanged: false,
      };
    }
    const current = computeSnapshot(sources);
    // A stored state without this field counts as one without a brief, so it differs only if there
    // is a brief now.
    const lumoraBriefChanged = current.lumoraBriefHash !== (stored.lumoraBriefHash ?? null);
    // A missing or damaged date gives `NaN`, which becomes null below. Otherwise whole days are
    // counted: 36 hours are 1 day.
    const exportedMs = Date.parse(textOf(lastExportedAt));
    // `keystoneDelta` and `isStale` are independent: one keystone added and another removed give a
    // delta of 0, yet the ids differ and the export is stale.
    return {
      hasEverExported: true,
      isStale: lumoraBriefChanged || current.keystoneIdsHash !== stored.keystoneIdsHash,
      lastExportedAt: textOf(lastExportedAt) || null,
      lastExportType: textOf(lastExportType) || null,
      daysSinceExport: Number.isNaN(exportedMs) ? null : Math.floor((nowMs - exportedMs) / DAY_MS),
      keystoneDelta: current.keystoneCount.total - (Number(recordOf(stored.keystoneCount).total) || 0),
      lumoraBriefChanged,
    };
  }

  return { save, readLastBundle, computeStaleness };
}
