import type { AnswerSegmentType } from '#shared/chat/chat-reply.js';

type AnswerSegment = { type: AnswerSegmentType; content: string };

/** The first three words are common in bold type, so they count only behind their sign. */
const MARKER =
  /((?:\u{1F914}\s*\*\*THOUGHT|\u{1F6E0}\u{FE0F}\s*\*\*ACTION|\u{1F4DD}\s*\*\*SUMMARY|\*\*(?:THINKING|PLANNING|ANALYSIS|RESULT|CONCLUSION))\*\*:?)/iu;

/** Cuts an answer at the markers that the prompt offers the model. Gives at least one segment. */
export function parseMultiTurnResponse(text: string): AnswerSegment[] {
  const [lead = '', ...rest] = text.split(MARKER);
  const segments: AnswerSegment[] = [{ type: 'assistantText', content: lead.trim() }];
  for (let index = 0; index < rest.length; index += 2) {
    segments.push({ type: getSegmentType(rest[index]!), content: rest[index + 1]!.trim() });
  }
  const filled = segments.filter(({ content }) => content !== '');
  return filled.length > 0 ? filled : [{ type: 'assistantText', content: text.trim() }];
}

function getSegmentType(marker: string): AnswerSegmentType {
  if (/thought|thinking|planning|analysis/i.test(marker)) return 'thought';
  return /action|executing/i.test(marker) ? 'action' : 'assistantText';
}
