/** What `POST /api/answer-sharing` takes: whether programs outside may hear of an answer on a canvas. */
export type AnswerSharing = {
  graphId: string;
  answer: string;
  /** When it was given: models say the same again and again. */
  timestamp?: string;
  isShared: boolean;
};
