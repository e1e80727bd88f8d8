/** Whether a text is a page for browsers, as gateways answer it in place of words. Nobody wants to read its source. */
export function isPage(text: string): boolean {
  return /<(!doctype|html|head|body|\?xml)\b/i.test(text);
}
