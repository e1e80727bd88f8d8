/** One fact on a line of its own; nothing when it is not known. */
export function factLine(label: string, value: unknown): string {
  return value ? `**${label}:** ${value}\n` : '';
}

export function fence(text: string, language = ''): string {
  return `\`\`\`${language}\n${text}\n\`\`\``;
}
