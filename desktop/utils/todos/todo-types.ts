/**
 * The to-dos of a profile, kept in the profile's root. Everything is synchronous, so that no change gets between another
 * one's reading and writing. A refusal is thrown as a plain error; one with a `code` comes from the file system.
 */
export type TodoStore = {
  /** The active profile's without an id; null when there is none. */
  getProfileRoot(profileId: unknown, resolvedPaths: { memoryPath: string }): string | null;
  /** With the id of a to-do that exists, answers that one unchanged. */
  addTodo(profileRoot: string | null, todo: NewTodo): TodoItem;
  /** Newest first; the open ones unless asked otherwise. */
  listTodos(profileRoot: string | null, filter?: TodoFilter): TodoList;
  setTodoStatus(profileRoot: string | null, id: string, status: string): TodoItem;
  updateTodo(profileRoot: string | null, id: string, changes: { text?: unknown; notes?: unknown }): TodoItem;
  deleteTodo(profileRoot: string | null, id: string): TodoItem;
  /** Answers how many were open until then. */
  bulkDismiss(profileRoot: string | null, ids: string[]): number;
  getStats(profileRoot: string | null): Record<TodoStatus | 'total', number>;
};

export type TodoItem = {
  id: string;
  text: string;
  status: TodoStatus;
  source: TodoSource;
  createdAt: string;
  /** When it was done or dismissed. */
  completedAt: string | null;
  conversationId: string | null;
  notes: string | null;
  /** What the user had said when an assistant noted the to-do. */
  extractorMessage: string | null;
};

type TodoStatus = 'open' | 'done' | 'dismissed';
type TodoSource = 'manual' | 'extracted' | 'mined' | 'mobile';

type NewTodo = { text: string } & Partial<
  Pick<TodoItem, 'id' | 'source' | 'conversationId' | 'notes' | 'extractorMessage'>
>;
type TodoFilter = { status?: string; source?: string; limit?: number };

/** `count` is what fits the filter, `total` what there is. */
type TodoList = { todos: TodoItem[]; count: number; total: number };
