import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { type Clock, systemClock } from '#base/clock/clock.js';
import { readIfPresent } from '#base/files/json-file.js';
import { listNames } from '#base/files/list-names.js';
import { rm } from '#base/files/rename-and-remove.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import type { TextVersion } from '#shared/texts/text-versions.js';
import { orderByAge } from '#shared/values/recorded-times.js';
import { type Cut, findCut, holdsCut } from './find-cut.js';
import type { Loss } from './replace-text.js';
import { readTimeName, TIME_NAME, toTimeName } from './time-names.js';

const MAX_VERSIONS = 20;
/** Such as "2026-05-01T10-00-00-000Z.txt", which any program opens. */
const NAME = new RegExp(`^${TIME_NAME}\\.txt$`);

/** What one text was before it was replaced, for texts that have a file to themselves. All calls belong into that file's queue. */
export function openTextVersions(folder: string, clock: Clock = systemClock) {
  /** Unless the versions hold already what goes with the text. */
  async function keep(text: string, loss: Loss = 'text'): Promise<void> {
    const names = await listVersions();
    const newest = names.at(-1);
    if (newest && (await readIfPresent(join(folder, newest))) === text) return;
    if (loss !== 'text' && (await hold(names, loss))) return;
    const name = `${toTimeName(clock.now(), newest)}.txt`;
    await writeFileAtomic(join(folder, name), text);
    if (names.length >= MAX_VERSIONS) await rm(join(folder, findLeastNeeded([...names, name])));
  }

  async function hold(names: string[], cut: Cut): Promise<boolean> {
    for (const name of names.toReversed()) {
      if (holdsCut((await readIfPresent(join(folder, name))) ?? '', cut)) return true;
    }
    return false;
  }

  /** Newest first. Each tells what was cut out of it; `present` is the text as it is now. */
  async function list(present: string): Promise<TextVersion[]> {
    const versions: TextVersion[] = [];
    let later = present;
    for (const name of (await listVersions()).reverse()) {
      const bytes = await readFile(join(folder, name));
      const text = bytes.toString('utf8');
      const passage = findCut(text, later)?.quote;
      const savedAt = new Date(readTimeName(name)).toISOString();
      versions.push({ id: name, savedAt, bytes: bytes.length, ...(passage && { passage }) });
      later = text;
    }
    return versions;
  }

  /** Null for one that is not there. */
  async function read(id: string): Promise<string | null> {
    return NAME.test(id) ? readIfPresent(join(folder, id)) : null;
  }

  /** With the text itself: they would outlive what the user deletes. */
  function remove(): Promise<void> {
    return rm(folder, { force: true, recursive: true });
  }

  /** The oldest first. */
  async function listVersions(): Promise<string[]> {
    const names = (await listNames(folder)).filter((name) => NAME.test(name));
    return orderByAge(names, readTimeName, clock.now());
  }

  return { keep, list, read, remove };
}

/** A model may write a file thirty times in a minute: of those that lie close together one goes, never the first or the last. */
function findLeastNeeded(names: string[]): string {
  const times = names.map(readTimeName);
  const gaps = times.slice(2).map((time, index) => Math.abs(time - times[index]!));
  return names[gaps.indexOf(Math.min(...gaps)) + 1]!;
}
