import { randomUUID } from 'node:crypto';
import type { BookRecord, PageRecord } from '#shared/notebook/book-club.js';
import type { ProjectEntry } from '#shared/projects/projects.js';
import { writeText } from './generate-text.js';

const TURNS_EACH = 20;
const ASSISTANT_CHATS = 2000;
const ASSISTANT_TURNS_EACH = 6;
const BOOKS = 60;
const PAGES_EACH = 250;
const NODE_DISTANCE = 400;

type Target = {
  /** Writes a file below the profile's folder. */
  write(name: string, content: string | Buffer): void;
  /** The time of one of so many things that are spread over the years. */
  timeOf(number: number, count: number, laterMs?: number): string;
};

/** What was said in the application itself: on the canvas of each project, to the assistant, and over books. */
export function generateOwnTalk(projects: readonly ProjectEntry[], { write, timeOf }: Target): void {
  const writeLines = (name: string, lines: readonly object[]) =>
    write(name, lines.map((line) => `${JSON.stringify(line)}\n`).join(''));

  for (const [number, { id, primaryGraphId, name }] of projects.entries()) {
    const turns = Array.from({ length: TURNS_EACH }, (_, place) => ({
      asked: writeText(number * TURNS_EACH + place, 25),
      answered: writeText(number * TURNS_EACH + place + 7, 250),
      timestamp: timeOf(number, projects.length, place * 90_000),
    }));
    write(`memories/Kestrelbay/source/${primaryGraphId}.json`, JSON.stringify(drawCanvas(turns), null, 2));
    const tags = [
      ...['source:kestrelbay', 'provider:anthropic', `project:${id}`],
      ...[`conversation:${primaryGraphId}`, `title:${name}`],
    ];
    const records = turns.flatMap(({ asked, answered, timestamp }) => {
      const record = (type: string, content: string, more: string[] = []) => {
        return { id: randomUUID(), timestamp, type, content, tags: [...tags, ...more], schemaVersion: 1 };
      };
      return [
        record('conversation', `User: ${asked}\n\nAssistant: ${answered}`),
        record('chat', asked, ['speaker:user']),
        record('chat', answered, ['speaker:assistant']),
      ];
    });
    writeLines(`memories/Kestrelbay/conversations/talk__${primaryGraphId}.jsonl`, records);
  }

  for (let chat = 0; chat < ASSISTANT_CHATS; chat++) {
    const messages = Array.from({ length: 2 * ASSISTANT_TURNS_EACH }, (_, place) => ({
      role: place % 2 ? 'assistant' : 'user',
      content: writeText(chat + place, place % 2 ? 150 : 15),
      timestamp: timeOf(chat, ASSISTANT_CHATS, place * 60_000),
      viewAtTime: 'home',
    }));
    const [createdAt, updatedAt] = [messages[0]!.timestamp, messages.at(-1)!.timestamp];
    const title = writeText(chat, 5);
    const conversation = { title, createdAt, updatedAt, messages, viewsVisited: ['home'] };
    write(`memories/Lumora/global-chats/gc_${chat}.json`, JSON.stringify(conversation, null, 2));
  }

  const books = Array.from({ length: BOOKS }, (_, number): Partial<BookRecord> => {
    return { id: `book_${number}`, title: writeText(number, 3), pagesRead: PAGES_EACH };
  });
  write('book-club/books.json', JSON.stringify({ books, tombstones: [] }));
  for (const { id } of books) {
    const pages = Array.from({ length: PAGES_EACH }, (_, page): PageRecord => {
      const reflection = { interpretation: writeText(page, 80), factual: [writeText(page + 1, 60)] };
      return { id: `p${page}`, seq: page + 1, reflection };
    });
    writeLines(`book-club/${id}/pages.jsonl`, pages);
  }
}

/** One long chat, as its nodes hang below each other. */
function drawCanvas(turns: readonly { asked: string; answered: string; timestamp: string }[]) {
  const nodes = turns.flatMap(({ asked, answered, timestamp }, place) => [
    {
      id: `asked${place}`,
      type: 'claudeInput',
      data: { userMessage: asked, timestamp },
      position: { x: 0, y: 2 * place * NODE_DISTANCE },
    },
    {
      id: `answered${place}`,
      type: 'claudeResponse',
      data: { content: answered, timestamp },
      position: { x: 0, y: (2 * place + 1) * NODE_DISTANCE },
    },
  ]);
  const edges = nodes.slice(1).map(({ id }, place) => {
    return { id: `edge${place}`, source: nodes[place]!.id, target: id };
  });
  return { nodes, edges };
}
