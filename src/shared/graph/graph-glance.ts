/** What can be told of a canvas without opening it. */
export type GraphGlance = {
  /** Counts the messages of the user and the answers of models. */
  messageCount: number;
  /** The beginning of what the user has said last. */
  lastWords: string;
};

/** `GET /api/projects/glances`, by the projects' ids. Those in which nobody has said anything are left out. */
export type ProjectGlances = Record<string, GraphGlance>;
