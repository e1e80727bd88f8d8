import { basename, join } from 'node:path';
import { type Clock, systemClock } from '#base/clock/clock.js';
import { createJsonFile } from '#base/files/json-file.js';
import { isRecord, type JsonRecord } from '#shared/values/unknown-values.js';
import type { ToneProfile, WritingPiece } from '#shared/writing/writing.js';
import { hydratePiece } from './hydrate-records.js';
import { openLeftPictures } from './left-pictures.js';

export type WritingFiles = ReturnType<typeof openWritingFiles>;

type WritingFilesOptions = {
  clock?: Clock;
  /** Has open windows ask again for what they show from the addresses that begin so. */
  reloadAnswers?(...beginnings: string[]): void;
};

/** What the writing studio keeps in the profile's folder. Opening it touches no file. */
export function openWritingFiles(
  profileDir: string,
  { clock = systemClock, reloadAnswers }: WritingFilesOptions = {},
) {
  const tellWindows = () => reloadAnswers?.('/api/content/pieces');
  const baseDir = join(profileDir, 'content-writing');
  const piecesDir = join(baseDir, 'pieces');
  const leftPictures = openLeftPictures(baseDir, clock);
  const openPiece = (id: string) => openPieceFile(join(piecesDir, `${requireSafe(id)}.json`));
  const withTime = (piece: WritingPiece) => ({ ...piece, updatedAt: new Date(clock.now()).toISOString() });

  /** Null when there is none, or none that can be read. */
  function readPiece(id: string): Promise<WritingPiece | null> {
    return openPiece(id).read();
  }

  /** For a new piece. All later changes go through `updatePiece`. */
  async function writePiece(piece: WritingPiece): Promise<WritingPiece> {
    const written = withTime(piece);
    await openPiece(piece.id).update(() => written);
    tellWindows();
    return written;
  }

  /**
   * The one way to change a piece. `change` alters the piece as it is stored at that moment, so it sets only what it is
   * about: whoever waits for a model meanwhile keeps nobody else's changes from lasting. A new draft is set with
   * `replaceDraft`. When `change` throws, nothing is written. Null when the piece is gone.
   */
  async function updatePiece(
    id: string,
    change: (piece: WritingPiece) => void | Promise<void>,
  ): Promise<WritingPiece | null> {
    const changed = await openPiece(id).update(async (piece) => {
      if (!piece) return null;
      await change(piece);
      return withTime(piece);
    });
    tellWindows();
    return changed;
  }

  /** The pictures that nothing else shows follow once the piece can no longer come back. Answers whether there was one. */
  async function deletePiece(id: string): Promise<boolean> {
    const piece = await readPiece(id).catch(() => null);
    if (piece) await leftPictures.leave(JSON.stringify(piece));
    const isDeleted = await openPiece(id).remove();
    tellWindows();
    return isDeleted;
  }

  return {
    baseDir,
    piecesDir,
    openPiece,
    readPiece,
    writePiece,
    updatePiece,
    deletePiece,
    removeLeftPictures: () => leftPictures.removeUnused(),
    /** The newest first. */
    toneProfiles: openProfileList<ToneProfile>(join(baseDir, 'tone-profiles.json')),
    /** As they are stored: `hydratePressProfile` makes whole profiles of them. */
    pressProfiles: openProfileList<JsonRecord>(join(baseDir, 'press-profiles.json')),
  };
}

export function isSafePieceId(id: unknown): id is string {
  return typeof id === 'string' && /^piece_[\w-]{4,80}$/.test(id);
}

/** The whole of one piece. */
export function openPieceFile(path: string) {
  return createJsonFile<WritingPiece | null>({
    path,
    parse(value, isRescued) {
      // Half a text must not pass for the whole one.
      if (!isRecord(value) || (isRescued && !Object.hasOwn(value, 'draft'))) throw new Error('Not a piece');
      return { ...hydratePiece(value), id: basename(path, '.json') };
    },
    empty: () => null,
    staysWhenLost: true,
  });
}

function openProfileList<Profile extends object>(path: string) {
  const file = createJsonFile<{ profiles: Profile[] }>({
    path,
    parse(value) {
      if (!isRecord(value) || !Array.isArray(value.profiles)) throw new Error('The file holds no profiles');
      // Only this application writes them.
      return { ...value, profiles: value.profiles.filter(isRecord) as Profile[] };
    },
    empty: () => ({ profiles: [] }),
  });

  async function read(): Promise<Profile[]> {
    return (await file.read()).profiles;
  }

  /** `change` alters the list, which is then written. When it throws, nothing is written. */
  function update<Result>(change: (profiles: Profile[]) => Result): Promise<Result> {
    return file.edit(({ profiles }) => change(profiles));
  }

  return { read, update };
}

/** No other file can be reached by an id. */
function requireSafe(id: string): string {
  if (!/^piece_[\w-]+$/.test(id)) throw new Error('Not the id of a piece');
  return id;
}
