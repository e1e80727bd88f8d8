/*
 * Asks a model for an editorial text and a few callouts on a digest whose trends are already
 * settled. The system text holds the rules, the directive and the form of the answer; the prompt
 * holds the interests and the trends. It runs after the trends are written and before the digest
 * is stored, and a null result is stored as it is.
 */
import type { NewsInterest, NewsOverview } from '#shared/news/news.js';
import type { Trend } from '#shared/news/twitter-trends.js';
import type { ChatModelServices } from '../../../models/chat/write-with-chat-model.js';
import { askForOverview } from '../../news/ask-for-overview.js';
import { describeDirective, describeInterests } from '../../news/prompt-parts.js';

type OverviewRequest = { trends: Trend[]; directive: string; interests: NewsInterest[] };

/** A look at the whole digest. Null when none came of it: the digest does without. */
export async function runOverviewPass(
  services: ChatModelServices,
  { trends, directive, interests }: OverviewRequest,
): Promise<NewsOverview | null> {
  return askForOverview(services, {
    system: writeInstructions(directive),
    prompt: describeDigest(trends, interests),
    feature: 'twitter-trends-overview',
  });
}

/**
 * Callouts refer to a trend by its title and not by its number, which is why the text insists on
 * an exact match.
 */
function writeInstructions(directive: string): string {
  return [
    'You have just made the digest of Twitter trends below. Now reflect on it as a whole and write the editorial overview that a careful reader would value beside the trends.',
    '- `overview`: 1 to 3 short paragraphs that notice cross-cutting threads, unusual concentrations or absences, or framing that reading the trends one by one would miss. Be specific, never generic.',
    "- `callouts`: 0 to 3 trends to draw the user's eye to. `storyTitle` matches the trend's title exactly; `note` says in 1 or 2 sentences why it deserves extra attention in this digest.",
    '- Voice: you are Lumora and speak to the user as a knowledgeable curator, in the first person where it fits. Substantive, not breezy.',
    '- A short or thin digest may get a shorter overview, and an empty list of callouts is fine. Add nothing to fill it.',
    ...describeDirective(directive),
    'Answer with one JSON object only, without prose or code fences:',
    '{"overview": "...", "callouts": [{"storyTitle": "...", "note": "..."}]}',
  ].join('\n');
}

/**
 * The cited tweets are left out: the model judges the digest by titles, reasons and interests
 * alone. `parseSynthesisResponse` requires a title but accepts a trend without a reason, hence the
 * placeholder, which keeps the three lines of each trend in place.
 */
function describeDigest(trends: Trend[], interests: NewsInterest[]): string {
  return [
    ...describeInterests(interests),
    '',
    `Digest trends (${trends.length}):`,
    ...trends.flatMap(({ title, whyItMatters, relatedInterests }, index) => [
      '',
      `[${index + 1}] ${title}`,
      whyItMatters || '(no whyItMatters)',
      `Related interests: ${relatedInterests.join(', ')}`,
    ]),
    '',
    'Write an editorial overview of this digest.',
  ].join('\n');
}
