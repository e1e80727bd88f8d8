import { createWorkList, type WorkStep } from '#lib/work/work-list.js';

/** What is done to many projects, one after another. Their screen shows how far it is, and can stop it. */
export const projectWork = createWorkList<unknown>('projects');

/** Answers whether all of it was done: the user may have stopped it. Rejects with the first failure, once all have had their turn. */
export async function doInTurn(steps: readonly WorkStep<unknown>[]): Promise<boolean> {
  const work = await projectWork.start(steps);
  if (!work) throw new Error('Other projects are still being changed');
  const [failure] = work.failures;
  if (failure) throw new Error(`${failure.reason} (${failure.name})`);
  return work.results.length === steps.length;
}
