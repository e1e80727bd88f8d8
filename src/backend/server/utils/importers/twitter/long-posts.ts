import { addToGroup } from '#shared/values/group-by.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { secondOf } from '#store/imports/deleted-imports.js';
import { readArchiveList, type TwitterArchive } from './archive-files.js';
import { unescapeText } from './unescape-text.js';

/** A whole post, with what its shortened links stand for: the tweet knows only those of its beginning. */
export type LongPost = { text: string; urls: { url: string; expanded_url: string; display_url: string }[] };

/** Where a post goes on, its text among the tweets ends so, often with an address behind it. */
const CUT_END = /…(\s+https:\/\/t\.co\/\w+)*$/;

/** Whether a text is only the beginning of this whole one. */
export function isCutFrom(text: string, whole: string): boolean {
  return CUT_END.test(text) && whole.startsWith(text.replace(CUT_END, '').trimEnd());
}

/** Finds the whole of a post that was cut short. The two share no id, but the second and the beginning. */
export async function readLongPosts({ noteFiles }: TwitterArchive) {
  const postsByTime = new Map<number, LongPost[]>();
  for (const file of noteFiles) {
    try {
      for await (const entry of readArchiveList(file)) {
        const { createdAt, core } = recordOf(recordOf(entry).noteTweet);
        const second = secondOf(textOf(createdAt));
        const { text, urls } = recordOf(core);
        const post = { text: unescapeText(textOf(text)).trim(), urls: listOf(urls).map(readLink) };
        addToGroup(postsByTime, second, post);
      }
    } catch {
      // The beginnings of the posts are worth having without it.
    }
  }

  return function findWhole(text: string, createdAt: string): LongPost | undefined {
    return postsByTime.get(secondOf(createdAt))?.find((whole) => isCutFrom(text, whole.text));
  };
}

function readLink(value: unknown): LongPost['urls'][number] {
  const { shortUrl, expandedUrl, displayUrl } = recordOf(value);
  return { url: textOf(shortUrl), expanded_url: textOf(expandedUrl), display_url: textOf(displayUrl) };
}
