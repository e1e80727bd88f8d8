import { parseModelJson } from '../model-output/parse-model-json.js';
import type { RoundRequest } from './model-round.js';

// For models without a JSON mode, which write a code fence or a sentence around it now and then.

export function askForJsonInWords({ schema }: NonNullable<RoundRequest['json']>): string {
  const form = schema ? ` It has to fit this JSON schema: ${JSON.stringify(schema)}` : '';
  return `Answer with a JSON value and nothing else.${form}`;
}

/** The texts as they are where there is none in them. */
export function takeJson(texts: string[]): string[] {
  const value = parseModelJson(texts.join(''));
  return value === undefined ? texts : [JSON.stringify(value)];
}
