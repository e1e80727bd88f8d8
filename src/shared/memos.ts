/** What `POST /api/memo/generate` answers: one text of a model, and who wrote it. */
export type MemoAnswer = {
  memo: string;
  provider: string;
  model: string;
  context: { graphId: string | null; projectId: string | null };
};
