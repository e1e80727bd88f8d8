/*
 * Builds the two texts with which a model condenses the notes of a category: a fixed system prompt
 * and a prompt made anew from its name and blocks.
 */
import type { CategoryContextBlock } from '#shared/projects/projects.js';

/**
 * The length asked for stays below the 2048 tokens that `askModel` allows, where an answer that
 * breaks off is thrown away.
 */
const SYSTEM_PROMPT = `You condense the shared notes of a category of projects into one summary. The summary is put into every chat of those projects, in place of the notes, so it has to be dense and to stand on its own.

- Write at most about 1500 tokens; less when the notes say less.
- Keep what is concrete: facts, conventions, names, links and constraints.
- Drop pleasantries and commentary.
- Never add anything that the notes do not say.

Answer with plain text that can stand under the heading "## Shared context". Write no introduction and no closing remark, and do not quote the notes.`;

export function buildSummaryPrompts(category: { name: string; contextBlocks: CategoryContextBlock[] }) {
  // A blank title gives way to the block's position, counted from 1: the second block becomes "###
  // Block 2".
  const blocks = category.contextBlocks.map(
    ({ title, content }, index) => `### ${title.trim() || `Block ${index + 1}`}\n${content.trim()}`,
  );
  const introduction = [
    `Category name: "${category.name}"`,
    'The notes follow word for word. Condense them into one text.',
  ];
  return { system: SYSTEM_PROMPT, prompt: [...introduction, ...blocks].join('\n\n') };
}
