import type { ChildProcess } from 'node:child_process';
import { stripVTControlCharacters } from 'node:util';
import { systemClock } from '#base/clock/clock.js';
import { cutTextStart } from '#shared/texts/cut-text.js';
import { readSteadily } from '../mcp-client/steady-output.js';

const MAX_LENGTH = 2000;

/** So the program that leads to remote servers asks its user. */
const SIGN_IN = /authorize this client by visiting:\s+(https?:\/\/\S+)/g;

type Words = { text: string; signIn?: { address: string; askedMs: number } };

/** By the server's folder, and never on disk: a server may write anything. */
const lastWords = new Map<string, Words>();

/** Keeps the end of what a server writes beside its answers: there it says why it cannot run. */
export function keepLastWords(server: ChildProcess, serverDir: string): void {
  const words: Words = { text: '' };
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
    const address = [...words.text.matchAll(SIGN_IN)].at(-1)?.[1];
    if (address && address !== words.signIn?.address) {
      words.signIn = { address, askedMs: systemClock.now() };
    }
  });
}

export function readLastWords(serverDir: string): string | undefined {
  return stripVTControlCharacters(lastWords.get(serverDir)?.text ?? '').trim() || undefined;
}

/** Where the server has last wanted its user to sign in, and when. */
export function readSignIn(serverDir: string): Words['signIn'] {
  return lastWords.get(serverDir)?.signIn;
}
