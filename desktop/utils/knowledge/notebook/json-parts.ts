import { setImmediate as nextTurn } from 'node:timers/promises';

const RECORDS_IN_PART = 1000;

/** A long list as JSON, part by part: written at once, it would keep all requests waiting. */
export async function* jsonParts(records: readonly unknown[]): AsyncGenerator<string> {
  yield '[';
  for (let start = 0; start < records.length; start += RECORDS_IN_PART) {
    const part = JSON.stringify(records.slice(start, start + RECORDS_IN_PART));
    yield (start > 0 ? ',' : '') + part.slice(1, -1);
    await nextTurn();
  }
  yield ']';
}
