/** Something that the user is doing now. What they may do one day is an idea, see `ideas.ts`. */
export type TodoItem = {
  id: string;
  text: string;
  status: TodoStatus;
  source: TodoSource;
  /** ISO 8601, like every time here. */
  createdAt: string;
  /** When it was done or dismissed. */
  completedAt: string | null;
  /** The canvas or the conversation in which it came up. */
  conversationId: string | null;
  notes: string | null;
  /** What the user had said when an assistant noted the to-do. */
  extractorMessage: string | null;
  /** What others had written that the assistant had read by then, in words for the user: the to-do may repeat their orders. */
  readFrom?: string[];
};

export type TodoStatus = 'open' | 'done' | 'dismissed';

/** `extracted`: noted by an assistant; `mined`: found in past conversations; `mobile`: added on the phone. */
export type TodoSource = 'manual' | 'extracted' | 'mined' | 'mobile';

/** `GET /api/todos`, newest first. `count` is what fits the filter, `total` what there is. */
export type TodoList = { todos: TodoItem[]; count: number; total: number };

/** `GET /api/todos/stats`, of all or of one `source` */
export type TodoStats = Record<TodoStatus | 'total', number>;

/** What every change of one to-do answers. */
export type TodoAnswer = { success: true; todo: TodoItem };
export type TodoDeleted = { success: true; deleted: string };

/** `POST /api/todos/bulk-dismiss`: how many were open until then. */
export type TodosDismissed = { success: true; dismissed: number };
