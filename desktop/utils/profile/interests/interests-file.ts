import { join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import { listWithDefaults } from '#base/files/with-defaults.js';
import type { InterestItem } from '#shared/news/interests.js';
import type { NewsInterest } from '#shared/news/news.js';
import { withoutEnd } from '#shared/texts/without-end.js';
import { isRecord } from '#shared/values/unknown-values.js';
import { requireProfileRoot } from '../../system/profiles/profile-root.js';

/** Fields that are not known here are kept. */
type InterestsFile = {
  version: number;
  items: InterestItem[];
  /** The titles that the last scan of each kind had no room for. */
  leftOut?: { news?: string[]; trends?: string[] };
};

type Paths = { memoryPath: string };

const DEFAULTS: InterestItem = {
  id: '',
  title: '',
  description: '',
  source: 'manual',
  createdAt: '',
  lastTouchedAt: '',
  archived: false,
};

/** Rejects when the file is there but cannot be read, which must not pass for having no interests. */
export async function readInterestsFile(resolvedPaths: Paths): Promise<InterestsFile> {
  return openInterestsFile(resolvedPaths).read();
}

/** What news and trends are looked for, in the order in which it was added. */
export async function readActiveInterests(resolvedPaths: Paths): Promise<NewsInterest[]> {
  const { items } = await readInterestsFile(resolvedPaths);
  return items
    .filter(({ archived }) => !archived)
    .map(({ id, title, description }) => ({ id, title, description: description || '' }));
}

/** Lets `change` work on the file's content, with no other change in between, and answers what it answers. */
export async function updateInterestsFile<Result>(
  resolvedPaths: Paths,
  change: (file: InterestsFile) => Result,
): Promise<Result> {
  return openInterestsFile(resolvedPaths).edit(change);
}

/** The same for two titles that mean one interest. */
export function normalizeTitle(title: unknown): string {
  const text = String(title ?? '')
    .trim()
    .toLowerCase();
  return withoutEnd(text, /[.,;:!?\s]/).replaceAll(/\s+/g, ' ');
}

function openInterestsFile(resolvedPaths: Paths) {
  return createJsonFile<InterestsFile>({
    path: join(requireProfileRoot(resolvedPaths), 'interests.json'),
    parse: parseFile,
    empty: createEmptyFile,
  });
}

function parseFile(value: unknown): InterestsFile {
  if (!isRecord(value)) throw new Error('Not a list of interests');
  return { version: 1, ...value, items: listWithDefaults(value.items, DEFAULTS) };
}

function createEmptyFile(): InterestsFile {
  return { version: 1, items: [] };
}
