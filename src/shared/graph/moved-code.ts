import { type JsonRecord, listOf, recordOf, textOf } from '../values/unknown-values.js';

/** Long code that went from an answer into a file: what stands in its place, and the code with its fences. */
export type MovedCode = { reference: string; block: string };

/** The text of an answer as it was said. The user reads the code beside it, but whoever is told of it needs it here. */
export function restoreCode(text: string, { movedCode }: JsonRecord): string {
  return listOf(movedCode)
    .map(recordOf)
    .reduce<string>((restored, { reference, block }) => {
      return textOf(reference) ? restored.replace(textOf(reference), () => textOf(block)) : restored;
    }, text);
}
