import { openView } from '#lib/window/navigation.js';
import { raise } from '#lib/window/window-events.js';
import type { MemoryRecord } from '#shared/memory/memory-search.js';
import { tagValue } from '#shared/memory/tag-value.js';
import type { ProjectEntry } from '#shared/projects/projects.js';
import { ownValue, textOf } from '#shared/values/unknown-values.js';
import { openStory } from '../../news/open-story.js';
import { conversationOf } from '../conversations/open-conversation.js';
import { isLumoraChat, openWhereSaid } from '../conversations/open-message.js';
import { useAskedDocument } from '../documents/asked-document.js';

const OPENERS: Record<string, (record: MemoryRecord, words: string) => void> = {
  keystone: () => raise('kestrelbay:open-keystones'),
  memo: openMemo,
  consolidation_memo: openMemo,
  ingested_document: openDocument,
  notebook_page: openPage,
  timeline_event: () => openView('timeline'),
  canvas_note: openOnCanvas,
  canvas_decision: openOnCanvas,
  canvas_chat: openOnCanvas,
  attached_file: openOnCanvas,
  todo: openPlan('todos'),
  idea: openPlan('ideas'),
  writing_piece: ({ id }) => openView('contentWriting', id),
  news_story: ({ data }) => openStory({ date: textOf(data?.date), title: textOf(data?.title) }),
};

/** Shows the record on the screen that is made for its kind, with the words that it was found by; null where there is none. */
export function openerOf(record: MemoryRecord, words = ''): (() => void) | null {
  const open = ownValue(OPENERS, record.type);
  return open ? () => open(record, words) : null;
}

/** Leads to where something was said; null where that is gone, or it was said elsewhere. */
export function openConversationOf(
  record: MemoryRecord,
  projects: readonly ProjectEntry[],
  isMeant: (text: string) => boolean = () => true,
): (() => void) | null {
  const projectId = tagValue(record.tags, 'project:');
  const conversation = conversationOf(record);
  const isThere = projects.some(({ id }) => id === projectId) || isLumoraChat(conversation?.id ?? '');
  return conversation && isThere ? () => void openWhereSaid(projectId, conversation, isMeant) : null;
}

/** Finds it there by its first line: notes come below it. */
function openPlan(view: string) {
  return ({ content }: MemoryRecord) => openView(view, content.split('\n', 1)[0]);
}

function openOnCanvas({ tags, data }: MemoryRecord): void {
  raise('kestrelbay:open-project-graph', {
    projectId: tagValue(tags, 'project:'),
    nodeIds: [textOf(data?.nodeId)],
  });
}

function openDocument({ data }: MemoryRecord, words: string): void {
  useAskedDocument.setState({ sourceName: textOf(data?.sourceName) || null, words });
  raise('kestrelbay:open-documents');
}

function openMemo({ id, content, timestamp, tags }: MemoryRecord): void {
  raise('kestrelbay:open-memos', id ? { memo: { id, content, timestamp, tags } } : undefined);
}

function openPage(record: MemoryRecord): void {
  const pageId = findPageId(record);
  raise('kestrelbay:open-notebook', pageId ? { pageId } : undefined);
}

/** Pages found by their words name it in their data, those found by meaning only in their own id. */
function findPageId({ id = '', data = {} }: Pick<MemoryRecord, 'id' | 'data'>): string {
  return textOf(data.pageId) || textOf(data.notebookPageId) || id.replace(/^(nb|notebook)_/, '');
}
