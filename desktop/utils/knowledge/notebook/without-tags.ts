/** A page's text, with a blank for each tag. A pattern would take minutes where many "<" have no end. */
export function withoutTags(html: string): string {
  const parts: string[] = [];
  let start = 0;
  for (;;) {
    const open = html.indexOf('<', start);
    const close = open < 0 ? -1 : html.indexOf('>', open);
    parts.push(html.slice(start, close < 0 ? undefined : open));
    if (close < 0) return parts.join(' ');
    start = close + 1;
  }
}
