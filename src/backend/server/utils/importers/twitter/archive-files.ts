import { existsSync } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { openFileSource, type SourceFile } from '#base/archives/file-source.js';
import { readJsonItems } from '#base/files/read-json-items.js';
import { addToGroup } from '#shared/values/group-by.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { readStart } from '../export-files.js';
import type { TweetAccount } from './tweet-memory.js';

/** Until 2021, they were named `tweet.js`, `tweet-part1.js` and so on. */
const TWEETS_FILE = /^tweets?(-part\d+)?\.js$/;
const NOTES_FILE = /^note-tweet(-part\d+)?\.js$/;
const MEDIA_FOLDER = /^tweets?_media$/;

export type TwitterArchive = {
  tweetFiles: SourceFile[];
  /** The user's long posts, which are cut short among the tweets. */
  noteFiles: SourceFile[];
  accountFile?: SourceFile;
  /** The pictures and videos of each tweet, by its id. */
  mediaFiles: Map<string, SourceFile[]>;
};

/** Whether there are tweets at all, without a look at everything else. */
export function holdsTweets(archiveDir: string): boolean {
  return ['tweets.js', 'tweet.js'].some((name) => existsSync(join(archiveDir, 'data', name)));
}

export async function openTwitterArchive(archiveDir: string): Promise<TwitterArchive> {
  const dataDir = join(archiveDir, 'data');
  if (!existsSync(dataDir)) {
    throw new Error(`Archive layout looks wrong — no data/ folder inside ${archiveDir}`);
  }
  const names = (await readdir(dataDir)).sort();
  // Of everything else, such as private messages, an archive holds far more.
  const open = async (wanted: RegExp): Promise<SourceFile[]> => {
    const paths = names.filter((name) => wanted.test(name)).map((name) => join(dataDir, name));
    return (await Promise.all(paths.map((path) => openFileSource(path)))).flatMap(({ files }) => files);
  };
  const tweetFiles = await open(TWEETS_FILE);
  if (tweetFiles.length === 0) throw new Error('No tweets*.js files found in archive data/ folder');
  const [accountFile] = await open(/^account\.js$/);
  return {
    tweetFiles,
    noteFiles: await open(NOTES_FILE),
    accountFile,
    mediaFiles: groupByTweet(await open(MEDIA_FOLDER)),
  };
}

/** Their names begin with the tweet's id. */
function groupByTweet(files: readonly SourceFile[]): Map<string, SourceFile[]> {
  const groups = new Map<string, SourceFile[]>();
  for (const file of files) {
    const [, tweetId] = /^([^-/]+)-[^/]*$/.exec(file.path) ?? [];
    if (tweetId) addToGroup(groups, tweetId, file);
  }
  return groups;
}

/** The entries of an archive's file, which is a script that assigns a list: `window.YTD.tweets.part0 = […]`. */
export async function* readArchiveList(file: SourceFile): AsyncGenerator<unknown> {
  const [, first] = /^[^=]*=\s*(\S)/.exec(await readStart(file)) ?? [];
  if (!first) throw new Error('No assignment found — not a YTD-format file');
  if (first !== '[') throw new Error('not a list');
  for await (const { value } of readJsonItems(await file.open(), { isScript: true })) yield value;
}

/** Whose archive it is, as far as it tells. */
export async function readAccount({ accountFile }: TwitterArchive): Promise<TweetAccount> {
  try {
    for await (const entry of accountFile ? readArchiveList(accountFile) : []) {
      const { username, accountId } = recordOf(recordOf(entry).account);
      return { username: textOf(username) || null, userId: textOf(accountId) || null };
    }
  } catch {
    // The tweets are worth having without it.
  }
  return { username: null, userId: null };
}
