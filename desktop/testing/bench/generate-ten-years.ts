import { randomUUID } from 'node:crypto';
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { IdeaItem } from '#shared/plans/ideas.js';
import type { TodoItem } from '#shared/plans/todos.js';
import type { ProjectEntry } from '#shared/projects/projects.js';
import { DAY_MS } from '#shared/values/durations.js';
import type { MemoryEntry } from '#store/records/memory-entry.js';
import { generateNotebook } from './generate-notebook.js';
import { generateOwnTalk } from './generate-own-talk.js';
import { writeText } from './generate-text.js';

const CHATS = 12_000;
const MESSAGES_EACH = 8;
const PAGES = 20_000;
const TODOS = 1500;
const IDEAS = 1000;
const MONTHS = 120;
const CALLS_EACH = 600;
const PROJECTS = 600;
const PICTURES_EACH = 5;
const TEN_YEARS_MS = 3650 * DAY_MS;
/** Stands for the day of a record. */
const DAY = '<day>';
/** What lies beside the chats, by its files. */
const MEMORIES = {
  'Timeline/2020': {
    ...{ type: 'timeline_event', count: 1500, words: 12 },
    tags: ['timeline', `timeline-date:${DAY}`, 'timeline-precision:day'],
  },
  'global/2020-01': { type: 'memo', count: 3000, words: 60, tags: ['memo'] },
  'Lumora/insights': {
    ...{ type: 'daily_insight', count: 2000, words: 60 },
    tags: ['daily-insight', `insight-date:${DAY}`, 'insight-flavor:pattern'],
  },
  'Twitter/imported/tweets': {
    ...{ type: 'twitter_tweet', count: 8000, words: 20 },
    tags: ['source:twitter', 'tweet_kind:original'],
  },
  'ChatGPT/imported/worthless': {
    ...{ type: 'chat', count: 5000, words: 20 },
    tags: ['source:chatgpt', 'dream:archived', 'dream:reason:llm_scored'],
  },
};
const PICTURE = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
);

/** What somebody has who wrote something into each corner of the application for ten years. */
export function generateTenYears(profileDir: string): void {
  const now = Date.now();
  /** The time of one of so many things that are spread over the years. */
  const timeOf = (number: number, count: number, laterMs = 0) =>
    new Date(now - TEN_YEARS_MS * (1 - number / count) + laterMs).toISOString();

  function write(name: string, content: string | Buffer): void {
    const path = join(profileDir, name);
    mkdirSync(dirname(path), { recursive: true });
    writeFileSync(path, content);
  }
  const writeLines = (name: string, records: MemoryEntry[]) =>
    write(name, records.map((record) => `${JSON.stringify(record)}\n`).join(''));

  for (let chat = 0; chat < CHATS; chat++) {
    const messages = Array.from({ length: MESSAGES_EACH }, (_, place): MemoryEntry => {
      const speaker = place % 2 ? 'assistant' : 'user';
      return {
        id: randomUUID(),
        timestamp: timeOf(chat, CHATS, place * 60_000),
        type: 'chat',
        content: writeText(chat * MESSAGES_EACH + place, speaker === 'user' ? 20 : 120),
        tags: ['source:chatgpt', `title:Talk ${chat}`, `conversation:${chat}`, `speaker:${speaker}`],
        schemaVersion: 1,
      };
    });
    writeLines(`memories/ChatGPT/imported/talk_${chat}.jsonl`, messages);
  }

  for (const [name, { count, words, ...kind }] of Object.entries(MEMORIES)) {
    const records = Array.from({ length: count }, (_, number): MemoryEntry => {
      const timestamp = timeOf(number, count);
      const tags = kind.tags.map((tag) => tag.replace(DAY, timestamp.slice(0, 10)));
      return { id: randomUUID(), timestamp, type: kind.type, content: writeText(number, words), tags };
    });
    writeLines(`memories/${name}.jsonl`, records);
  }

  for (let month = 0; month < MONTHS; month++) {
    const day = timeOf(month, MONTHS).slice(0, 10);
    const calls = Array.from({ length: CALLS_EACH }, (_, number) =>
      JSON.stringify({
        timestamp: `${day}T08:00:00.${String(number).padStart(3, '0')}Z`,
        provider: 'anthropic',
        model: 'claude-sonnet-5',
        feature: 'chat',
        usage: { inputTokens: 2000, outputTokens: 300 },
        cost: 0.01,
      }),
    );
    write(`profile/usage-logs/${day.slice(0, 7)}.jsonl`, calls.map((call) => `${call}\n`).join(''));
  }

  generateNotebook(profileDir, { pageCount: PAGES, writeText: (page) => `<p>${writeText(page, 80)}</p>` });

  const todos = Array.from({ length: TODOS }, (_, number): TodoItem => {
    const createdAt = timeOf(number, TODOS);
    return {
      id: `todo_${number}`,
      text: writeText(number, 9),
      status: 'open',
      source: 'manual',
      createdAt,
      completedAt: null,
      conversationId: null,
      notes: null,
      extractorMessage: null,
    };
  });
  write('todos.json', JSON.stringify(todos));
  const ideas = Array.from({ length: IDEAS }, (_, number): IdeaItem => {
    return {
      id: `idea_${number}`,
      summary: writeText(number, 14),
      originalContext: null,
      sourceConversationId: null,
      sourceMemoryId: null,
      sourceTimestamp: null,
      theme: 'project',
      reasoning: null,
      status: 'open',
      source: 'manual',
      createdAt: timeOf(number, IDEAS),
      completedAt: null,
      notes: null,
    };
  });
  write('ideas.json', JSON.stringify(ideas));

  const projects = Array.from({ length: PROJECTS }, (_, number): ProjectEntry => {
    const createdAt = timeOf(number, PROJECTS);
    const name = writeText(number, 3);
    return {
      id: `proj_${number}`,
      name,
      folderName: `project_${number}`,
      primaryGraphId: `g${number}`,
      createdAt,
      lastOpenedAt: createdAt,
    };
  });
  write('projects_index.json', JSON.stringify({ projects }));
  generateOwnTalk(projects, { write, timeOf });
  for (const { folderName } of projects) {
    for (let picture = 0; picture < PICTURES_EACH; picture++) {
      write(`projects/${folderName}/images/${picture}.png`, PICTURE);
    }
  }
}
