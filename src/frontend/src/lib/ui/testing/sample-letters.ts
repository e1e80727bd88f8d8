/**
 * Makes up letters and notes by walking through fixed titles and texts by index, so a count gives
 * the same entries each time, apart from their dates. Six titles and four texts repeat at
 * different paces, so a pair comes back only after twelve entries.
 */
export type Letter = { id: string; title: string; text: string; writtenAt: string; kind: 'letter' | 'note' };

const TITLES = [
  'What the harbour master told us about the tide',
  'Donaudampfschifffahrtsgesellschaftskapitänsmützenabzeichen und andere Wörter, die nicht in eine Spalte passen',
  '关于记忆与遗忘的笔记：我们为什么写日记，以及第二天还剩下什么',
  'Packing list',
  'https://example.org/a/very/long/address/without/any/blank/that/a/line/could/break/at/index.html',
  'Über die Frage, wer entscheidet',
];

const TEXTS = [
  'High water was at six. We waited on the pier until the ferry came, and spoke about who decides what a model may remember.',
  'Kurz notiert: Rückfrage an die Werkstatt, Termin am Donnerstag.',
  '今天下午在图书馆读了三个小时。最有意思的是关于注意力的那一章。',
  '',
];

/** Letters and notes in several languages, the newest first. */
export function writeLetters(count: number): Letter[] {
  // Age grows with the square of the index, in steps of 400 seconds: index 1 is under seven
  // minutes old, index 10 about eleven hours.
  return Array.from({ length: count }, (_, index) => ({
    id: `letter-${index + 1}`,
    title: `${index + 1}. ${TITLES[index % TITLES.length]}`,
    text: TEXTS[index % TEXTS.length]!,
    writtenAt: new Date(Date.now() - index ** 2 * 400_000).toISOString(),
    kind: index % 3 === 1 ? 'note' : 'letter',
  }));
}
