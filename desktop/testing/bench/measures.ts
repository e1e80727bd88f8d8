import { spawnSync } from 'node:child_process';

/** One row of the table. A ratio compares with a plain loop of the same run, so that it holds on a busy machine. */
export type Measure = {
  name: string;
  value: number;
  unit: 'ms' | 's' | 'KB' | 'MB' | 'times';
  target: number;
};

/** Runs a task several times, one after the other, and answers how long one run took on average. */
export async function averageMs(runs: number, task: (run: number) => unknown): Promise<number> {
  const start = performance.now();
  for (let run = 0; run < runs; run++) await task(run);
  return (performance.now() - start) / runs;
}

/** The same for a task that others may hold up now and then. */
export async function medianMs(runs: number, task: (run: number) => unknown): Promise<number> {
  const times: number[] = [];
  for (let run = 0; run < runs; run++) times.push(await averageMs(1, () => task(run)));
  return times.sort((a, b) => a - b)[Math.floor(runs / 2)]!;
}

/** Users' data lies on the disk for long. What was written just before would keep it busy for the next minute. */
export function waitForDisk(): void {
  // Windows has no such program.
  spawnSync('sync');
}

/** What a process takes of the machine's memory. */
export function readMegabytes(pid: number): number {
  // Windows has no such program, and shows 0.
  const { stdout } = spawnSync('ps', ['-o', 'rss=', '-p', String(pid)], { encoding: 'utf8' });
  return Number(stdout ?? 0) / 1000;
}

/** Prints each measure beside its target; a target that is missed fails the run. */
export function reportMeasures(measures: Measure[]) {
  console.table(
    measures.map(({ name, value, unit, target }) => ({
      measure: name,
      result: `${value.toFixed(value < 10 ? 2 : 0)} ${unit}`,
      target: `at most ${target} ${unit}`,
      met: value <= target ? 'yes' : 'NO',
    })),
  );
  if (measures.some(({ value, target }) => value > target)) process.exitCode = 1;
}
