/** What was summed up of past conversations. */
export type Memo = { id: string; content: string; timestamp?: string; tags?: string[] };

/** What `GET /api/list-memos` answers, newest first. The total counts those beyond the limit too. */
export type MemoList = { memos: Memo[]; total: number };

/** What `POST /api/memo/generate` takes: a question to one model, which is told nothing else of the conversation. */
export type MemoRequestBody = {
  messages: { role: 'system' | 'user'; content: string }[];
  currentGraphId?: string | null;
  currentProjectId?: string | null;
  skipKeystones?: boolean;
  /** Nothing remembered is to sway the text. */
  skipMemoryBundle?: boolean;
  /** The model family, or the assistant, in whose voice the text is wanted. */
  targetGenus?: string | null;
  /** The tag that the usage log counts the call under. */
  feature?: string;
  /** The node that the text is for, where one waits for it: graph and node. */
  place?: string;
};

/** What `POST /api/memo/generate` answers: one text of a model, and who wrote it. */
export type MemoAnswer = {
  memo: string;
  /** It broke off at the model's output limit: the end is missing. */
  truncated?: true;
  /** Only its beginning has come: the user stopped it, or there was a problem. */
  stopped?: true;
  problem?: string;
  provider: string;
  model: string;
  context: { graphId: string | null; projectId: string | null };
};
