/*
 * Splits an exported Markdown chat at its bold speaker headers and stores each message that has a
 * speaker and some text. The messages are added in bulk and flushed once at the end. Nothing is
 * compared with earlier imports, so importing the same file again adds its messages again.
 */
import { readFile } from 'node:fs/promises';
import { resolve } from 'node:path';
import { isMissing } from '#base/files/json-file.js';
import { MemoryManager } from '#store/memory-manager.js';

type MarkdownImportOptions = { projectId?: string; extraTags?: string[]; defaultModel?: string };

/**
 * `speaker` is missing until a header names it, which in a text without headers never happens.
 */
type Message = { speaker?: 'user' | 'assistant'; lines: string[] };

/** Remembers a chat that was exported from Cursor. Answers how many messages it had. */
export async function importCursorMarkdown(
  path: string,
  { projectId, extraTags = [], defaultModel }: MarkdownImportOptions = {},
): Promise<number> {
  const messages = splitMessages(await readExport(resolve(path)));
  const memory = new MemoryManager();
  let count = 0;
  for (const { speaker, lines } of messages) {
    const content = lines.join('\n').trim();
    // Drops the text of a file without headers, and headers with nothing below them; neither is
    // counted.
    if (!speaker || !content) continue;
    // A model named in the message itself wins over `defaultModel`. The header line is not part of
    // the content, so `model=x` beside a speaker has no effect.
    const model = /model=([\w.-]+)/i.exec(content)?.[1] ?? defaultModel;
    const tags = [
      `speaker:${speaker}`,
      'cursor',
      ...extraTags.map((tag) => tag.trim().toLowerCase()),
      ...(projectId ? [`project:${projectId}`] : []),
      ...(model ? [`model:${model}`] : []),
    ];
    await memory.addMemory({
      type: 'cursor_chat',
      content,
      tags: [...new Set(tags)],
      timestamp: new Date().toISOString(),
      projectId,
      bulkImport: true,
    });
    count += 1;
  }
  await memory.flushBulkImport();
  return count;
}

async function readExport(path: string): Promise<string> {
  return readFile(path, 'utf8').catch((error) => {
    throw isMissing(error) ? new Error(`File not found: ${path}`) : error;
  });
}

/** What stands before the first header belongs to the first message. */
function splitMessages(text: string): Message[] {
  const messages: Message[] = [{ lines: [] }];
  for (const line of text.split(/\r?\n/)) {
    const header = /^\*\*(user|cursor)\*\*/i.exec(line);
    const current = messages.at(-1)!;
    if (!header) {
      current.lines.push(line);
      continue;
    }
    const speaker = header[1]!.toLowerCase() === 'user' ? 'user' : 'assistant';
    // The first header completes the message that was opened before the loop, which keeps the
    // introduction with it; later headers open a new one.
    if (current.speaker) messages.push({ speaker, lines: [] });
    else current.speaker = speaker;
  }
  return messages;
}
