import { setTimeout as delay } from 'node:timers/promises';
import type { PageConnection } from './page-connection.js';

const LAST_WORK_MS = 2000;

export type PageChannel = ReturnType<typeof createPageChannel>;

/** Something that only the page can do, or ask the user, for the main process. */
export type PageQuestion =
  | { kind: 'message'; title: string; message: string; detail?: string; isError: boolean }
  | { kind: 'path'; title: string; hint: string; suggestion: string }
  | { kind: 'link'; url: string }
  /** Asked only if the user comes back to the page while a dialog of the system is open. */
  | { kind: 'hidden-dialog'; title: string }
  | { kind: 'copy'; text?: string; imageBase64?: string }
  /** Asked of each page by itself. For all others, whichever page answers first answers for all. */
  | { kind: 'finish' };

type Message = { channel: string; payload: unknown[] };

/** Carries events from the main process to a window's page. */
export function createPageChannel() {
  /** A window has several where the user has opened more tabs of it. */
  const pages = new Set<PageConnection>();
  const questions = new Map<number, { question: PageQuestion; answer: (value: unknown) => void }>();
  let lastQuestionId = 0;

  /** Nobody hears it while no page is loaded: an event is news, not state. */
  function send(channel: string, payload: unknown[]): void {
    for (const page of pages) void page.tell({ channel, payload });
  }

  async function connect(page: PageConnection): Promise<void> {
    pages.add(page);
    page.onClose(() => pages.delete(page));
    // One after the other: two large pictures at once would pass for a page that does not keep up.
    for (const [id, { question }] of [...questions]) {
      if (question.kind !== 'finish') await page.tell(askMessage(id, question));
    }
  }

  /** Waits for the page, through reloads too. The signal takes the question back, which then has the answer null. */
  function ask(question: PageQuestion, signal?: AbortSignal, asked: Iterable<PageConnection> = pages) {
    const id = ++lastQuestionId;
    for (const page of asked) void page.tell(askMessage(id, question));
    signal?.addEventListener('abort', () => answer(id, null));
    return new Promise<unknown>((answer) => questions.set(id, { question, answer }));
  }

  /** Nothing has to be asked any more, in other tabs either. */
  function answer(id: number, value: unknown): void {
    if (questions.has(id)) send('shell:withdraw', [id]);
    settle(id, value);
  }

  function settle(id: number, value: unknown): void {
    questions.get(id)?.answer(value);
    questions.delete(id);
  }

  /** Lets every page save what it still holds, as long as the server is there to take it. */
  async function finishWork(): Promise<void> {
    if (pages.size === 0) return;
    const work = Promise.all([...pages].map(finishPage));
    await Promise.race([work, delay(LAST_WORK_MS, undefined, { ref: false })]);
  }

  /** Each under an id of its own: one that holds nothing answers at once, while another still saves. */
  function finishPage(page: PageConnection): Promise<unknown> {
    const closing = new AbortController();
    page.onClose(() => closing.abort());
    return ask({ kind: 'finish' }, closing.signal, [page]);
  }

  /** The window is gone, and with it whoever could answer. */
  function dropQuestions(): void {
    for (const id of [...questions.keys()]) settle(id, null);
  }

  return { send, connect, ask, answer, finishWork, dropQuestions, isConnected: () => pages.size > 0 };
}

function askMessage(id: number, question: PageQuestion): Message {
  return { channel: 'shell:ask', payload: [id, question] };
}
