import { createWorkQueue } from '#base/files/work-queue.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { type CallHandling, type CallOutcome, createCallRunner } from './call-runner.js';
import { SYNTHESIS_NOTE } from './tool-loop-notices.js';

/**
 * For engines that play a whole turn themselves and only have its tools run. They may ask for several at once, of which
 * one may need what another writes.
 */
export function createGuardedExecutor(handling: CallHandling) {
  const runCalls = createCallRunner(handling);
  const queue = createWorkQueue();
  let mayCallTools = true;

  return (name: string, args: JsonRecord): Promise<CallOutcome> =>
    queue.run('tools', async () => {
      const call = { name, arguments: args };
      // No engine takes its tools back in the middle of a turn.
      if (!mayCallTools) return { call, result: SYNTHESIS_NOTE, isRefused: true };
      const { outcomes, isStuck } = await runCalls([call]);
      mayCallTools = !isStuck;
      return outcomes[0]!;
    });
}
