export function listLines(lines, empty) {
  return lines.length > 0 ? lines.join('\n') : empty;
}

export function dayOf(time) {
  return String(time ?? '').slice(0, 'YYYY-MM-DD'.length);
}
