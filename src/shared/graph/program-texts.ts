import { sumText } from '../texts/sum-text.js';
import { type JsonRecord, recordOf, textOf } from '../values/unknown-values.js';

/** Where a node keeps marks of the texts that programs outside have written into it, by field. */
const MARKS = 'programTexts';

/**
 * What a program writes into a node, with a note that it did: for as long as a text stays as it is, programs may replace it
 * without asking the user. What a program says of that itself does not count.
 */
export function signProgramTexts(fields: JsonRecord, known: JsonRecord = {}): JsonRecord {
  const { [MARKS]: _, ...given } = fields;
  const marks = Object.entries(given).flatMap(([name, text]) =>
    typeof text === 'string' && text ? [[name, sumText(text)]] : [],
  );
  return { ...given, [MARKS]: { ...recordOf(known[MARKS]), ...Object.fromEntries(marks) } };
}

/** Whether a field still says what a program has written there, so that nothing of the user goes with it. */
export function isProgramText(data: JsonRecord, name: string): boolean {
  const text = textOf(data[name]);
  return text === '' || recordOf(data[MARKS])[name] === sumText(text);
}
