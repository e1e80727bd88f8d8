/*
 * Leads an interview with the help of a model: askQuestion looks for a gap in the timeline and
 * describeEvent turns the answer into one sentence. Nothing is stored here and no state is kept
 * between calls, so the caller passes the earlier questions and answers each time and adds the
 * finished event itself. The date comes from the user and is only shown to the model, not read
 * back from it.
 */
import type { Answered, TimelineListing } from '#shared/profile/timeline.js';
import { cutText } from '#shared/texts/cut-text.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { parseModelJson } from '../../models/model-output/parse-model-json.js';
import { createTimelineModel, type TimelineModelServices } from './ask-timeline-model.js';
import type { EventDate } from './event-fields.js';
import type { Timeline } from './timeline.js';

const MAX_LISTED = 50;
const MAX_LISTED_LENGTH = 100;
/**
 * Earlier answers only show the model what was covered, so a beginning is enough; their questions
 * stay whole.
 */
const MAX_PREVIOUS_LENGTH = 200;
const MAX_ANSWER_LENGTH = 2000;
/** A shorter text from the model is a failure in disguise. */
const MIN_EVENT_LENGTH = 5;
/**
 * Limits only the user's own words when they stand in for the model's sentence.
 */
const MAX_EVENT_LENGTH = 300;

/** Asks the user about moments that the timeline lacks, and puts each answer into the words of an event. */
export function createTimelineInterview(services: TimelineModelServices, timeline: Timeline) {
  const askModel = createTimelineModel(services);

  // Takes surrounding quotation marks off the model's answer. A lone mark in `"Where did you
  // live?` goes, while `What does "home" mean to you?` stays as it is, because no mark stands at
  // either end.
  async function askQuestion(previous: readonly Answered[]): Promise<string> {
    const { userDateOfBirth } = services.settingsManager.getSettings();
    const existing = summarizeExisting(await timeline.listEventsAndDatedKeystones());
    const answer = await askModel({
      system: writeQuestionPrompt(describeBirth(userDateOfBirth), existing, previous),
      prompt: 'Ask your next interview question.',
    });
    // Some models put marks around the whole, or forget one of the two. Others belong to the question.
    const question = answer.trim().replace(/^(?:"(.*)"|"([^"]*)|([^"]*)"|'(.*)')$/s, '$1$2$3$4');
    // Also reached when the answer was nothing but a pair of quotation marks.
    if (!question) throw new Error('empty question from LLM');
    return question;
  }

  async function describeEvent(answered: Answered, date: EventDate): Promise<string> {
    const text = await askModel({
      system: writeEventPrompt(answered, date),
      prompt: 'Distill into a clean timeline event.',
    });
    const content = textOf(recordOf(parseModelJson(text)).content).trim();
    // An answer such as "Ok." has 3 characters, so the user's own words become the event instead
    // of being lost.
    return content.length >= MIN_EVENT_LENGTH ? content : cutText(answered.answer.trim(), MAX_EVENT_LENGTH);
  }

  return { askQuestion, describeEvent };
}

/**
 * Lists events and keystones by date as one text. Dates are compared as strings, which puts "2019"
 * before "2019-05" and that before "2020"; undated ones come first. Beyond 50 entries, the later
 * ones are cut off.
 */
function summarizeExisting({ events, keystones }: TimelineListing): string {
  const lines = [...events, ...keystones]
    .map(({ eventDate, content }) => ({ date: eventDate ?? '', content }))
    .sort((a, b) => (a.date < b.date ? -1 : Number(a.date > b.date)))
    .slice(0, MAX_LISTED)
    .map(({ date, content }) => `${date} — ${cutText(content, MAX_LISTED_LENGTH)}`);
  return lines.join('\n') || '(none yet)';
}

/**
 * Gives the model an age to reckon periods of life with. Only the years are subtracted, hence
 * "around": someone born in December 1990 counts as 35 from January 2025. A year that cannot be
 * read, or one that is not in the past, leaves the age out.
 */
function describeBirth(date: string | null): string {
  if (!date) return 'USER DATE OF BIRTH: not set';
  const year = Number.parseInt(date.slice(0, 4), 10);
  const age = year ? new Date().getFullYear() - year : 0;
  return `USER DATE OF BIRTH: ${date}${age > 0 ? ` (currently around age ${age})` : ''}`;
}

/**
 * Both lists have a text for the empty case, so the model is told that nothing is there yet
 * instead of finding a bare heading.
 */
function writeQuestionPrompt(birth: string, existing: string, previous: readonly Answered[]): string {
  const pairs = previous.map(
    ({ question, answer }) => `Q: ${question}\nA: ${cutText(answer, MAX_PREVIOUS_LENGTH)}`,
  );
  return `You conduct a personal timeline interview for Kestrelbay. Your goal is one thoughtful question that brings out a notable event of the user's life, a milestone or a moment that shaped a year, which is not yet on their timeline.

${birth}

Events on the timeline:
${existing}

Questions and answers of this interview:
${pairs.join('\n\n') || '(first question of this session)'}

Guidelines:
1. When you know the date of birth, aim at periods of life that have gaps, such as the late teens or the early twenties. When you don't, ask open questions about eras.
2. Prefer open questions that invite the user to tell a story or to name a notable moment.
3. Aim at milestones and at what shapes a year: moves, graduations, publications, relationships, changes of career, meaningful trips, decisions with consequences, formative encounters.
4. Avoid what the events or the earlier questions cover already.
5. When the timeline is dense, go deeper into smaller but meaningful moments of years that it covers.
6. Answer with the question alone: no preamble, no number, no quotation marks, no explanation.`;
}

/**
 * Asks for `content` alone, the one field that describeEvent reads.
 */
function writeEventPrompt({ question, answer }: Answered, { eventDate, eventPrecision }: EventDate): string {
  return `You put a user's answer in a conversation into the words of an event on their timeline.

The question: ${question}
The user's answer: ${cutText(answer, MAX_ANSWER_LENGTH)}
The date that the user gave: ${eventDate} (precision: ${eventPrecision})

Rules:
- One concise sentence in the past tense, with the substance of the event.
- No hedging, no "I", and no guesses about the date, which the user has given.
- Keep the names, places and outcomes that the user mentioned.
- Invent nothing.

Answer with this JSON object alone, without Markdown or prose:
{"content": "the event"}`;
}
