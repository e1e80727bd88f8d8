import { blankCode } from '#shared/texts/split-at-code.js';
import { ToolError } from '../tool-error.js';
import type { Section } from './section.js';

/** What a model can do where a heading is not clear. */
type Advice = { text: string; ifTwice: string; ifMissing: string };

const DRAFT: Advice = {
  text: 'current draft',
  ifTwice:
    'Use find_and_replace_in_piece with more context, or use update_content_piece to rewrite the whole draft.',
  ifMissing: 'Re-read the piece via read_content_piece and use the exact heading line including hashes.',
};

/** Replaces all that follows a heading of a Markdown text, up to the next heading of the same or a higher level. */
export function replaceSection(
  draft: string,
  { heading, level, newContent }: Section,
  advice = DRAFT,
): string {
  const headingEnd = findHeading(draft, heading, advice) + heading.length;
  const lineEnd = draft.indexOf('\n', headingEnd);
  const before = lineEnd < 0 ? `${draft}\n` : draft.slice(0, lineEnd + 1);
  const rest = lineEnd < 0 ? '' : draft.slice(lineEnd + 1);

  const next = new RegExp(`^#{1,${level}}\\s`, 'm').exec(blankCode(draft).slice(draft.length - rest.length));
  const after = next ? rest.slice(next.index) : '';
  return before + (newContent.endsWith('\n') ? newContent : `${newContent}\n`) + after;
}

function findHeading(draft: string, heading: string, { text, ifTwice, ifMissing }: Advice): number {
  const position = draft.indexOf(heading);
  if (draft.indexOf(heading, position + heading.length) > position) {
    throw new ToolError(`heading appears more than once in the ${text}. ${ifTwice}`);
  }
  // "## Intro" also stands inside of "### Intro", whose section would take all parts of this one with it.
  const isWholeLine =
    (position === 0 || draft[position - 1] === '\n') &&
    /^[^\S\n]*(?:\n|$)/.test(draft.slice(position + heading.length)) &&
    blankCode(draft).startsWith('#', position);
  if (isWholeLine) return position;
  throw new ToolError(`heading not found in the ${text}. ${ifMissing}`);
}
