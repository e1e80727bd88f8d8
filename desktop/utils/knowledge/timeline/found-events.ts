import type { TimelineProposal } from '#shared/profile/timeline.js';
import { cutText } from '#shared/texts/cut-text.js';
import { isRecord } from '#shared/values/unknown-values.js';
import { fieldText } from '../../models/model-output/field-text.js';
import { requireModelList } from '../../models/model-output/parse-model-list.js';
import { type EventDate, validateEventDate } from './event-fields.js';

/** An event as a model tells of it. */
export type FoundEvent = Pick<
  TimelineProposal,
  'content' | 'eventDate' | 'eventPrecision' | 'eventConfidence' | 'rationale'
>;

const MAX_LENGTH = 400;

/** Ends the prompts for all texts that a model searches for events. */
export const FOUND_EVENTS_FORM = `Answer with a JSON array alone, without explanation and without code fences. Each element is an object:
{"content": "one factual sentence in the past tense", "eventDate": "YYYY, YYYY-MM or YYYY-MM-DD", "eventPrecision": "year, month or day", "eventConfidence": 0.0 to 1.0, "rationale": "a short quotation from the text, word for word, or the reason"}
Give the most specific date that the text supports, and the precision that fits it: a year alone is "year", a month with its year "month", a full date "day". An empty array is a good answer when there is nothing.`;

/** The events in a model's answer that it is sure enough of and that have a date. Throws when there is no list. */
export function readFoundEvents(answer: string, minConfidence: number): FoundEvent[] {
  return requireModelList(answer)
    .filter(isRecord)
    .flatMap((element) => {
      const { eventPrecision, eventConfidence: confidence } = element;
      const eventConfidence = typeof confidence === 'number' ? Math.min(1, confidence) : 0;
      const content = cutText(fieldText(element.content), MAX_LENGTH);
      const eventDate = fieldText(element.eventDate);
      if (!content || eventConfidence < minConfidence || validateEventDate(eventDate, eventPrecision))
        return [];
      return [
        {
          content,
          // Both were looked at just now.
          ...({ eventDate, eventPrecision } as EventDate),
          eventConfidence,
          rationale: cutText(fieldText(element.rationale), MAX_LENGTH),
        },
      ];
    });
}
