/** The day of a digest, such as "Tue, Mar 3". */
export function formatDigestDate(date: string): string {
  // Noon is the same day in every time zone of the reader.
  return new Date(`${date}T12:00:00`).toLocaleDateString(undefined, {
    weekday: 'short',
    month: 'short',
    day: 'numeric',
  });
}

/** Models often write their line breaks out as a backslash and a letter. */
export function readLineBreaks(text: string): string {
  return text.replace(/(\\r)?\\n/g, '\n');
}

/** As in "1 story" and "2 stories". */
export function countOf(count: number, one: string, many = `${one}s`): string {
  return `${count.toLocaleString()} ${count === 1 ? one : many}`;
}
