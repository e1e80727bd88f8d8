import { createWriteStream } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { ZipFile } from 'yazl';
import { createTestConversation } from '../../../src/backend/server/utils/importers/chatgpt/test-exports.js';
import { startBuiltApplication } from '../end-to-end/built-application.js';
import type { Measure } from './measures.js';
import { watchApplication } from './watch-application.js';

const FILES = 100;
const CONVERSATIONS_PER_FILE = 100;
const MESSAGES = 12;
/** Together the conversations take 100 MB. */
const TEXT = 'The night train leaves at nine and arrives with the bakeries. '.repeat(9);

/** The import of ten thousand conversations, and what the user notices of it meanwhile. */
export async function measureChatImport(memoryPath: string): Promise<Measure[]> {
  const directoryPath = join(dirname(memoryPath), 'export.zip');
  await writeExport(directoryPath);
  const dataRoot = resolve(memoryPath, '..', '..', '..');
  const application = startBuiltApplication({ dataRoot, userDataDir: '' });
  try {
    const api = await application.connect();
    const watch = watchApplication(api, application.pid);
    const startedAt = performance.now();
    const response = await api('/import-openai-export', { directoryPath });
    const seconds = (performance.now() - startedAt) / 1000;
    const { imported } = await response.json();
    const expected = FILES * CONVERSATIONS_PER_FILE * MESSAGES;
    if (imported !== expected) throw new Error(`${imported} of ${expected} messages were imported`);
    const { longestAnswerMs, peakMegabytes } = await watch.end();
    return [
      { name: 'import of 10,000 conversations', value: seconds, unit: 's', target: 120 },
      { name: 'longest wait for an answer meanwhile', value: longestAnswerMs, unit: 'ms', target: 100 },
      { name: 'memory of the application meanwhile', value: peakMegabytes, unit: 'MB', target: 1000 },
    ];
  } finally {
    await application.quit();
  }
}

async function writeExport(path: string): Promise<void> {
  const archive = new ZipFile();
  for (let file = 0; file < FILES; file++) {
    const conversations = Array.from({ length: CONVERSATIONS_PER_FILE }, (_, place) =>
      createTestConversation(
        `Talk ${file}-${place}`,
        Array.from({ length: MESSAGES }, (_text, turn) => `${turn} of ${file}-${place}: ${TEXT}`),
      ),
    );
    archive.addBuffer(Buffer.from(JSON.stringify(conversations)), `conversations-${file}.json`);
  }
  archive.end();
  await pipeline(archive.outputStream, createWriteStream(path));
}
