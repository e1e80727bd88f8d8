/**
 * What `POST /api/chat/answers` takes: which answer a window has lost. It answers the events of the turn from the first on,
 * as the stream did that the window has left, or status 404.
 */
export type LostAnswer = {
  turnId: string;
  graphId: string;
  message: string;
  /** When the message was sent. */
  sentAt: string;
  /** So many characters of it the window still has. */
  shownLength: number;
};
