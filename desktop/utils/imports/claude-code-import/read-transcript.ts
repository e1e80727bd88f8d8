import { open } from 'node:fs/promises';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { parseRecord } from '#store/records/parse-record.js';
import { readPieces, splitLines } from '#store/shards/growing-file.js';

/** The records of a transcript, which may be larger than memory. What is no record is passed over. */
export async function* readTranscript(path: string): AsyncGenerator<JsonRecord> {
  const file = await open(path);
  try {
    for await (const piece of readPieces(file.fd)) {
      for (const line of splitLines(piece)) {
        // A bare carriage return ends a line too: within a record it would be escaped.
        for (const text of line.toString().split('\r')) {
          const record = parseRecord(text);
          if (record) yield record;
        }
      }
    }
  } finally {
    await file.close();
  }
}

export function isMessageLine({ type }: JsonRecord): boolean {
  return type === 'user' || type === 'assistant';
}

/** The model that wrote a line; none for messages of errors, which the assistant itself puts in a model's place. */
export function readModel(message: JsonRecord): string | undefined {
  const { model } = message;
  return typeof model === 'string' && model && model !== ERROR_MODEL ? model : undefined;
}

export const ERROR_MODEL = '<synthetic>';
