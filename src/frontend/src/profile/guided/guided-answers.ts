import { splitEntries } from '#lib/forms/split-entries.js';
import type { GuidedAnswer } from '#shared/profile/guided-profile.js';

/** A text, or the rows of a list while they are written one by one. */
export type GuidedAnswerDraft = string | string[];

/** An answer as the server takes it. */
export function toGuidedAnswer(id: string, answer: GuidedAnswerDraft): GuidedAnswer {
  const text = toAnswerText(answer);
  return typeof answer === 'string' ? { id, text } : { id, text, items: cleanRows(answer) };
}

/** An answer to be read. */
export function toAnswerText(answer: GuidedAnswerDraft): string {
  return typeof answer === 'string' ? answer : cleanRows(answer).join('; ');
}

/** One for each item, and an empty one where there is none. */
export function toRows(answer: GuidedAnswerDraft): string[] {
  const rows =
    typeof answer === 'string' ? answer.split('\n').flatMap((line) => splitEntries(line, ';')) : answer;
  return rows.length > 0 ? rows : [''];
}

export function cleanRows(rows: string[]): string[] {
  return rows.map((row) => row.trim()).filter(Boolean);
}
