import { basename, join } from 'node:path';
import { type Clock, systemClock } from '#base/clock/clock.js';
import { createJsonFile, exists } from '#base/files/json-file.js';
import { listIds } from '#base/files/list-ids.js';
import { rm } from '#base/files/rename-and-remove.js';
import { fileQueue } from '#base/files/work-queue.js';
import { isRecord, type JsonRecord } from '#shared/values/unknown-values.js';
import type { ToneProfile, WritingPiece } from '#shared/writing/writing.js';
import type { RefinerHistoryEntry } from '#shared/writing/writing-steps.js';
import { replaceDraft } from './draft-history.js';
import { hydratePiece } from './hydrate-records.js';
import { openPieceVersions } from './piece-versions.js';
import { openTypedText, withTyped } from './typed-text.js';

export type WritingFiles = ReturnType<typeof openWritingFiles>;

type WritingFilesOptions = {
  clock?: Clock;
  /** Has open windows ask again for what they show from the addresses that begin so. */
  reloadAnswers?(...beginnings: string[]): void;
};

/** So long after the last word, a piece is written as a whole. */
const REST_MS = 20_000;
/** For each piece in which somebody types, by its folder: the draft, and what keeps it from being written as a whole. */
const settling = new Map<string, { draft: string; cancel: () => void }>();

