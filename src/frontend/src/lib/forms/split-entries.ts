/** What ends an entry where several are typed into one field. Chinese, Japanese and Arabic keyboards have signs of their own. */
const ENDS = {
  ',': /[,，、､،\n]/,
  ';': /[;；؛]/,
  '\n': /\n/,
};

export function endsEntry(typed: string): boolean {
  return ENDS[','].test(typed);
}

export function splitEntries(text: string, separator: keyof typeof ENDS = ','): string[] {
  return text
    .split(ENDS[separator])
    .map((entry) => entry.trim())
    .filter(Boolean);
}
