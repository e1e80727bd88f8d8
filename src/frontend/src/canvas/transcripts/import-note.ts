import { isRecord } from '#shared/values/unknown-values.js';

/** What an imported file came without. */
export type ImportPlaceholderInfo = { toolOmittedCount: number; userContextOmitted: boolean };

const KEY = 'kestrelbay:import-placeholder-banner';
const FRESH_MS = 60_000;

/** Hands the note to the canvas of the imported project, which is built anew. */
export function keepImportNote(info: ImportPlaceholderInfo): void {
  try {
    sessionStorage.setItem(KEY, JSON.stringify({ ...info, ts: Date.now() }));
  } catch {
    // Without storage the note ends with this canvas.
  }
}

/** Gives the note once, and only soon after the import. */
export function takeImportNote(): ImportPlaceholderInfo | null {
  try {
    const text = sessionStorage.getItem(KEY) ?? 'null';
    sessionStorage.removeItem(KEY);
    const info: unknown = JSON.parse(text);
    if (!isRecord(info) || Date.now() - Number(info.ts ?? Date.now()) >= FRESH_MS) return null;
    return {
      toolOmittedCount: Number(info.toolOmittedCount) || 0,
      userContextOmitted: info.userContextOmitted === true,
    };
  } catch {
    return null;
  }
}