/** What the writing studio keeps in the profile's folder. Opening it touches no file. */
export function openWritingFiles(
  profileDir: string,
  { clock = systemClock, reloadAnswers }: WritingFilesOptions = {},
) {
  const tellWindows = () => reloadAnswers?.('/api/content/pieces');
  const baseDir = join(profileDir, 'content-writing');
  const piecesDir = join(baseDir, 'pieces');
  const withTime = (piece: WritingPiece) => ({ ...piece, updatedAt: new Date(clock.now()).toISOString() });

  /** What belongs to a piece beside its own file lies in a folder of the same name. */
  function openPlace(id: string) {
    const folder = join(piecesDir, requireSafe(id));
    return {
      folder,
      file: openPieceFile(`${folder}.json`),
      typed: openTypedText(folder),
      versions: openPieceVersions(folder, clock),
      inTurn: <Result>(task: () => Promise<Result>) => fileQueue.run(folder, task),
    };
  }

  type Place = ReturnType<typeof openPlace>;

  /** Null when there is none, or none that can be read. It comes without its history: see `withHistory`. */
  async function readPiece(id: string): Promise<WritingPiece | null> {
    const { typed, file } = openPlace(id);
    const lines = await typed.read();
    const piece = await file.read();
    return piece && withTyped(piece, lines);
  }

  /** For a new piece. All later changes go through `updatePiece`. */
  function writePiece(piece: WritingPiece): Promise<WritingPiece> {
    const place = openPlace(piece.id);
    return place.inTurn(async () => {
      await place.versions.takeOver(piece.refinerHistory);
      const written = await writeWhole(place, withTime(piece));
      tellWindows();
      return written;
    });
  }

  /**
   * The one way to change a piece. `change` alters the piece as it is stored at that moment, so it sets only what it is
   * about: whoever waits for a model meanwhile keeps nobody else's changes from lasting. A new draft is set with
   * `replaceDraft`. What it finds in the history is nothing, and what it leaves there is added. When `change` throws,
   * nothing is written. Null when the piece is gone.
   */
  async function updatePiece(
    id: string,
    change: (piece: WritingPiece) => void | Promise<void>,
    /** Somebody types, and nothing but the draft and its title may be another. */
    { isTyped = false } = {},
  ): Promise<WritingPiece | null> {
    const place = openPlace(id);
    const changed = await place.inTurn(async () => {
      const lines = await place.typed.read();
      const stored = await place.file.read();
      if (!stored) return null;
      const before = withTyped(stored, lines);
      const isOutdated = lines.length > 0 && before === stored;
      const piece = { ...before, refinerHistory: [] };
      await change(piece);
      await completeHistory(place, stored, isOutdated);
      await place.versions.add(piece.refinerHistory, piece.draft);
      const after = withTime({ ...piece, refinerHistory: [] });
      const isSmall = isTyped && !isOutdated && stored.refinerHistory.length === 0;
      if (isSmall && (await place.typed.append(lines, before, after))) settleLater(place, after);
      else await writeWhole(place, after);
      return after;
    });
    tellWindows();
    return changed;
  }

  /** Its history lies in files of its own by now: left here, it would bring back what is deleted there. */
  async function writeWhole(place: Place, piece: WritingPiece): Promise<WritingPiece> {
    const whole = { ...piece, refinerHistory: [] };
    await place.file.update(() => whole);
    await forgetTyped(place);
    return whole;
  }

  async function forgetTyped({ folder, typed }: Place): Promise<void> {
    await typed.remove();
    settling.get(folder)?.cancel();
    settling.delete(folder);
  }

  /** Other programs and earlier versions know only the piece's own file, so it follows once nobody types any more. */
  function settleLater({ folder }: Place, { id, draft }: WritingPiece): void {
    settling.get(folder)?.cancel();
    // Where that fails, the end of the application or its next start does it.
    const cancel = clock.after(REST_MS, () => void settlePiece(id).catch(() => {}));
    settling.set(folder, { draft, cancel });
  }

  /** Puts all into the piece's own file that belongs there, and its history into files of their own. */
  async function settlePiece(id: string): Promise<void> {
    const place = openPlace(id);
    await place.inTurn(async () => {
      const lines = await place.typed.read();
      const stored = await place.file.read();
      if (!stored || lines.length + stored.refinerHistory.length === 0) return;
      const piece = withTyped(stored, lines);
      await completeHistory(place, stored, piece === stored);
      await writeWhole(place, piece);
    });
  }

  /**
   * Takes in what the piece's own file has of the history. Where another computer has replaced that file, it may lack what was
   * typed here last.
   */
  async function completeHistory(
    { folder, versions }: Place,
    stored: WritingPiece,
    isReplaced: boolean,
  ): Promise<void> {
    await versions.takeOver(stored.refinerHistory);
    const typed = isReplaced && settling.get(folder);
    if (!typed) return;
    const replaced = { ...stored, draft: typed.draft, refinerHistory: [] };
    replaceDraft(replaced, stored.draft);
    await versions.add(replaced.refinerHistory, stored.draft);
  }

  /** For answers. Without `hasTexts`, the versions are only listed. */
  async function withHistory(piece: WritingPiece, { hasTexts = false } = {}): Promise<WritingPiece> {
    const { versions } = openPlace(piece.id);
    // Earlier versions of the application have left it there. On a full disk, the draft can be read all the same.
    if (piece.refinerHistory.length > 0) await settlePiece(piece.id).catch(() => {});
    if (!hasTexts) return { ...piece, refinerHistory: await versions.list() };
    const refinerHistory: RefinerHistoryEntry[] = [];
    for await (const version of versions.readAll()) refinerHistory.push(version);
    return { ...piece, refinerHistory };
  }

  /** Answers whether there was one. */
  function deletePiece(id: string): Promise<boolean> {
    const place = openPlace(id);
    return place.inTurn(async () => {
      await forgetTyped(place);
      // Before the piece itself: where that fails, it is still there to be deleted again, and no text is left behind.
      await rm(place.folder, { force: true, recursive: true });
      const isDeleted = await place.file.remove();
      tellWindows();
      return isDeleted;
    });
  }

  /** Before the end of the application, and after its start, should it have ended without notice. */
  async function tidyUp(): Promise<void> {
    for (const id of await listIds(piecesDir, isSafePieceId)) {
      if (await exists(openPlace(id).typed.path)) await settlePiece(id);
    }
  }

  return {
    baseDir,
    piecesDir,
    /** Tells a piece that is missing from a damaged one. */
    inspectPiece: (id: string) => openPlace(id).file.inspect(),
    readPiece,
    writePiece,
    updatePiece,
    deletePiece,
    withHistory,
    tidyUp,
    /** The versions of a piece, each by its id, and the way to change them. */
    openVersions(id: string) {
      const { versions, inTurn } = openPlace(id);
      return {
        read: versions.read,
        write: (versionId: string, version: RefinerHistoryEntry) =>
          inTurn(() => versions.write(versionId, version)).then(tellWindows),
        remove: (versionId: string) => inTurn(() => versions.remove(versionId)).finally(tellWindows),
      };
    },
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
