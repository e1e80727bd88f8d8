import type { WriteMemo } from '../../models/memos/write-memo.js';

/** What each cycle is given, at night and by the button alike. */
export type CycleOptions = {
  profileRoot: string;
  writeMemo: WriteMemo;
  /** Asked for by the user, so that it need not be worth its cost. */
  manual?: boolean;
  /** Takes the lines that tell of its progress. */
  log?: (line: string) => void;
};

/** Lets one run at a time into each profile; who comes meanwhile gets null at once. */
export function createSingleRuns() {
  const running = new Set<string>();

  return async function runAlone<Result>(
    profileRoot: string,
    run: () => Promise<Result>,
  ): Promise<Result | null> {
    if (running.has(profileRoot)) return null;
    running.add(profileRoot);
    try {
      return await run();
    } finally {
      running.delete(profileRoot);
    }
  };
}
