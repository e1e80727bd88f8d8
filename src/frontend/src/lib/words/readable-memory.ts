import { withoutProvenanceLine } from '#shared/chat/provenance-line.js';
import { nameAuthor, readActor } from '#shared/graph/message-author.js';
import { replaceLinks } from '#shared/markdown/links.js';
import { changeOutsideCode, toPlainText } from '#shared/markdown/plain-text.js';
import type { MemoryRecord } from '#shared/memory/memory-search.js';
import { tagValue } from '#shared/memory/tag-value.js';

/**
 * What a stored conversation has before each message: who wrote it, and when. Lists, headings and tables have to begin a line,
 * so they go below it.
 */
const SPEAKER = /^(User|Assistant):[^\S\n]*(?:\[[^\]\n]{1,40}\][^\S\n]*)?(?=((?:[-*|]|#+|\d+\.)\s)?)/gm;
/** In the results of a search, pages and documents have lines before their text that tell what they are. */
const HEADER = /^\[(?:Notebook Page|Document): [^\n]*\]\n(?:(?:Breadcrumb|Type): [^\n]*\n)?\n*/;

/** Imports put such a line before code, and one like `KIND` before all else that nobody has said. */
const CODE = /^\[Code(?:: (?<language>[^\]\n]+)| output)\]\n(?<code>.*)$/s;
const KIND = /^\[(Thinking|Custom Instructions|Tool error|Browsing result|Browsing quote from [^\]\n]+)\]\n/;
const PICTURE = /^\[Image(?: (\d+)x(\d+))?\]$/gm;
const PICTURE_LINE = /^\[Image(?: \d+x\d+)?\](?:\n|$)/gm;

/** A memory in Markdown, as it is read and not as it is stored: of a whole conversation, it tells who has said what. */
export function readableMemory({ content, tags }: Pick<MemoryRecord, 'content' | 'tags'>): string {
  const asker = nameAuthor(readActor(tagValue(tags, 'actor:'))) ?? 'You';
  return readableText(withoutProvenanceLine(content)).replace(
    SPEAKER,
    (_, speaker: string, list: string | undefined, place: number) => {
      // An AI asks once, and whatever comes after the answer is the user's.
      const name = speaker === 'Assistant' ? speaker : place === 0 ? asker : 'You';
      return `${name}:${list ? '\n' : ' '}`;
    },
  );
}

/** The same without the signs that only form a text. In what the user has typed, they mean what they are. */
export function plainMemory(memory: Pick<MemoryRecord, 'content' | 'tags'>): string {
  const text = readableMemory(memory);
  if (tagValue(memory.tags, 'speaker:') === 'user') return text;
  return text
    .split(/^(?=(?:You|Assistant):\s)/m)
    .map((part) => (part.startsWith('You:') ? part : toPlainText(part)))
    .join('');
}

/** The same for what one has said alone. */
export function readableText(content: string): string {
  const { language, code } = CODE.exec(content)?.groups ?? {};
  if (code) return `\`\`\`${language === 'code' ? '' : (language ?? '')}\n${code.trimEnd()}\n\`\`\``;
  return changeOutsideCode(content, (text) =>
    nameLinks(text.replace(PICTURE, (_, width, height) => namePicture(width, height))),
  )
    .replace(KIND, '**$1**\n')
    .replace(HEADER, '');
}

/** Writes the links of an answer as "the tide table (https://…)". */
export function readableLinks(content: string): string {
  return changeOutsideCode(content, nameLinks);
}

/**
 * A text without the lines that stand for pictures, for places that show the pictures themselves or need the words
 * only.
 */
export function withoutPictureNotes(content: string): string {
  return content.replace(PICTURE_LINE, '');
}

/** The words of an imported message beside those of its pictures that are there, given as "40x30". */
export function noteMissingPictures(content: string, shownSizes: readonly string[]): string {
  if ((content.match(PICTURE_LINE)?.length ?? 0) <= shownSizes.length) return withoutPictureNotes(content);
  const left = [...shownSizes];
  return content.replace(PICTURE_LINE, (line) => {
    const [, width, height] = /(\d+)x(\d+)/.exec(line) ?? [];
    const place = width ? left.indexOf(`${width}x${height}`) : left.length - 1;
    if (place < 0) return `${nameMissingPicture(width, height)}\n`;
    left.splice(place, 1);
    return '';
  });
}

/** Whether the export held it, nobody knows any more. */
export function nameMissingPicture(width?: string | number, height?: string | number): string {
  return `${namePicture(width, height)} (did not come along with the import)`;
}

export function namePicture(width?: string | number, height?: string | number): string {
  return width && height ? `Picture, ${width} × ${height}` : 'Picture';
}

/** Keeps the address of each link in sight: its name may promise another place. */
function nameLinks(text: string): string {
  return replaceLinks(text, ({ isPicture, text, address, source }) =>
    !isPicture && text && /^https?:\/\//.test(address) ? `${text} (${address})` : source,
  );
}
