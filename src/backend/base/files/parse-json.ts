/** For whatever lies in a profile: some editors of Windows put a mark before the text, which JSON does not allow. */
export function parseJson(text: string): unknown {
  return JSON.parse(withoutFileMark(text));
}

export function withoutFileMark(text: string): string {
  return text.startsWith('\uFEFF') ? text.slice(1) : text;
}
