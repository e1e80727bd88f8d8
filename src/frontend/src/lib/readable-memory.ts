import { changeOutsideCode } from './markdown/plain-text.js';

/** Talks are stored with who said what when. */
const SPEAKER = /^(User|Assistant):[^\S\n]*(?:\[[^\]\n]{1,40}\][^\S\n]*)?/gm;
/** Lists, headings and tables have to begin a line. */
const LIST_AFTER_SPEAKER = /^(You:|Assistant:) (?=(?:[-*|]|#+|\d+\.)\s)/gm;
/** Pages and documents are found with lines before their text that tell what they are. */
const HEADER = /^\[(?:Notebook Page|Document): [^\n]*\]\n(?:(?:Breadcrumb|Type): [^\n]*\n)?\n*/;

/** Imports begin with these what is no plain speech. */
const CODE = /^\[Code(?:: (?<language>[^\]\n]+)| output)\]\n(?<code>.*)$/s;
const KIND = /^\[(Thinking|Custom Instructions|Tool error|Browsing result|Browsing quote from [^\]\n]+)\]\n/;
const PICTURE = /^\[Image(?: (\d+)x(\d+))?\]$/gm;
const LINK = /(?<!!)\[([^[\]\n]{1,200})\]\((https?:\/\/[^\s()]{1,2000})\)/g;

/** The text of a memory in Markdown, as it is read and not as it is stored. */
export function readableText(content: string): string {
  const { language, code } = CODE.exec(content)?.groups ?? {};
  if (code) return `\`\`\`${language === 'code' ? '' : (language ?? '')}\n${code.trimEnd()}\n\`\`\``;
  return changeOutsideCode(content, (text) =>
    text
      .replace(PICTURE, (_, width, height) => (width ? `Picture, ${width} × ${height}` : 'Picture'))
      // The address stays in sight: a name may promise another place.
      .replace(LINK, '$1 ($2)'),
  )
    .replace(KIND, '**$1**\n')
    .replace(HEADER, '')
    .replace(SPEAKER, (_, speaker) => (speaker === 'User' ? 'You: ' : `${speaker}: `))
    .replace(LIST_AFTER_SPEAKER, '$1\n');
}
