const NAME_LINES = /(?:^|\n)\[Attached: [^\n]*\]$/;

/** Names the files that were sent with a message, each in a line of its own. Often there are no other words. */
export function addFileNames(text: string, names: readonly string[]): string {
  return [text, ...names.map((name) => `[Attached: ${name}]`)].filter(Boolean).join('\n');
}

/** The message as it was stored before its files were named. */
export function withoutFileNames(text: string): string {
  let words = text;
  while (NAME_LINES.test(words)) words = words.replace(NAME_LINES, '');
  return words;
}
