import { join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import { listWithDefaults } from '#base/files/with-defaults.js';
import { cutText, shortenText } from '#shared/texts/cut-text.js';
import { isRecord, type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import type { TweetSource, TweetSourceAnswer } from '#shared/writing/tweet-drafts.js';
import { wordsOf } from '../../models/model-output/field-text.js';
import { Refusal } from '../../system/http/refusal.js';
import { makeDraftId } from './draft-id.js';

type NewSource = Omit<TweetSource, 'id' | 'createdAt' | 'enabled'>;
type SourcesFile = { sources: TweetSource[] };

const MAX_LABEL_LENGTH = 120;
const MAX_TEXT_LENGTH = 50_000;
const MADE_LABEL_LENGTH = 60;

const DEFAULTS: TweetSource = { id: '', type: 'text', label: '', content: '', createdAt: '', enabled: true };

export function isSourceId(id: string): boolean {
  return /^src_[\w-]{4,80}$/.test(id);
}

/** Newest first, each once. */
export async function readSources(folder: string): Promise<TweetSource[]> {
  const { sources } = await openSourcesFile(folder).read();
  // What has got into the file twice is cleaned up on the way.
  const hasDuplicates = dedupeSources(sources).length < sources.length;
  return hasDuplicates ? changeSources(folder, (file) => file.sources) : sources;
}

export async function findSourceOfPage(folder: string, sourceUrl: string): Promise<TweetSource | undefined> {
  return (await readSources(folder)).find((source) => isSame(source, { sourceUrl }));
}

export function describeSource(source: NewSource, nowMs: number): TweetSource {
  const createdAt = new Date(nowMs).toISOString();
  return { id: `src_${makeDraftId(nowMs)}`, ...source, createdAt, enabled: true };
}

/** Stores a source unless it is there already. Another text of the same name is refused. */
export function addSource(folder: string, source: NewSource, nowMs: number): Promise<TweetSourceAnswer> {
  return changeSources(folder, (file) => {
    const existing = file.sources.find((each) => isSame(each, source));
    if (existing) return { source: existing, wasExisting: true };
    const namesake = file.sources.find((each) => isNamesake(each, source));
    if (namesake) {
      throw new Refusal(
        409,
        `“${namesake.label}” is the name of another source already. Give this text a name of its own, or remove the other one first.`,
      );
    }
    const added = describeSource(source, nowMs);
    file.sources.unshift(added);
    return { source: added };
  });
}

/** A pasted text. Without a name it is called by its beginning. */
export function describeTextSource(text: string, label: unknown) {
  const content = cutText(text.trim(), MAX_TEXT_LENGTH);
  return { type: 'text', label: readLabel(label) || makeLabel(content), content } as const;
}

function makeLabel(content: string): string {
  return shortenText(content, MADE_LABEL_LENGTH).replaceAll(/\s+/g, ' ');
}

/** Refused as a duplicate where two sources would get the same name or address. */
export function changeSource(
  folder: string,
  id: string,
  { enabled, label, content }: JsonRecord,
): Promise<TweetSource | 'not-found' | 'duplicate'> {
  return changeSources(folder, ({ sources }) => {
    const source = sources.find((each) => each.id === id);
    if (!source) return 'not-found';
    const changed = {
      ...source,
      ...(enabled !== undefined && { enabled: Boolean(enabled) }),
      ...(typeof label === 'string' && { label: readLabel(label) }),
      ...(typeof content === 'string' && { content: cutText(content.trim(), MAX_TEXT_LENGTH) }),
    };
    const isRewritten = changed.label !== source.label || changed.content !== source.content;
    const isTaken = sources.some(
      (each) => each !== source && (isSame(each, changed) || isNamesake(each, changed)),
    );
    return isRewritten && isTaken ? 'duplicate' : Object.assign(source, changed);
  });
}

/** False when there is no such source. */
export function removeSource(folder: string, id: string): Promise<boolean> {
  return changeSources(folder, (file) => {
    const count = file.sources.length;
    file.sources = file.sources.filter((source) => source.id !== id);
    return file.sources.length < count;
  });
}

export function readLabel(label: unknown): string {
  return cutText(wordsOf(label).trim(), MAX_LABEL_LENGTH);
}

/** Lets `change` work on the file's content, with no other change in between, and answers what it answers. */
async function changeSources<Result>(folder: string, change: (file: SourcesFile) => Result): Promise<Result> {
  return openSourcesFile(folder).edit((file) => {
    file.sources = dedupeSources(file.sources);
    return change(file);
  });
}

function openSourcesFile(folder: string) {
  return createJsonFile<SourcesFile>({
    path: join(folder, 'sources.json'),
    parse(value) {
      if (!isRecord(value)) throw new Error('Not a list of sources');
      return { sources: listWithDefaults(value.sources, DEFAULTS) };
    },
    empty: () => ({ sources: [] }),
  });
}

function dedupeSources(sources: TweetSource[]): TweetSource[] {
  return sources.filter((source, index) => sources.findIndex((each) => isSame(each, source)) === index);
}

type Comparable = Partial<Pick<TweetSource, 'sourceUrl' | 'label' | 'content'>>;

/** Pages are known by their address, texts by their name and all that they say. */
function isSame(one: Comparable, other: Comparable): boolean {
  if (one.sourceUrl || other.sourceUrl) return normalize(one.sourceUrl) === normalize(other.sourceUrl);
  return (
    normalize(one.label) === normalize(other.label) &&
    textOf(one.content).trim() === textOf(other.content).trim()
  );
}

/** Texts that nobody has named are called by their beginning, which two drafts of a speech may share. */
function isNamesake(one: Comparable, other: Comparable): boolean {
  if (one.sourceUrl || other.sourceUrl || !normalize(one.label)) return false;
  const isNamed = [one, other].some(({ label, content }) => label !== makeLabel(textOf(content)));
  return isNamed && normalize(one.label) === normalize(other.label);
}

function normalize(text: string | null | undefined): string {
  return textOf(text).trim().toLowerCase();
}
