import type { SourceReference } from '#shared/profile/timeline.js';

/** What a source is called in the list of an event's sources. */
export function timelineSourceLabel({
  kind,
  id = '',
  domain = '',
  pageId = '',
  path = '',
}: SourceReference): string {
  const labels: Record<string, string> = {
    memory: `Memory ${id.slice(0, 8)}`,
    document: `Document ${id.slice(0, 8)}`,
    notebook_page: `Notebook · ${domain}/${pageId}`,
    workspace_file: `File · ${path}`,
    conversation: isAddedViaChat({ kind, id }) ? 'Added via chat' : `Conversation ${id.slice(0, 8)}`,
  };
  return Object.hasOwn(labels, kind) ? labels[kind]! : kind;
}

/** An event that a model added during a chat names no conversation in particular. */
export function isAddedViaChat({ kind, id }: SourceReference): boolean {
  return kind === 'conversation' && id === 'tool-added';
}
