import { join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import { listWithDefaults } from '#base/files/with-defaults.js';
import { cutText, shortenText } from '#shared/texts/cut-text.js';
import { isRecord, type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import type { TweetSource, TweetSourceAnswer } from '#shared/writing/tweet-drafts.js';
import { makeDraftId } from './draft-id.js';

type NewSource = Omit<TweetSource, 'id' | 'createdAt' | 'enabled'>;
type SourcesFile = { sources: TweetSource[] };

const MAX_LABEL_LENGTH = 120;
const MAX_TEXT_LENGTH = 50_000;
const MADE_LABEL_LENGTH = 60;
const COMPARED_LENGTH = 200;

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

/** Pages are known by their address, texts by their name. */
export async function findSourceOfPage(folder: string, sourceUrl: string): Promise<TweetSource | undefined> {
  return findSame(await readSources(folder), { sourceUrl });
}

export function describeSource(source: NewSource, nowMs: number): TweetSource {
  const createdAt = new Date(nowMs).toISOString();
  return { id: `src_${makeDraftId(nowMs)}`, ...source, createdAt, enabled: true };
}

/** Stores a source unless it is there already. */
export function addSource(folder: string, source: NewSource, nowMs: number): Promise<TweetSourceAnswer> {
  return changeSources(folder, (file) => {
    const existing = findSame(file.sources, source);
    if (existing) return { source: existing, wasExisting: true };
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

/** Refused as a duplicate where two sources would become the same: the next reader would drop one of them. */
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
    const others = sources.filter((each) => each !== source);
    return findSame(others, changed) ? 'duplicate' : Object.assign(source, changed);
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
  return cutText(String(label ?? '').trim(), MAX_LABEL_LENGTH);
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
  return sources.filter((source) => [undefined, source].includes(findSame(sources, source)));
}

type Comparable = Partial<Pick<TweetSource, 'sourceUrl' | 'label' | 'content'>>;

function findSame(sources: TweetSource[], candidate: Comparable): TweetSource | undefined {
  const key = sourceDedupeKey(candidate);
  if (key === null) return undefined;
  return sources.find((source) => sourceDedupeKey(source) === key && !isOtherText(source, candidate));
}

/** Texts that nobody has named are called by their beginning, which two drafts of a speech may share. */
function isOtherText(...sources: [Comparable, Comparable]): boolean {
  const [one, other] = sources.map(({ content }) => textOf(content).trim());
  return (
    one !== other &&
    sources.every(({ sourceUrl, label, content }) => !sourceUrl && label === makeLabel(textOf(content)))
  );
}

function sourceDedupeKey({ sourceUrl, label, content }: Comparable): string | null {
  const parts = { url: sourceUrl, label, content: textOf(content).slice(0, COMPARED_LENGTH) };
  for (const [name, text] of Object.entries(parts)) {
    const value = textOf(text).trim().toLowerCase();
    if (value) return `${name}::${value}`;
  }
  return null;
}
