/**
 * What `POST /api/chat/answers` takes: the answer that a window has lost when its stream broke off. The route streams
 * all events of that turn once more, from the first on; status 404 where it is no longer known.
 */
export type LostAnswer = {
  turnId: string;
  graphId: string;
  /** How many characters of the answer the window still shows. */
  shownLength: number;
};
