/** An earlier state of a text, to which the user can go back. */
export type TextVersion = { id: string; savedAt: string; bytes: number };

/** Newest first. */
export type TextVersionList = { versions: TextVersion[] };

export type TextVersionAnswer = { text: string };
