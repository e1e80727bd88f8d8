/*
 * Picks the description, takeaways and questions for an article out of a model's parsed answer,
 * whose shape can't be relied on. Each reader tries a list of possible keys in order, takes the
 * first value of the right type, then cleans it and cuts it to a limit.
 */
import { cutText } from '#shared/texts/cut-text.js';
import { isRecord, type JsonRecord, listOf } from '#shared/values/unknown-values.js';
import type { FinalizeOutput } from '#shared/writing/writing-steps.js';
import { fieldText } from '../../../utils/models/model-output/field-text.js';

const MAX_DESCRIPTION_LENGTH = 200;
const MAX_ITEMS = 5;

// Models know these things by many names, whatever the prompt says.
const DESCRIPTION_KEYS = ['metaDescription', 'meta_description', 'meta', 'description'];
const BULLET_KEYS = [
  'bulletSummary',
  'bullet_summary',
  'bullets',
  'summary_bullets',
  'takeaways',
  'keyTakeaways',
  'key_takeaways',
  'keyPoints',
  'key_points',
  'highlights',
  'summary',
];
const FAQ_KEYS = ['faqs', 'faq', 'frequentlyAskedQuestions', 'frequently_asked_questions', 'questions'];

/** The article has these marks already, and two of them would show. */
const LIST_SIGN = /^[-*+•–—]\s+/;
/**
 * Turns '**Why?**' into 'Why?' but leaves '**Why** now?' alone, as only part of it is bold.
 */
const WHOLLY_BOLD = /^\*\*([^*]+)\*\*$/;

export function readMetaDescription(answer: JsonRecord): string {
  // Values that are no strings are passed over: with meta: 7 and description: 'Tides' the result
  // is 'Tides'.
  const description = DESCRIPTION_KEYS.map((key) => answer[key]).find((value) => typeof value === 'string');
  return cutText(description ?? '', MAX_DESCRIPTION_LENGTH);
}

export function readBullets(answer: JsonRecord): string[] {
  // Empty items go before the cut, so they take none of the five places.
  return findList(answer, BULLET_KEYS)
    .map((bullet) => fieldText(bullet).replace(LIST_SIGN, ''))
    .filter(Boolean)
    .slice(0, MAX_ITEMS);
}

export function readFaqs(answer: JsonRecord): FinalizeOutput['faqs'] {
  return findList(answer, FAQ_KEYS)
    .filter(isRecord)
    .map(({ question, q, answer, a }) => ({
      question: fieldText(question || q).replace(WHOLLY_BOLD, '$1'),
      answer: fieldText(answer || a),
    }))
    .filter(({ question, answer }) => question && answer)
    .slice(0, MAX_ITEMS);
}

function findList(answer: JsonRecord, keys: string[]): unknown[] {
  // An array wins even when it is empty, and later keys are then not tried.
  return listOf(keys.map((key) => answer[key]).find(Array.isArray));
}
