/*
 * Asks a chat model for an editorial look at a finished news digest. The directive goes into the
 * system text, while the stories, the interests and any overview written earlier that day go into
 * the prompt. Both are handed with the model's name to the shared asking function, and its result
 * goes back to the caller unchanged. No state is kept between calls, so an earlier overview counts
 * only when the request brings it along.
 */
import type { NewsInterest, NewsOverview, NewsStory } from '#shared/news/news.js';
import type { ChatModelServices } from '../../../models/chat/write-with-chat-model.js';
import { askForOverview } from '../ask-for-overview.js';
import { describeDirective, describeInterests } from '../prompt-parts.js';

type OverviewRequest = {
  /**
   * Their order gives the numbers that they carry in the prompt.
   */
  stories: NewsStory[];
  /** What was written of the same day before. */
  earlier: string;
  directive: string;
  interests: NewsInterest[];
  model: string;
};

/** A look at the whole digest, by the one who has made it. Null when none came of it: the digest does without. */
export async function runOverviewPass(
  services: ChatModelServices,
  { stories, earlier, directive, interests, model }: OverviewRequest,
): Promise<NewsOverview | null> {
  return askForOverview(services, {
    system: writeInstructions(directive),
    prompt: describeDigest({ stories, earlier, interests }),
    feature: 'news-overview',
    model,
  });
}

function writeInstructions(directive: string): string {
  // The names of the answer's keys stand twice, in the rules and in the sample object, so a
  // renamed key has to change in both places.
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

function describeDigest({
  stories,
  earlier,
  interests,
}: Pick<OverviewRequest, 'stories' | 'earlier' | 'interests'>): string {
  // Optional parts are spread in as lists, so an absent one leaves no stray blank line. A first
  // story "Tides" without a reason or interests becomes a blank line, "[1] Tides" and "(no
  // whyItMatters)".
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
    ...(earlier
      ? [
          '',
          'Earlier today you wrote this overview. It will be replaced by yours: keep in it what still deserves attention.',
          earlier,
        ]
      : []),
    '',
    'Write an editorial overview of this digest.',
  ].join('\n');
}
