const HTML_KINDS = ['html', 'htm', 'xhtml'];
const SHORTEST_DOCUMENT = 10;

/** Whether a written file can be shown as a page. */
export function isHtmlFile(filePath: string, content: string | undefined): boolean {
  return isHtmlDocument(filePath.split('.').at(-1)!, content);
}

/** The same for a content whose kind, such as the language of a code block, is known by name. */
export function isHtmlDocument(kind: string | undefined, content: string | undefined): boolean {
  if (!content || content.length < SHORTEST_DOCUMENT) return false;
  if (HTML_KINDS.includes(kind?.toLowerCase() ?? '')) return true;
  const start = content.slice(0, 2000).toLowerCase();
  return (
    /<!doctype html|<html/.test(start) ||
    (start.includes('<body') && /<\/(body|head|div|main|section|article)>/.test(start))
  );
}
