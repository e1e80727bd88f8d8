import type { JsonRecord } from '../values/unknown-values.js';

/** The user's own document out of a project of Claude's. It lies among the imported chats, and is none: nobody has said it. */
export function isProjectDocument({ type }: JsonRecord): boolean {
  return type === 'claude_project_document';
}
