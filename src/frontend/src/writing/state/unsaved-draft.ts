import { isRecord } from '../../../../shared/unknown-values.js';
import type { WritingPiece } from '../../../../shared/writing.js';
import { forget, readStored, STORAGE_KEYS, store } from '../../lib/storage.js';

/** A text that the server has not got, and the one that it grew from. */
type UnsavedDraft = { draft: string; base: string };

/** Browsers refuse to send long texts from a window that closes; this one is there when it opens again. */
export function keepUnsavedDraft(pieceId: string, unsaved: UnsavedDraft): void {
  store(keyOf(pieceId), JSON.stringify(unsaved));
}

export function forgetUnsavedDraft(pieceId: string): void {
  const key = keyOf(pieceId);
  if (readStored(key) !== null) forget(key);
}

/** What never reached the server. */
export function findUnsavedDraft({ id, draft, refinerHistory }: WritingPiece): UnsavedDraft | null {
  const unsaved = readUnsavedDraft(id);
  if (!unsaved) return null;
  const { draft: text } = unsaved;
  if (text !== draft && !refinerHistory.some(({ inputDraft }) => inputDraft === text)) return unsaved;
  forgetUnsavedDraft(id);
  return null;
}

function readUnsavedDraft(pieceId: string): UnsavedDraft | null {
  try {
    const kept: unknown = JSON.parse(readStored(keyOf(pieceId)) ?? 'null');
    return isRecord(kept) && typeof kept.draft === 'string' && typeof kept.base === 'string'
      ? { draft: kept.draft, base: kept.base }
      : null;
  } catch {
    return null;
  }
}

function keyOf(pieceId: string): string {
  return `kestrelbay-draft:${readStored(STORAGE_KEYS.activeProfileId)}/${pieceId}`;
}
