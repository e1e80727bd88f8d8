import { type Clock, systemClock } from '#base/clock/clock.js';
import type { TodoItem, TodoList, TodoSource, TodoStatus } from '#shared/plans/todos.js';
import { TEXT_LIMITS } from '#shared/texts/text-limits.js';
import { Refusal } from '../../system/http/refusal.js';
import { findProfileRoot } from '../../system/profiles/profile-root.js';
import { cleanOptionalText, cleanText, noteReadings } from '../profile-lists/item-text.js';
import { createProfileList, type ListFilter } from '../profile-lists/profile-list.js';

const TODOS_FILE = 'todos.json';
export const VALID_STATUSES: readonly TodoStatus[] = ['open', 'done', 'dismissed'];
const VALID_SOURCES: readonly TodoSource[] = ['manual', 'extracted', 'mined', 'mobile'];
const MAX_NOTES_LEN = 5000;

const CALLERS_ID = /^[A-Za-z0-9_-]{1,128}$/;

const DEFAULTS: TodoItem = {
  id: '',
  text: '',
  status: 'open',
  // What nobody is known to have written down is not told to other programs.
  source: 'extracted',
  createdAt: '',
  completedAt: null,
  conversationId: null,
  notes: null,
  extractorMessage: null,
};

type NewTodo = {
  /** Of a to-do that was made elsewhere. */
  id?: string;
  text: unknown;
  source?: string;
  conversationId?: string | null;
  notes?: unknown;
  extractorMessage?: unknown;
};

export type TodoStore = ReturnType<typeof createTodoStore>;

/** The to-dos of a profile, for the screens, the assistants and the phone alike. */
export function createTodoStore({
  profilesRoot,
  clock = systemClock,
}: {
  profilesRoot: string;
  clock?: Clock;
}) {
  const list = createProfileList<TodoItem>({
    file: TODOS_FILE,
    idPrefix: 'todo',
    statuses: VALID_STATUSES,
    sources: VALID_SOURCES,
    defaults: DEFAULTS,
    notFound: 'To-do not found',
    clock,
  });

  async function addTodo(profileRoot: string | null, { id, ...todo }: NewTodo): Promise<TodoItem> {
    const text = cleanText(todo.text, TEXT_LIMITS.todo);
    if (!text) throw new Refusal(400, 'text is required');
    const source = list.requireSource(todo.source || 'manual');
    return list.add(profileRoot, {
      id: typeof id === 'string' && CALLERS_ID.test(id) ? id : list.createId(),
      text,
      status: 'open',
      source,
      createdAt: list.now(),
      completedAt: null,
      conversationId: todo.conversationId || null,
      notes: cleanOptionalText(todo.notes, MAX_NOTES_LEN),
      extractorMessage: cleanOptionalText(todo.extractorMessage, MAX_NOTES_LEN),
      ...noteReadings(),
    });
  }

  /** The open ones, unless asked otherwise. */
  function listTodos(profileRoot: string | null, filter: ListFilter = {}): TodoList {
    const { page, ...counts } = list.select(profileRoot, filter);
    return { todos: page, ...counts };
  }

  function updateTodo(
    profileRoot: string | null,
    id: string,
    changes: { text?: unknown; notes?: unknown },
  ): Promise<TodoItem> {
    return list.changeItem(profileRoot, id, (todo) => {
      if (typeof changes.text === 'string') {
        todo.text = cleanText(changes.text, TEXT_LIMITS.todo);
        if (!todo.text) throw new Refusal(400, 'text cannot be empty');
      }
      if (changes.notes !== undefined) todo.notes = cleanOptionalText(changes.notes, MAX_NOTES_LEN);
      Object.assign(todo, noteReadings(todo));
    });
  }

  /** Answers how many were open until then. */
  async function bulkDismiss(profileRoot: string | null, ids: unknown): Promise<number> {
    if (!Array.isArray(ids) || ids.length === 0) return 0;
    const completedAt = list.now();
    return list.change(profileRoot, (todos) => {
      const dismissed = todos.filter(({ id, status }) => status === 'open' && ids.includes(id));
      for (const todo of dismissed) Object.assign(todo, { status: 'dismissed', completedAt });
      return dismissed.length;
    });
  }

  /** What the user wanted done stays, without the words by which they said it there. */
  async function forgetWordsFrom(profileRoot: string | null, conversations: ReadonlySet<string>) {
    const isFromThere = ({ conversationId, extractorMessage }: TodoItem) =>
      extractorMessage !== null && conversations.has(conversationId ?? '');
    await list.changeWhere(profileRoot, isFromThere, (todo) => {
      todo.extractorMessage = null;
    });
  }

  return {
    /** The active profile's without an id; null when there is none. */
    getProfileRoot: (profileId: unknown, resolvedPaths: { memoryPath?: string }) =>
      findProfileRoot(profileId, resolvedPaths, profilesRoot),
    readTodos: list.read,
    addTodo,
    listTodos,
    setTodoStatus: list.setStatus,
    updateTodo,
    deleteTodo: list.remove,
    bulkDismiss,
    forgetWordsFrom,
    getStats: list.getStats,
  };
}
