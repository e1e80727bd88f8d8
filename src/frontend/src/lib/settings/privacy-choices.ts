import { type JsonRecord, recordOf } from '#shared/values/unknown-values.js';
import { readStored, store } from '../window/storage.js';

/**
 * What the user wants left out of an export, kept with the profile until they say otherwise. Forgotten, the next export
 * would send everything, without a word. `parse` gets an empty record where nothing was chosen yet.
 */
export function createPrivacyChoices<Choices>(key: string, parse: (kept: JsonRecord) => Choices) {
  function read(): Choices {
    try {
      return parse(recordOf(JSON.parse(readStored(key) ?? '{}')));
    } catch {
      // Choices that cannot be read count as never made.
      return parse({});
    }
  }

  return { read, keep: (choices: Choices) => store(key, JSON.stringify(choices)) };
}
