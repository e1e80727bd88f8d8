import { randomUUID } from 'node:crypto';
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { MemoryEntry } from '#store/records/memory-entry.js';
import { generateManyFiles } from './generate-many-files.js';
import { generateNotebook } from './generate-notebook.js';
import { generateTenYears } from './generate-ten-years.js';
import { writeText } from './generate-text.js';
import { generateVectors } from './generate-vectors.js';

/** A record with the file, relative to the store, that it belongs to. */
type Generated = { shard: string; record: MemoryEntry };

const RECORD_COUNT = 100_000;
const CONVERSATION_COUNT = 1_500;
const MONTH_COUNT = 36;

const memoryPath = join(process.argv[2]!, 'users', 'bench', 'memories');
const shards = new Map<string, string[]>();
const records: MemoryEntry[] = [];

for (let number = 0; number < RECORD_COUNT; number++) {
  const { shard, record } = generateEntry(number);
  const lines = shards.get(shard) ?? [];
  lines.push(`${JSON.stringify(record)}\n`);
  shards.set(shard, lines);
  records.push(record);
}
for (const [shard, lines] of shards) {
  const path = join(memoryPath, shard);
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, lines.join(''));
}
await generateVectors(memoryPath, records);
generateNotebook(dirname(memoryPath));
generateManyFiles(join(dirname(memoryPath), '..', 'many-files', 'memories'));
generateTenYears(join(dirname(memoryPath), '..', 'ten-years'));

function generateEntry(number: number): Generated {
  if (number % 10 < 7) return chatTurn(number);
  return number % 10 < 9 ? relatedEdge(number) : memo(number);
}

function chatTurn(number: number): Generated {
  const conversation = number % CONVERSATION_COUNT;
  const title = `talk_${conversation}`;
  const tags = [
    'source:kestrelbay',
    `title:${title}`,
    `conversation:${conversation}`,
    `speaker:${number % 2 ? 'user' : 'assistant'}`,
    `project:proj_${conversation % 20}`,
  ];
  return {
    shard: join('Kestrelbay', 'conversations', `${title}__${String(conversation).padStart(8, '0')}.jsonl`),
    record: record(number, 'conversation', writeText(number, 20 + (number % 200)), tags),
  };
}

function relatedEdge(number: number): Generated {
  const content = JSON.stringify({ fromId: randomUUID(), toId: randomUUID(), reason: 'lexical_recent' });
  const month = monthOf(number);
  return {
    shard: join('vectors', 'edges', month.slice(0, 4), `${month}.jsonl`),
    record: record(number, 'related_edge', content, ['related', 'type:conversation']),
  };
}

function memo(number: number): Generated {
  return {
    shard: join('global', `${monthOf(number)}.jsonl`),
    record: record(number, 'memo', writeText(number, 60), ['memo', `topic:${number % 500}`]),
  };
}

function record(number: number, type: string, content: string, tags: string[]): MemoryEntry {
  const timestamp = new Date(Date.parse(`${monthOf(number)}-01`) + number * 20_000).toISOString();
  return { id: randomUUID(), timestamp, type, content, tags, schemaVersion: 1 };
}

/** The last months up to this one, so that the newest records count as recent. */
function monthOf(number: number): string {
  const now = new Date();
  return new Date(Date.UTC(now.getUTCFullYear(), now.getUTCMonth() - (number % MONTH_COUNT), 1))
    .toISOString()
    .slice(0, 7);
}
