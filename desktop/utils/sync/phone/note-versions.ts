import { hashText } from '#shared/texts/hash-text.js';

/** A text that a phone had of one of its notes: it has sent it, or got it from here. */
export type NoteVersion = {
  pageId: string;
  textHash: string;
  deviceId: string;
  /** In which both numbers below were given. */
  epoch: number;
  /** The phone's changeset that brought it. */
  cursor?: number;
  /** The snapshot that took it to the phone. */
  snapshot?: number;
  /** Another phone had this text before: it is the same one, paired once more. */
  isRepeated?: true;
};

/** The phone at the time of one changeset. */
export type Sender = {
  deviceId: string;
  epoch: number;
  /** The phone's own number of the changeset. */
  cursor: number;
  /** The last snapshot that the phone has confirmed. */
  ackedSeq: number;
  /** The first snapshot that will have what the phone sends now. */
  nextSnapshot: number;
};

type Versions = readonly Partial<NoteVersion>[];

/**
 * On which text a phone has written the one that it sends now, and whether it had sent that before. A phone that was
 * restored from its backup counts from an earlier number on, and has nothing of what it had sent later.
 */
export function findBase(
  versions: Versions,
  textHash: string,
  { deviceId, epoch, cursor, ackedSeq }: Sender,
  /** What the same changeset has said of the note before. */
  previous?: Partial<NoteVersion>,
): { base?: Partial<NoteVersion>; same?: Partial<NoteVersion> } {
  const findSame = (among: Versions) => among.find((version) => version.textHash === textHash);
  const own = versions.filter((version) => version.deviceId === deviceId);
  const place = previous ? own.indexOf(previous) : own.findLastIndex(isOnPhone);
  const base = own[place];
  if (own.length > 0 && !base?.isRepeated) return { base, same: findSame(own.slice(Math.max(place, 0))) };
  // A phone that was paired once more has another name. Another one may call a different note the same, so only a text that
  // was here before proves that it is the same note. Those that came after that text may be sent again, too.
  const others = versions.filter((version) => version.deviceId !== deviceId);
  const since = base ? others.findLastIndex((version) => version.textHash === base.textHash) : 0;
  return { base, same: findSame(others.slice(Math.max(since, 0))) };

  function isOnPhone(version: Partial<NoteVersion>): boolean {
    // After a new beginning phones may count from one again.
    if (version.epoch !== epoch) return true;
    if (version.snapshot === undefined) return version.cursor! < cursor;
    // The answer that held it may have got lost. Some phones never confirm any.
    return version.snapshot <= ackedSeq || ackedSeq === 0;
  }
}

/** Of a note's text with its title. */
export function hashNote({ title, body }: { title: string; body: string }): Promise<string> {
  return hashText(`${title.trim()}\n${body}`);
}
