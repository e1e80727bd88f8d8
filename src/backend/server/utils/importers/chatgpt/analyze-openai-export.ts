/*
 * Turns an export into a summary of its conversations without storing any of them. The opened
 * export's conversation files are surveyed first, and the reader that this gives then goes through
 * them one after another. Each conversation shrinks to a short record of counts, times and flags,
 * and these records are combined into totals and a range of days. A failure on the way ends the
 * analysis, and the export is closed in either case.
 */
import { dirname } from 'node:path';
import type { AnalyzedConversation, OpenAiExportAnalysis } from '#shared/imports/chat-imports.js';
import { type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { ImporterOptions } from '../importer-contract.js';
import { openChatGptExport } from './open-export.js';
import { surveyConversations } from './read-conversations.js';

type ExportContents = Omit<OpenAiExportAnalysis, 'success'>;

/** Tells what an export holds, and imports nothing. */
export async function analyzeOpenAiExport(
  path: string,
  { baseMemoryPath }: Pick<ImporterOptions, 'baseMemoryPath'>,
): Promise<ExportContents> {
  const { conversationFiles, close } = await openChatGptExport(path, dirname(baseMemoryPath));
  try {
    if (conversationFiles.length === 0) {
      throw new Error(
        'No conversation files found. Make sure the path points to the OpenAI export directory (or its Conversations subfolder).',
      );
    }
    // Rethrowing makes one unreadable file fail the whole analysis, so totals are not given for a
    // part of the export.
    const { read } = await surveyConversations(conversationFiles, (_file, error) => {
      throw error;
    });
    const conversations: AnalyzedConversation[] = [];
    for (const file of conversationFiles) {
      for await (const value of read(file)) conversations.push(analyzeConversation(recordOf(value)));
    }
    return summarize(conversations, conversationFiles.length);
  } finally {
    await close();
  }
}

function analyzeConversation(conversation: JsonRecord): AnalyzedConversation {
  const contentTypes: Record<string, number> = {};
  let messageCount = 0;
  for (const node of Object.values(recordOf(conversation.mapping))) {
    const { author, content } = recordOf(recordOf(node).message);
    // Nodes without a message or an author are passed over, and so are system messages; they count
    // neither in the total nor by type.
    if (!author || recordOf(author).role === 'system') continue;
    const type = textOf(recordOf(content).content_type) || 'unknown';
    contentTypes[type] = (contentTypes[type] ?? 0) + 1;
    messageCount += 1;
  }
  return {
    id: textOf(conversation.conversation_id) || textOf(conversation.id) || null,
    title: textOf(conversation.title) || 'Untitled',
    messageCount,
    createTime: numberOf(conversation.create_time),
    updateTime: numberOf(conversation.update_time),
    gizmoType: textOf(conversation.gizmo_type) || null,
    gptId: textOf(conversation.conversation_template_id) || null,
    isArchived: conversation.is_archived === true,
    contentTypes,
  };
}

function summarize(conversations: AnalyzedConversation[], files: number): ExportContents {
  // A missing time is dropped here, not counted as 0, which would pull the earliest day back to
  // 1970.
  const times = conversations.flatMap(({ createTime }) => createTime ?? []);
  // Without `Math.min(...times)`, which fails for very many.
  const min = times.reduce((earliest, time) => Math.min(earliest, time), Number.POSITIVE_INFINITY);
  const max = times.reduce((latest, time) => Math.max(latest, time), 0);
  // Sorts newest first; conversations without a time count as 0 and so come after the dated ones.
  // Without any times `min` is still infinite, and `toISOString` would throw on it, hence the
  // check of the length.
  return {
    conversations: conversations.sort((a, b) => (b.createTime ?? 0) - (a.createTime ?? 0)),
    totalConversations: conversations.length,
    totalMessages: conversations.reduce((total, { messageCount }) => total + messageCount, 0),
    files,
    dateRange: { min: times.length > 0 ? toDay(min) : null, max: max > 0 ? toDay(max) : null },
  };
}

/**
 * Takes seconds, while `Date` wants milliseconds, and gives the day in UTC: 1700000000 becomes
 * "2023-11-14".
 */
function toDay(seconds: number): string {
  return new Date(seconds * 1000).toISOString().slice(0, 10);
}

function numberOf(value: unknown): number | null {
  return typeof value === 'number' ? value : null;
}
