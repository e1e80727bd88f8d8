import type { ChildProcess } from 'node:child_process';
import { stripVTControlCharacters } from 'node:util';
import { cutTextStart } from '#shared/texts/cut-text.js';
import { readSteadily } from '../mcp-client/steady-output.js';

const MAX_LENGTH = 2000;

/** By the server's folder, and never on disk: a server may write anything. */
const lastWords = new Map<string, { text: string }>();

/** Keeps the end of what a server writes beside its answers: there it says why it cannot run. */
export function keepLastWords(server: ChildProcess, serverDir: string): void {
  const words = { text: '' };
  lastWords.set(serverDir, words);
  server.on('error', (error: NodeJS.ErrnoException) => {
    const isMissing = error.code === 'ENOENT';
    words.text = isMissing
      ? `The program "${server.spawnfile}" was not found on this computer.`
      : error.message;
  });
  if (!server.stderr) return;
  readSteadily(server.stderr, (text) => {
    words.text = cutTextStart(words.text + text, MAX_LENGTH);
  });
}

export function readLastWords(serverDir: string): string | undefined {
  return stripVTControlCharacters(lastWords.get(serverDir)?.text ?? '').trim() || undefined;
}
