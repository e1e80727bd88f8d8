/*
 * Asks the model for an editorial look at a finished news digest and turns the reply into an
 * overview with callouts. The instructions carry the user's directive and the answer's shape,
 * while the prompt carries the interests and the numbered stories. The reply is parsed field by
 * field despite the schema, and whatever yields nothing usable becomes null.
 */
import type { NewsInterest, NewsOverview, NewsStory } from '../../../../src/shared/news.js';
import { isRecord, listOf } from '../../../../src/shared/records.js';
import { askForJson } from '../../chat/ask-for-json.js';
import { fieldText } from '../../model-output/field-text.js';
import { parseModelJson } from '../../model-output/parse-model-json.js';
import { describeDirective, describeInterests } from '../prompt-parts.js';

/**
 * The same shape is spelled out at the end of `writeInstructions` and read by `parseOverview`, so
 * a change to a field must be made in all three.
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

type OverviewRequest = {
  stories: NewsStory[];
  directive: string;
  interests: NewsInterest[];
  model: string;
};

/** A look at the whole digest, by the one who has made it. Null when none came of it: the digest does without. */
export async function runOverviewPass({
  stories,
  directive,
  interests,
  model,
}: OverviewRequest): Promise<NewsOverview | null> {
  const reply = await askForJson({
    system: writeInstructions(directive),
    prompt: describeDigest(stories, interests),
    schema: LUMORA_OVERVIEW_SCHEMA,
    feature: 'news-overview',
    model,
  });
  // A reply without `text` carries no answer to parse.
  return 'text' in reply ? parseOverview(reply.text) : null;
}

function parseOverview(text: string): NewsOverview | null {
  const answer = parseModelJson(text);
  if (!isRecord(answer)) return null;
  const overview = fieldText(answer.overview);
  // Entries that are not objects, or that lack a title or a note, are dropped one by one, so a bad
  // callout does not cost the rest. Titles are not compared with the stories here.
  const callouts = listOf(answer.callouts)
    .filter(isRecord)
    .map(({ storyTitle, note }) => ({ storyTitle: fieldText(storyTitle), note: fieldText(note) }))
    .filter(({ storyTitle, note }) => storyTitle && note);
  // Either part is enough: an empty overview with one callout is kept, but an empty overview with
  // no callouts gives null.
  return overview || callouts.length > 0 ? { overview, callouts } : null;
}

/**
 * The directive comes before the demand for plain JSON, which thus stays the last thing said.
 */
function writeInstructions(directive: string): string {
  return [
    'You have just curated the news digest below for the user. Now reflect on it as a whole and write the editorial overview that a careful reader would value beside the stories.',
    '',
    '- `overview`: 1 to 3 short paragraphs that point out cross-cutting threads, unusual concentrations or absences, or framing that reading the stories one by one would miss. Be specific, never generic.',
    "- `callouts`: 0 to 3 stories to draw the user's eye to. `storyTitle` matches the story's title exactly; `note` says in one or two sentences why it deserves extra attention in this digest. Do not restate its why-it-matters text.",
    '- Voice: you are Lumora and speak to the user in the first person, as a knowledgeable curator who knows their work. Substantive, not breezy.',
    '- A short or thin digest may get a shorter overview, and an empty list of callouts is fine. Pad nothing.',
    ...describeDirective(directive),
    '',
    'Answer with one JSON object only, without prose or Markdown fences:',
    '{"overview": "...", "callouts": [{"storyTitle": "...", "note": "..."}]}',
  ].join('\n');
}

/**
 * Each story is given by its title, its reason and its related interests, if there are some. Two
 * stories appear as `[1]` and `[2]` under `Digest stories (2):`, and a missing reason is marked as
 * such instead of leaving a blank line.
 */
function describeDigest(stories: NewsStory[], interests: NewsInterest[]): string {
  return [
    ...describeInterests(interests),
    '',
    `Digest stories (${stories.length}):`,
    ...stories.flatMap(({ title, whyItMatters, relatedInterests }, index) => [
      '',
      `[${index + 1}] ${title}`,
      whyItMatters || '(no whyItMatters)',
      ...(relatedInterests.length > 0 ? [`Related interests: ${relatedInterests.join(', ')}`] : []),
    ]),
    '',
    'Write an editorial overview of this digest.',
  ].join('\n');
}
