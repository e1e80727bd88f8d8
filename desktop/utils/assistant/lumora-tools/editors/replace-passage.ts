import type { JsonRecord } from '#shared/values/unknown-values.js';
import { ToolError } from '../tool-error.js';

type Passage = { find: string; replace: string };

type Place = {
  /** Such as "current draft". */
  name: string;
  /** What to do when the passage is not there. */
  advice: string;
};

export function readPassage({ find, replace }: JsonRecord): Passage {
  if (typeof find !== 'string' || !find)
    throw new ToolError('find is required and must be a non-empty string.');
  if (typeof replace !== 'string')
    throw new ToolError('replace is required (use an empty string to delete).');
  return { find, replace };
}

/** Replaces the one passage that reads exactly so. The model is told when there is none, or more than one. */
export function replacePassage(text: string, { find, replace }: Passage, { name, advice }: Place): string {
  const parts = text.split(find);
  const count = parts.length - 1;
  if (count === 0) throw new ToolError(`find text not found in the ${name}. ${advice}`);
  if (count > 1) {
    throw new ToolError(
      `find text appears ${count} times in the ${name} (ambiguous). Include more surrounding context in the find string so the block is unique.`,
    );
  }
  return parts.join(replace);
}
