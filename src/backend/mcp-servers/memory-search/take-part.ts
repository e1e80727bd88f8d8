import { cutText } from '#shared/texts/cut-text.js';

/** Agents show their model no more than this of an answer, or refuse it. */
const MAX_LENGTH = 20_000;

/** One part of a long answer, under a line that tells how many there are. */
export function takePart(answer: string, part: number): string {
  if (answer.length <= MAX_LENGTH) return answer;
  const parts: string[] = [];
  for (let start = 0; start < answer.length; start += parts.at(-1)!.length) {
    parts.push(cutText(answer.slice(start, start + MAX_LENGTH + 1), MAX_LENGTH));
  }
  return `[Part ${part} of ${parts.length}]\n\n${parts[part - 1] ?? ''}`;
}
