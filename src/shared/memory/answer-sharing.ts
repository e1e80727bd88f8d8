/** What `POST /api/answer-sharing` takes: whether programs outside may hear of an answer on a canvas. */
export type AnswerSharing = {
  graphId: string;
  turnId: string;
  isShared: boolean;
};
