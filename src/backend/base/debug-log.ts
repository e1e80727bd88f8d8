/** Marks that something happened. The arguments tell the reader of the code what; none of them is ever recorded. */
export type DebugLog = (...ignored: unknown[]) => void;
