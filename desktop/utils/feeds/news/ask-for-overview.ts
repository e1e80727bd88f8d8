/*
 * Asks a chat model for an overview of a news digest plus notes on single stories, and checks the
 * reply before use. The schema goes out with the question, yet the answer is parsed as unknown
 * data, and anything unusable ends as null.
 */
import type { NewsOverview } from '#shared/news/news.js';
import { isRecord, listOf } from '#shared/values/unknown-values.js';
import { askForJson } from '../../models/chat/ask-for-json.js';
import type { ChatModelServices } from '../../models/chat/write-with-chat-model.js';
import { fieldText } from '../../models/model-output/field-text.js';
import { parseModelJson } from '../../models/model-output/parse-model-json.js';

/**
 * Its property names must stay in step with those that `parseOverview` reads.
 */
const LUMORA_OVERVIEW_SCHEMA = {
  type: 'object',
  additionalProperties: false,
  required: ['overview', 'callouts'],
  properties: {
    overview: { type: 'string' },
    callouts: {
      type: 'array',
      items: {
        type: 'object',
        additionalProperties: false,
        required: ['storyTitle', 'note'],
        properties: { storyTitle: { type: 'string' }, note: { type: 'string' } },
      },
    },
  },
};

/** Has a model look at a whole digest. Null when nothing came of it: the digest does without. */
export async function askForOverview(
  services: ChatModelServices,
  question: Omit<Parameters<typeof askForJson>[1], 'schema'>,
): Promise<NewsOverview | null> {
  const reply = await askForJson(services, { ...question, schema: LUMORA_OVERVIEW_SCHEMA });
  return 'text' in reply ? parseOverview(reply.text) : null;
}

function parseOverview(text: string): NewsOverview | null {
  const answer = parseModelJson(text);
  if (!isRecord(answer)) return null;
  const overview = fieldText(answer.overview);
  // A callout needs both a title and a note; one with either missing is dropped without costing
  // the others.
  const callouts = listOf(answer.callouts)
    .filter(isRecord)
    .map(({ storyTitle, note }) => ({ storyTitle: fieldText(storyTitle), note: fieldText(note) }))
    .filter(({ storyTitle, note }) => storyTitle && note);
  // Either half is enough: two callouts with an empty overview still count, while an empty
  // overview without callouts gives null.
  return overview || callouts.length > 0 ? { overview, callouts } : null;
}
