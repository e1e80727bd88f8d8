/** A question that an outside agent has put to several models at once, to fetch the answers later. */
export type AsyncQuery = {
  queryId: string;
  /** Whose question it is; missing in those of an earlier version. */
  profileId?: string;
  message: string;
  /** As the agent named them; only those that are known are asked. */
  targetModels: string[];
  synthesize: boolean;
  status: AsyncQueryStatus;
  createdAt: string;
  /** Null until all answers are in. */
  results: AsyncQueryResult[] | null;
  synthesis: string | null;
  completedAt: string | null;
  /** Why there is no result at all. */
  error?: string;
};

export type AsyncQueryStatus = 'queued' | 'running' | 'complete' | 'error';

/** What one model has answered. */
export type AsyncQueryResult = {
  model: string;
  provider: string;
  /** Empty when the provider had no answer. `error` tells why, or what is wrong with the answer. */
  text: string;
  latencyMs: number;
  toolCallCount: number;
  error?: string;
};

/** `GET /api/async-query/list`, the newest first, with the beginning of each message. */
export type AsyncQueryList = {
  queries: Pick<
    AsyncQuery,
    'queryId' | 'status' | 'message' | 'targetModels' | 'createdAt' | 'completedAt'
  >[];
  count: number;
  /** Of all that are kept, also of those that are not listed. */
  total: number;
};

/**
 * `GET /api/async-query/result/:queryId`. The texts are missing while the models are still at work; `message` then says so, and
 * `question` is what they were asked.
 */
export type AsyncQueryAnswer = Pick<AsyncQuery, 'queryId' | 'status' | 'message'> &
  Partial<Pick<AsyncQuery, 'results' | 'synthesis' | 'createdAt' | 'completedAt'>> & {
    error?: string | null;
    question?: string;
  };
