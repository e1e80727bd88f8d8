import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { readArchiveList, type TwitterArchive } from './archive-files.js';
import { unescapeText } from './unescape-text.js';

/** Where a post goes on, its text among the tweets ends so, often with an address behind it. */
const CUT_END = /…(\s+https:\/\/t\.co\/\w+)*$/;

/** Whether a text is only the beginning of this whole one. */
export function isCutFrom(text: string, whole: string): boolean {
  return CUT_END.test(text) && whole.startsWith(text.replace(CUT_END, '').trimEnd());
}

/** Finds the whole text of a post that was cut short. The two share no id, but the second and the beginning. */
export async function readLongPosts({ noteFiles }: TwitterArchive) {
  const textsByTime = new Map<number, string[]>();
  for (const file of noteFiles) {
    try {
      for await (const entry of readArchiveList(file)) {
        const { createdAt, core } = recordOf(recordOf(entry).noteTweet);
        const second = secondOf(textOf(createdAt));
        const text = unescapeText(textOf(recordOf(core).text));
        textsByTime.set(second, [...(textsByTime.get(second) ?? []), text]);
      }
    } catch {
      // The beginnings of the posts are worth having without it.
    }
  }

  return function findWhole(text: string, createdAt: string): string {
    return textsByTime.get(secondOf(createdAt))?.find((whole) => isCutFrom(text, whole)) ?? text;
  };
}

const secondOf = (time: string) => Math.floor(Date.parse(time) / 1000);
