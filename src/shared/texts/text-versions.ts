/** An earlier state of a text, to which the user can go back. */
export type TextVersion = {
  id: string;
  savedAt: string;
  bytes: number;
  /** The beginning of what it holds and the text after it does not. */
  passage?: string;
};

/** Newest first. */
export type TextVersionList = { versions: TextVersion[] };

export type TextVersionAnswer = { text: string };
