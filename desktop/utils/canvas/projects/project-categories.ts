import type { CategoryContextBlock, ProjectCategory } from '#shared/projects/projects.js';
import { isRecord, textOf } from '#shared/values/unknown-values.js';

export type WholeCategory = ProjectCategory & Required<Omit<ProjectCategory, 'contextSummaryError'>>;

/** A category as readers get it: one that never had shared context is stored without the fields for it. */
export function hydrateCategoryDefaults(category: ProjectCategory): WholeCategory {
  const { contextBlocks, contextSummary, contextSummaryUpdatedAt, contextSummaryStatus } = category;
  return {
    ...category,
    contextBlocks: Array.isArray(contextBlocks) ? contextBlocks : [],
    contextSummary: contextSummary || '',
    contextSummaryUpdatedAt: contextSummaryUpdatedAt || null,
    contextSummaryStatus: contextSummaryStatus || 'idle',
  };
}

/** Blocks as they come from outside. Those without a text of their own are dropped. */
export function sanitizeContextBlocks(blocks: unknown[]): CategoryContextBlock[] {
  const now = new Date();
  return blocks.flatMap((block, position) => {
    if (!isRecord(block) || typeof block.content !== 'string') return [];
    const { id, title, content, createdAt } = block;
    return {
      id: typeof id === 'string' && id ? id : `blk_${now.getTime().toString(36)}_${position}`,
      title: textOf(title),
      content,
      createdAt: typeof createdAt === 'string' ? createdAt : now.toISOString(),
      updatedAt: now.toISOString(),
    };
  });
}

/** Whether the new notes lack a text of the old ones. */
export function isTextTakenOut(
  old: readonly CategoryContextBlock[] = [],
  now: readonly CategoryContextBlock[],
): boolean {
  const listTexts = ({ title, content }: CategoryContextBlock) => [title.trim(), content.trim()];
  const kept = now.flatMap(listTexts);
  return old.flatMap(listTexts).some((text) => !kept.some((longer) => longer.includes(text)));
}
