/** One fact on a line of its own; nothing when it is not known. */
export function factLine(label: string, value: unknown): string {
  return value ? `**${label}:** ${value}\n` : '';
}

export function fence(text: string, language = ''): string {
  let sign = '```';
  // A text with fences of its own, as many notes have them, would end this one.
  while (text.includes(sign)) sign += '`';
  return `${sign}${language}\n${text}\n${sign}`;
}
