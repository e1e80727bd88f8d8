import { PICTURE_NAME } from '../values/picture-type.js';

/**
 * Attached files, pictures, recorded words and what the service remembered of the user, none of which came along, and attached
 * texts of which only the beginning did.
 */
export type LeftOutKind = 'files' | 'pictures' | 'recordings' | 'remembered' | 'shortened';

/** What an import could not bring: how many of each kind, and what one of them is called. */
export type LeftOut = Partial<Record<LeftOutKind, { count: number; example?: string }>>;

/** Notes what an importer cannot bring, so that the user hears of it. */
export function createLeftOut() {
  const found: LeftOut = {};

  function note(kind: LeftOutKind, { name, count = 1 }: { name?: string; count?: number } = {}): void {
    if (count <= 0) return;
    const known = found[kind];
    const example = known?.example ?? (name || undefined);
    found[kind] = { count: (known?.count ?? 0) + count, ...(example && { example }) };
  }

  /** For what was attached. */
  function noteFile(name: string): void {
    note(PICTURE_NAME.test(name) ? 'pictures' : 'files', { name });
  }

  /** For the summary: nothing where all came along. */
  const summarize = (): { leftOut?: LeftOut } => (Object.keys(found).length > 0 ? { leftOut: found } : {});

  return { note, noteFile, summarize };
}

export type LeftOutNotes = ReturnType<typeof createLeftOut>;
