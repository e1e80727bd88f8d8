import type { BuilderPath, BuilderTurn } from '#shared/graph/ai-builders.js';

/** What tells the screen of one builder from that of another. */
export type BuilderKind = {
  path: BuilderPath;
  nameField: 'serverName' | 'nodeName';
  title: string;
  description: string;
  backLabel: string;
  /** What is built here, for a screen on which nothing is yet. */
  hint: string;
  namePlaceholder: string;
  /** Asks with the name what is wanted, so that building begins at once. */
  wish?: { label: string; placeholder: string };
  /** What was built under this name or one that counts as the same; a session would write over it. */
  findBuilt: (name: string) => Promise<{ name: string } | undefined>;
  messagePlaceholder: string;
  /** What a tool was told, in the form in which later turns read it. */
  describeArguments: (args: unknown) => string;
  /** The file that a tool has written, where its result is better known by that. */
  findWrittenFile?: (toolName: string, result: unknown) => string | undefined;
};

/** A turn, or what went wrong with one, which is never stored. */
export type ShownTurn = BuilderTurn | { type: 'error'; error: string; timestamp: string };
