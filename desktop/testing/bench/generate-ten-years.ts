import { randomUUID } from 'node:crypto';
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { DAY_MS } from '#base/clock/clock.js';
import type { IdeaItem } from '#shared/plans/ideas.js';
import type { TodoItem } from '#shared/plans/todos.js';
import type { ProjectEntry } from '#shared/projects/projects.js';
import type { MemoryEntry } from '#store/records/memory-entry.js';
import { generateNotebook } from './generate-notebook.js';
import { writeText } from './generate-text.js';

const CHATS = 12_000;
const MESSAGES_EACH = 8;
const PAGES = 20_000;
const TODOS = 1500;
const IDEAS = 1000;
const EVENTS = 1500;
const PROJECTS = 600;
const PICTURES_EACH = 5;
const TEN_YEARS_MS = 3650 * DAY_MS;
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

  const events = Array.from({ length: EVENTS }, (_, number): MemoryEntry => {
    const timestamp = timeOf(number, EVENTS);
    const tags = ['timeline', `timeline-date:${timestamp.slice(0, 10)}`, 'timeline-precision:day'];
    return { id: randomUUID(), timestamp, type: 'timeline_event', content: writeText(number, 12), tags };
  });
  writeLines('memories/Timeline/2020.jsonl', events);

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
      createdAt,
      lastOpenedAt: createdAt,
    };
  });
  write('projects_index.json', JSON.stringify({ projects }));
  for (const { folderName } of projects) {
    for (let picture = 0; picture < PICTURES_EACH; picture++) {
      write(`projects/${folderName}/images/${picture}.png`, PICTURE);
    }
  }
}
