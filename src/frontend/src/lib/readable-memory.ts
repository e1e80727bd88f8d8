/** Talks are stored with who said what when. */
const SPEAKER = /^(User|Assistant):[^\S\n]*(?:\[[^\]\n]{1,40}\][^\S\n]*)?/gm;
/** Lists, headings and tables have to begin a line. */
const LIST_AFTER_SPEAKER = /^(You:|Assistant:) (?=(?:[-*|]|#+|\d+\.)\s)/gm;
/** Pages and documents are found with lines before their text that tell what they are. */
const HEADER = /^\[(?:Notebook Page|Document): [^\n]*\]\n(?:(?:Breadcrumb|Type): [^\n]*\n)?\n*/;

/** The text of a memory in Markdown, as it is read and not as it is stored. */
export function readableText(content: string): string {
  return content
    .replace(HEADER, '')
    .replace(SPEAKER, (_, speaker) => (speaker === 'User' ? 'You: ' : `${speaker}: `))
    .replace(LIST_AFTER_SPEAKER, '$1\n');
}
