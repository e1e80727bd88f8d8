import { describeReadings } from '#lib/words/describe-readings.js';
import { formatDay } from '#lib/words/format-times.js';
import { joinFacts } from '#lib/words/join-facts.js';
import type { Keystone } from '#shared/memory/keystones.js';
import { ownValue, textOf } from '#shared/values/unknown-values.js';

const FINDERS: Record<string, string> = {
  miner: 'Found in what you have said and noted',
  interview: 'From your answer to a question',
};

/** What a proposal rests on, as far as it tells: why it was made and what the user has said, or else how it came here. */
export function originOf({ evidence, source = '', createdAt, readFrom }: Keystone): string {
  const [reason, quote, date] = [evidence?.reason, evidence?.quote, evidence?.date].map(textOf);
  const said = quote && `${date ? `On ${formatDay(date)} you said` : 'You said'}: “${quote}”`;
  const finder = ownValue(FINDERS, source) ?? 'Proposed';
  const way = reason || said ? [reason, said] : [finder, createdAt && formatDay(createdAt)];
  return joinFacts(...way, readFrom && describeReadings(readFrom));
}
