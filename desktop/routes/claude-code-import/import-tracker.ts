import { join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import { getDataFolders } from '#base/paths/data-root.js';
import type { ClaudeCodeSession } from '#shared/imports/claude-code-import.js';
import { isRecord, type JsonRecord, ownValue, recordOf, textOf } from '#shared/values/unknown-values.js';

export type ImportSource = 'manual' | 'auto';

type ImportedSession = {
  importedAt: string;
  /** 1 for a session of which only a summary was kept, and for one that failed: both are still to be imported. */
  importVersion: number;
  /** The time of its last message then. What was said later is still to be imported. */
  saidUntil?: string;
  /** The same by profile: what one has got, another still lacks. Earlier versions did not tell them apart. */
  saidUntilByProfile?: Record<string, string>;
  projectName: string;
  source: ImportSource;
  /** Nothing was said in it. */
  skipped?: true;
  failed?: true;
  /** The id of its first line, by which another session is known to go on from it. */
  firstLineId?: string;
};

type SessionNote = Pick<ImportedSession, 'projectName' | 'source' | 'saidUntil' | 'skipped' | 'firstLineId'>;
type Tracker = { version: number; importedSessions: JsonRecord };

export type ImportTracker = ReturnType<typeof createImportTracker>;
export type TrackedSessions = Awaited<ReturnType<ImportTracker['read']>>;

const WHOLE_IMPORT = 2;

/** Remembers which sessions of the coding assistant were imported, whichever profile they went to. */
export function createImportTracker(dataRoot: string, profileId: string) {
  const file = createJsonFile<Tracker>({
    path: join(getDataFolders(dataRoot).LOGS_DIR, 'cc-import-tracker.json'),
    parse: (value) => {
      const { version, importedSessions } = recordOf(value);
      return {
        version: typeof version === 'number' ? version : 1,
        importedSessions: recordOf(importedSessions),
      };
    },
    empty: () => ({ version: 1, importedSessions: {} }),
  });

  async function read() {
    const { importedSessions } = await file.read();

    /** Until when the session was imported; an empty text when it was not. */
    function importedUntil(sessionId: string): string {
      const entry = recordOf(ownValue(importedSessions, sessionId));
      return isWhole(entry) ? textOf(entry.saidUntil) || textOf(entry.importedAt) : '';
    }

    /**
     * Until when this profile has got the session; an empty text when it has nothing of it. Only the store can tell that, by
     * `isThere`: a profile may be new, or come from a backup.
     */
    function keptUntil(sessionId: string, isThere = true): string {
      const { saidUntilByProfile } = recordOf(ownValue(importedSessions, sessionId));
      if (!isThere) return '';
      // Earlier versions did not tell profiles apart.
      return isRecord(saidUntilByProfile)
        ? textOf(ownValue(saidUntilByProfile, profileId))
        : importedUntil(sessionId);
    }

    return {
      keptUntil,
      /** False also for a session that has gone on since. */
      isImported: ({ sessionId, lastTimestamp }: Pick<ClaudeCodeSession, 'sessionId' | 'lastTimestamp'>) =>
        isWhole(ownValue(importedSessions, sessionId)) && (lastTimestamp ?? '') <= importedUntil(sessionId),
      /** When the last import of the session failed; an empty text when it did not. */
      failedAt(sessionId: string): string {
        const { failed, importedAt } = recordOf(ownValue(importedSessions, sessionId));
        return failed === true ? String(importedAt) : '';
      },
      /** Sessions that begin with one of these lines. */
      findSessionsFrom: (lineIds: ReadonlySet<string>) =>
        Object.entries(importedSessions)
          .filter(([, entry]) => lineIds.has(String(recordOf(entry).firstLineId)))
          .map(([sessionId]) => sessionId),
    };
  }

  function note(sessionId: string, entry: ImportedSession): Promise<Tracker> {
    return file.update(({ version, importedSessions }) => {
      // A failed second import takes nothing away from the first.
      if (entry.failed && isWhole(ownValue(importedSessions, sessionId)))
        return { version, importedSessions };
      const { saidUntilByProfile } = recordOf(ownValue(importedSessions, sessionId));
      const kept = { ...recordOf(saidUntilByProfile), [profileId]: entry.saidUntil || entry.importedAt };
      const noted = entry.failed ? entry : { ...entry, saidUntilByProfile: kept };
      return { version, importedSessions: { ...importedSessions, [sessionId]: noted } };
    });
  }

  return {
    read,
    markSessionImported: (sessionId: string, details: SessionNote) =>
      note(sessionId, { importedAt: now(), importVersion: WHOLE_IMPORT, ...details }),
    markSessionFailed: (sessionId: string, details: Pick<SessionNote, 'projectName' | 'source'>) =>
      note(sessionId, { importedAt: now(), importVersion: 1, ...details, failed: true }),
  };
}

function isWhole(entry: unknown): boolean {
  return isRecord(entry) && Number(entry.importVersion) >= WHOLE_IMPORT;
}

function now(): string {
  return new Date().toISOString();
}
