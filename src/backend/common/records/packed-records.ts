import { hasLearned, type Learned, learnedBy, teachRecord } from './learned.js';
import type { MemoryEntry, StoredEntry } from './memory-entry.js';

/**
 * Records as two long texts and numbers, in which workers hand them over: half a million are there in a third of the
 * time that parsing their lines takes, since their texts stay parts of the long ones.
 */
export type PackedRecords = {
  /**
   * The texts of records are in `narrow`, with one byte for each character, unless they hold others than those of
   * Western Europe.
   */
  narrow: Uint8Array<ArrayBuffer>;
  wide: Uint8Array<ArrayBuffer>;
  /**
   * Four for each record: its frame and whether its text is wide, then the lengths of id, timestamp (plus 1; 0 for
   * none) and content.
   */
  numbers: Uint32Array<ArrayBuffer>;
  /** Everything else, as a JSON list of frames: most records of a conversation share one. */
  frames: string;
  /** All tags, as a JSON list. The frames hold only their numbers, since most tags come in several. */
  tags: string;
};

type Frame = Pick<MemoryEntry, 'type' | 'schemaVersion' | 'data'> & { tags?: number[]; learned?: Learned };

const NARROW = /^[\0-\xff]*$/;
const NUMBERS_EACH = 4;

export function createRecordPacker() {
  const frames = new Map<string, number>();
  const knownTags = new Map<string, number>();
  const numbers: number[] = [];
  const narrow: string[] = [];
  const wide: string[] = [];
  let last: { entry: StoredEntry; frameNumber: number } | undefined;

  function add(entry: StoredEntry) {
    const { id, timestamp, content } = entry;
    const frameNumber = last && hasSameFrame(entry, last.entry) ? last.frameNumber : findFrame(entry);
    last = { entry, frameNumber };
    const text = id + (timestamp ?? '') + content;
    const isWide = !NARROW.test(text);
    (isWide ? wide : narrow).push(text);
    const timestampLength = timestamp === undefined ? 0 : timestamp.length + 1;
    numbers.push(2 * frameNumber + Number(isWide), id.length, timestampLength, content.length);
  }

  function findFrame(entry: StoredEntry): number {
    const { type, tags, schemaVersion, data } = entry;
    const tagNumbers = tags?.map((tag) => numberOf(tag, knownTags));
    const learned = hasLearned(entry) ? learnedBy(entry) : undefined;
    const frame: Frame = { type, tags: tagNumbers, schemaVersion, data, learned };
    return numberOf(JSON.stringify(frame), frames);
  }

  const finish = (): PackedRecords => ({
    // Copied, since short buffers share their memory with others, which can't be handed over.
    narrow: new Uint8Array(Buffer.from(narrow.join(''), 'latin1')),
    wide: new Uint8Array(Buffer.from(wide.join(''), 'utf16le')),
    numbers: Uint32Array.from(numbers),
    frames: `[${[...frames.keys()]}]`,
    tags: JSON.stringify([...knownTags.keys()]),
  });

  return { add, finish };
}

/** Saves looking for the frame, since most records follow another one of their conversation. */
function hasSameFrame(entry: StoredEntry, other: StoredEntry): boolean {
  const { type, tags, schemaVersion, data } = entry;
  return (
    !data &&
    !other.data &&
    !hasLearned(entry) &&
    !hasLearned(other) &&
    type === other.type &&
    schemaVersion === other.schemaVersion &&
    tags?.length === other.tags?.length &&
    (tags ?? []).every((tag, place) => tag === other.tags![place])
  );
}

/** Numbers texts in the order in which they first come. */
function numberOf(text: string, known: Map<string, number>): number {
  const number = known.get(text) ?? known.size;
  known.set(text, number);
  return number;
}

/** Answers a function that gives the next records. */
export function unpackRecords(packed: PackedRecords): (count: number) => StoredEntry[] {
  const { numbers } = packed;
  const tags: string[] = JSON.parse(packed.tags);
  const frames = JSON.parse(packed.frames) as Frame[];
  const tagsOfFrames = frames.map((frame) => frame.tags?.map((number) => tags[number]!));
  const texts = [
    Buffer.from(packed.narrow.buffer).toString('latin1'),
    Buffer.from(packed.wide.buffer).toString('utf16le'),
  ];
  const places = [0, 0];
  let next = 0;

  function readNext(): StoredEntry {
    const code = numbers[next]!;
    const frame = frames[code >>> 1]!;
    const text = texts[code & 1]!;
    const idStart = places[code & 1]!;
    const timestampStart = idStart + numbers[next + 1]!;
    const timestampLength = numbers[next + 2]!;
    const contentStart = timestampStart + Math.max(0, timestampLength - 1);
    const end = contentStart + numbers[next + 3]!;
    next += NUMBERS_EACH;
    places[code & 1] = end;
    const entry: StoredEntry = {
      id: text.slice(idStart, timestampStart),
      timestamp: timestampLength > 0 ? text.slice(timestampStart, contentStart) : undefined,
      type: frame.type,
      content: text.slice(contentStart, end),
      tags: tagsOfFrames[code >>> 1],
      schemaVersion: frame.schemaVersion,
    };
    if (frame.data) entry.data = frame.data;
    if (frame.learned) teachRecord(entry, frame.learned);
    return entry;
  }

  return (count) => {
    const entries = new Array<StoredEntry>(count);
    for (let place = 0; place < count; place++) entries[place] = readNext();
    return entries;
  };
}
