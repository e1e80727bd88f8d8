const CODE = /(^```[^\n]*\n[\s\S]*?^```)/m;

/** Markdown as one would read it aloud: without the signs that only form it. Code stays as it is. */
export function toPlainText(markdown: string): string {
  return changeOutsideCode(markdown, unwrap);
}

export function changeOutsideCode(markdown: string, change: (text: string) => string): string {
  return markdown
    .split(CODE)
    .map((part, index) => (index % 2 ? part : change(part)))
    .join('');
}

function unwrap(text: string): string {
  return text
    .replace(/^[^\S\n]*#+[^\S\n]+/gm, '')
    .replace(/^([^\S\n]*)[-*][^\S\n]+/gm, '$1• ')
    .replace(/\*\*(?!\s)([^*\n]+)(?<!\s)\*\*/g, '$1')
    .replace(/`([^`\n]+)`/g, '$1');
}
