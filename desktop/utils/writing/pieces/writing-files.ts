import { join, resolve } from 'node:path';
import { type Clock, systemClock } from '../../../../src/backend/base/clock/clock.js';
import { createJsonFile, readIfPresent, removeFile } from '../../../../src/backend/base/files/json-file.js';
import { fileQueue } from '../../../../src/backend/base/files/work-queue.js';
import { writeFileAtomic } from '../../../../src/backend/base/files/write-atomic.js';
import { isRecord, type JsonRecord } from '../../../../src/shared/unknown-values.js';
import type { ToneProfile, WritingPiece } from '../../../../src/shared/writing.js';
import { hydratePiece } from './hydrate-records.js';

export type WritingFiles = ReturnType<typeof openWritingFiles>;

/** What the writing studio keeps in the profile's folder. Opening it touches no file. */
export function openWritingFiles(profileDir: string, clock: Clock = systemClock) {
  const baseDir = join(profileDir, 'content-writing');
  const piecesDir = join(baseDir, 'pieces');
  const pathOf = (id: string) => resolve(piecesDir, `${requireSafe(id)}.json`);

  /** Null when there is none, or none that can be read. */
  async function readPiece(id: string): Promise<WritingPiece | null> {
    const piece = hydratePiece(parseJson(await readIfPresent(pathOf(id))));
    return piece && { ...piece, id };
  }

  /** For a new piece. All later changes go through `updatePiece`. */
  function writePiece(piece: WritingPiece): Promise<WritingPiece> {
    return fileQueue.run(pathOf(piece.id), () => store(piece));
  }

  /**
   * The one way to change a piece. `change` alters the piece as it is stored at that moment, so it sets only what it is
   * about: whoever waits for a model meanwhile keeps nobody else's changes from lasting. A new draft is set with
   * `replaceDraft`. When `change` throws, nothing is written. Null when the piece is gone.
   */
  function updatePiece(
    id: string,
    change: (piece: WritingPiece) => void | Promise<void>,
  ): Promise<WritingPiece | null> {
    return fileQueue.run(pathOf(id), async () => {
      const piece = await readPiece(id);
      if (!piece) return null;
      await change(piece);
      return store(piece);
    });
  }

  async function store(piece: WritingPiece): Promise<WritingPiece> {
    const written = { ...piece, updatedAt: new Date(clock.now()).toISOString() };
    await writeFileAtomic(pathOf(piece.id), JSON.stringify(written, null, 2));
    return written;
  }

  /** Whether there was one. */
  function deletePiece(id: string): Promise<boolean> {
    const path = pathOf(id);
    return fileQueue.run(path, () => removeFile(path));
  }

  return {
    baseDir,
    piecesDir,
    readPiece,
    writePiece,
    updatePiece,
    deletePiece,
    /** The newest first. */
    toneProfiles: openProfileList<ToneProfile>(join(baseDir, 'tone-profiles.json')),
    /** As they are stored: `hydratePressProfile` makes whole profiles of them. */
    pressProfiles: openProfileList<JsonRecord>(join(baseDir, 'press-profiles.json')),
  };
}

export function isSafePieceId(id: unknown): id is string {
  return typeof id === 'string' && /^piece_[\w-]{4,80}$/.test(id);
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
  async function update<Result>(change: (profiles: Profile[]) => Result): Promise<Result> {
    let result: Result;
    await file.update((content) => {
      result = change(content.profiles);
      return content;
    });
    return result!;
  }

  return { read, update };
}

/** No other file can be reached by an id. */
function requireSafe(id: string): string {
  if (!/^piece_[\w-]+$/.test(id)) throw new Error('Not the id of a piece');
  return id;
}

function parseJson(text: string | null): unknown {
  try {
    return text === null ? null : JSON.parse(text);
  } catch {
    // The file stays as it is, to be mended.
    return null;
  }
}
