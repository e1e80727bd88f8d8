/*
 * Reads, deletes and brings back single versions of a piece, all at one path per version, told
 * apart by the method. `useVersion` serves a component while it renders; `loadVersion` gives a
 * promise for the same answer. `storeVersion` sends the version just as it is given, so whoever
 * wants to undo a deletion needs it with its texts beforehand.
 */
import { useAnswer } from '#lib/server/use-answer.js';
import type { WritingPiece } from '#shared/writing/writing.js';
import type { PieceAnswer, VersionAnswer } from '#shared/writing/writing-requests.js';
import type { RefinerHistoryEntry } from '#shared/writing/writing-steps.js';
import { askWriting } from './writing-requests.js';

/** A version of a piece with its texts, which its history only lists. Null until they are there. */
export function useVersion(pieceId: string, entry: RefinerHistoryEntry | undefined) {
  // Without an entry, or with one that has no id, the path is null, as there is nothing to ask
  // for.
  const { data, error } = useAnswer<VersionAnswer>(entry?.id ? pathOf(pieceId, entry.id) : null, {
    // It never changes.
    freshForMs: Number.POSITIVE_INFINITY,
  });
  return { version: data?.version ?? null, error };
}

export async function loadVersion(
  pieceId: string,
  { id = '' }: RefinerHistoryEntry,
): Promise<RefinerHistoryEntry> {
  const request = { failure: 'Failed to load the version', method: 'GET' } as const;
  return (await askWriting<VersionAnswer>(pathOf(pieceId, id), request)).version;
}

/** Brings a deleted one back. */
export async function storeVersion(pieceId: string, version: RefinerHistoryEntry): Promise<void> {
  const request = { failure: 'Save failed', method: 'PUT', body: version } as const;
  await askWriting(pathOf(pieceId, version.id!), request);
}

/**
 * Gives back the piece from the server's answer, not the deleted version.
 */
export async function deleteVersion(
  pieceId: string,
  { id = '' }: RefinerHistoryEntry,
): Promise<WritingPiece> {
  const request = { failure: 'Delete failed', method: 'DELETE' } as const;
  return (await askWriting<PieceAnswer>(pathOf(pieceId, id), request)).piece;
}

function pathOf(pieceId: string, versionId: string): string {
  return `/api/content/versions/${pieceId}/${versionId}`;
}
