import type { JsonRecord } from '#shared/values/unknown-values.js';
import { ToolError } from '../tool-error.js';

/** What is to stand under a heading, which is named as Markdown writes it: "## Plans" has the level 2. */
export type Section = { heading: string; level: number; title: string; newContent: string };

export function readSection({ heading, newContent }: JsonRecord): Section {
  if (typeof heading !== 'string' || !heading.trim()) {
    throw new ToolError('heading is required (e.g. `## My Section`).');
  }
  if (typeof newContent !== 'string') {
    throw new ToolError('newContent is required (use an empty string to clear the section body).');
  }
  const [line, hashes = '', title = ''] = /^(#{1,6})[^\S\n]+(\S.*)$/.exec(heading.trim()) ?? [];
  if (!line) {
    throw new ToolError(
      'heading must start with 1-6 `#` characters followed by a space (e.g. `## Section Title`).',
    );
  }
  return { heading: line, level: hashes.length, title, newContent };
}
